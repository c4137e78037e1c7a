#include "Engine/Rendering/Window.h"

#include <SDL.h>

#include <algorithm>

#include "Engine/Core/Errors.h"

namespace Engine {
namespace {

[[noreturn]] void Fail(const char* what) { throw Error(std::string(what) + ": " + SDL_GetError()); }

// What does not fit on the display would be out of reach.
Vector2Int FitDisplay(Vector2Int size) {
  SDL_Rect room;
  if (SDL_GetDisplayUsableBounds(0, &room)) return size;
  return {std::min(size.x, room.w), std::min(size.y, room.h)};
}

// Whatever happens to a window, from moving to coming back from behind another one, may
// cost it its picture; it is rare enough to draw anew.
int NoteDamage(void* damaged, SDL_Event* event) {
  if (event->type == SDL_WINDOWEVENT) *static_cast<bool*>(damaged) = true;
  return 0;
}

}  // namespace

Window::Window(const std::string& title, Vector2Int size) {
  if (SDL_InitSubSystem(SDL_INIT_VIDEO)) Fail("There is no display");
  // Without one, the library draws where nobody sees it, unless asked to.
  const std::string driver = SDL_GetCurrentVideoDriver();
  if (!SDL_getenv("SDL_VIDEODRIVER") && (driver == "offscreen" || driver == "dummy" || driver == "evdev")) {
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    throw Error("There is no display. With --headless the program needs none.");
  }
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  size = FitDisplay(size);
  _window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.x, size.y,
                             SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
  _context = _window ? SDL_GL_CreateContext(_window) : nullptr;
  if (!_context) {
    const std::string reason = SDL_GetError();
    if (_window) SDL_DestroyWindow(_window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    throw Error("Cannot open a window: " + reason);
  }
  SDL_GL_SetSwapInterval(1);
  SDL_AddEventWatch(NoteDamage, &_isDamaged);
}

void Window::ShowMessage(const std::string& text) {
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Kelbo", text.c_str(), nullptr);
}

Window::~Window() {
  SDL_DelEventWatch(NoteDamage, &_isDamaged);
  SDL_GL_DeleteContext(_context);
  SDL_DestroyWindow(_window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::MakeCurrent() {
  if (SDL_GL_GetCurrentContext() != _context && SDL_GL_MakeCurrent(_window, _context))
    Fail("Cannot draw in the window");
}

Vector2Int Window::Size() const {
  Vector2Int size;
  SDL_GL_GetDrawableSize(_window, &size.x, &size.y);
  return size;
}

void Window::Present() {
  SDL_GL_SwapWindow(_window);
  _isDamaged = false;
}

}  // namespace Engine
