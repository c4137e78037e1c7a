/*
 * Drains SDL's event queue and pushes what it finds into `Input` as pointer, key, text and wheel
 * events. `Poll` hands each event to `Handle`, which passes mouse events on to `HandleButton` and
 * `MoveMouse`. These two share `_buttons`, which tells a movement which extra fingers are down and
 * must follow. Positions leave here in drawable pixels with y up, whatever units SDL used.
 */
#include "Engine/Input/SdlInput.h"

#include <SDL2/SDL.h>

#include "Engine/Input/Background.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/MouseFingers.h"

namespace Engine {
namespace {

Vector2 PixelSize(SDL_Window* window) {
  int width = 1, height = 1;
  SDL_GL_GetDrawableSize(window, &width, &height);
  return {float(width), float(height)};
}

// Mouse positions come in window units with y down, which on dense displays are larger than
// pixels. The half aims at the middle of a unit: in a window of 800 by 600 with 1600 by 1200
// pixels, (0, 0) becomes (1, 1199).
Vector2 ToPixels(uint32_t windowId, int x, int y) {
  SDL_Window* window = SDL_GetWindowFromID(windowId);
  if (!window) return {};
  int width = 1, height = 1;
  SDL_GetWindowSize(window, &width, &height);
  const Vector2 size = PixelSize(window);
  return {(float(x) + 0.5f) / float(width) * size.x, (1 - (float(y) + 0.5f) / float(height)) * size.y};
}

// For the right button the point is mirrored through the middle: in 800 by 600 pixels, (300, 200)
// gives (500, 400). For the middle button the distance stays fixed, so both fingers move in
// parallel.
Vector2 PartnerPoint(uint32_t windowId, int button, const Vector2& point) {
  SDL_Window* window = SDL_GetWindowFromID(windowId);
  if (button == SDL_BUTTON_MIDDLE || !window) return point + Vector2(80, 0);
  return PixelSize(window) - point;
}

Key KeyOf(SDL_Keycode code) {
  if (code >= SDLK_a && code <= SDLK_z) return Key(int(Key::A) + code - SDLK_a);
  if (code >= SDLK_0 && code <= SDLK_9) return Key(int(Key::Digit0) + code - SDLK_0);
  switch (code) {
    case SDLK_SPACE:
      return Key::Space;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      return Key::Enter;
    case SDLK_ESCAPE:
    // Android's back button.
    case SDLK_AC_BACK:
      return Key::Escape;
    case SDLK_TAB:
      return Key::Tab;
    case SDLK_BACKSPACE:
      return Key::Backspace;
    case SDLK_DELETE:
      return Key::Delete;
    case SDLK_LEFT:
      return Key::Left;
    case SDLK_RIGHT:
      return Key::Right;
    case SDLK_UP:
      return Key::Up;
    case SDLK_DOWN:
      return Key::Down;
    case SDLK_HOME:
      return Key::Home;
    case SDLK_END:
      return Key::End;
    case SDLK_PAGEUP:
      return Key::PageUp;
    case SDLK_PAGEDOWN:
      return Key::PageDown;
    case SDLK_LSHIFT:
    case SDLK_RSHIFT:
      return Key::Shift;
    case SDLK_LCTRL:
    case SDLK_RCTRL:
      return Key::Control;
    case SDLK_LALT:
    case SDLK_RALT:
      return Key::Alt;
    default:
      return Key::None;
  }
}

PointerPhase TouchPhase(uint32_t type) {
  return type == SDL_FINGERDOWN ? PointerPhase::Down
         : type == SDL_FINGERUP ? PointerPhase::Up
                                : PointerPhase::Move;
}

}  // namespace

SdlInput::SdlInput(Input& input) : _input(input) {
  float dpi = 0;
  // If SDL knows no density, the default in `Input` stays.
  if (SDL_GetDisplayDPI(0, &dpi, nullptr, nullptr) == 0 && dpi > 0) input.pixelsPerInch = dpi;
}

bool SdlInput::Poll() {
  bool open = true;
  // `SDL_PeepEvents` does not gather new events itself. After a quit the loop still goes on until
  // the queue is empty.
  SDL_PumpEvents();
  // `SDL_PollEvent` would stop where it looked last, and so before what ended a rest.
  for (SDL_Event event; SDL_PeepEvents(&event, 1, SDL_GETEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT) > 0;)
    if (!Handle(event) && event.type == SDL_QUIT) open = false;
  return open;
}

// With a null event SDL leaves what it found in the queue, for `Poll` to take.
bool SdlInput::Await(float seconds) { return SDL_WaitEventTimeout(nullptr, RoundToInt(seconds * 1000)); }

bool SdlInput::Handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
      SDL_Window* window = SDL_GetWindowFromID(event.tfinger.windowID);
      if (!window) return false;
      // Touches come as fractions of the window with y down: 0.25 from the top of 1200 pixels is y
      // 900.
      const Vector2 point = Vector2::Scale({event.tfinger.x, 1 - event.tfinger.y}, PixelSize(window));
      _input.Push(PointerEvent{event.tfinger.fingerId, TouchPhase(event.type), point});
      return true;
    }
    case SDL_MOUSEMOTION:
      // Touches come as touches already.
      if (event.motion.which != SDL_TOUCH_MOUSEID)
        MoveMouse(event.motion.windowID, event.motion.x, event.motion.y);
      return true;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      if (event.button.which != SDL_TOUCH_MOUSEID) HandleButton(event);
      return true;
    case SDL_MOUSEWHEEL:
      _input.Push(WheelEvent{{event.wheel.preciseX, event.wheel.preciseY}});
      return true;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
      // Keys without a counterpart are dropped here but still count as input handled.
      if (const Key key = KeyOf(event.key.keysym.sym); key != Key::None)
        _input.Push(KeyEvent{key, event.type == SDL_KEYDOWN, event.key.repeat != 0});
      return true;
    case SDL_TEXTINPUT:
      _input.Push(TextEvent{event.text.text});
      return true;
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) Background::Get().changed(true);
      if (event.window.event == SDL_WINDOWEVENT_RESTORED) Background::Get().changed(false);
      // Not input, so the caller may still act on it.
      return false;
    default:
      return false;
  }
}

