#pragma once

#include <cstdint>

#include "Engine/Math/Vector2.h"

union SDL_Event;

namespace Engine {

class Input;

// Turns what the window system reports into input. The left mouse button is one
// finger. The right one puts down two, the second opposite the middle of the
// window, to pinch and twist with; the middle one two side by side.
class SdlInput {
 public:
  // The video system must be there.
  explicit SdlInput(Input& input);
  // Takes all that waits in SDL's queue, once a frame. False when the player
  // closes the window.
  bool Poll();
  // Waits for something to take; false if so many seconds pass without.
  bool Await(float seconds);
  // False if the event is no input.
  bool Handle(const SDL_Event& event);

 private:
  void HandleButton(const SDL_Event& event);
  void MoveMouse(uint32_t window, int x, int y);

  Input& _input;
  uint32_t _buttons = 0;  // bit n: button n is down
};

}  // namespace Engine
