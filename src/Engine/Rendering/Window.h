#pragma once

#include <string>

#include "Engine/Rendering/GlContext.h"

struct SDL_Window;

namespace Engine {

// A window to draw in. Whoever reads the input takes its events from SDL's queue.
class Window : public GlContext {
 public:
  // Throws where no window can be opened.
  Window(const std::string& title, Vector2Int size);
  ~Window() override;

  // Waits until the player has read it. Needs no window of ours; does nothing without a display.
  static void ShowMessage(const std::string& text);

  void MakeCurrent() override;
  Vector2Int Size() const override;
  void Present() override;
  // The system lost what the window showed.
  bool IsDamaged() const override { return _isDamaged; }

  SDL_Window* Handle() const { return _window; }

 private:
  SDL_Window* _window;
  void* _context;
  bool _isDamaged = true;
};

}  // namespace Engine