void SdlInput::HandleButton(const SDL_Event& event) {
  const int button = event.button.button;
  // Leaves out the extra side buttons, which have no `MouseButton`.
  if (button > SDL_BUTTON_RIGHT) return;
  const bool down = event.type == SDL_MOUSEBUTTONDOWN;
  _buttons = down ? _buttons | 1u << button : _buttons & ~(1u << button);
  const PointerPhase phase = down ? PointerPhase::Down : PointerPhase::Up;
  const Vector2 point = ToPixels(event.button.windowID, event.button.x, event.button.y);
  // The partner goes first, so the last point reported is that of the mouse itself. `MoveMouse`
  // keeps the same order.
  if (button != SDL_BUTTON_LEFT)
    _input.Push(PointerEvent{FingerOf(MouseButton(button), true), phase,
                             PartnerPoint(event.button.windowID, button, point)});
  _input.Push(PointerEvent{FingerOf(MouseButton(button)), phase, point});
}

void SdlInput::MoveMouse(uint32_t window, int x, int y) {
  const Vector2 point = ToPixels(window, x, y);
  // These fingers exist only while their button is down, so they must not move without it.
  for (int button : {SDL_BUTTON_MIDDLE, SDL_BUTTON_RIGHT}) {
    if (!(_buttons & 1u << button)) continue;
    _input.Push(PointerEvent{FingerOf(MouseButton(button), true), PointerPhase::Move,
                             PartnerPoint(window, button, point)});
    _input.Push(PointerEvent{FingerOf(MouseButton(button)), PointerPhase::Move, point});
  }
  // Also without a button: it says where the pointer is.
  _input.Push(PointerEvent{FingerOf(MouseButton::Left), PointerPhase::Move, point});
}

}  // namespace Engine
