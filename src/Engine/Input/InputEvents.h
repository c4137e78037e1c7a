#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>

#include "Engine/Math/Vector2.h"

namespace Engine {

enum class PointerPhase : uint8_t { Down, Move, Up, Cancel };

// A raw report about a finger, mouse button or pen. A move of one that is not
// down only says where the pointer is.
struct PointerEvent {
  int64_t finger = 0;
  PointerPhase phase = PointerPhase::Move;
  Vector2 position;  // pixels, y up
};

// Letters and digits by the character on the key.
// clang-format off
enum class Key : uint8_t {
  None,
  A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
  Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
  Space, Enter, Escape, Tab, Backspace, Delete,
  Left, Right, Up, Down, Home, End, PageUp, PageDown,
  Shift, Control, Alt,
  Count
};
// clang-format on

// "A", "7", "Space", "Left"; in any letter case. None for anything else.
Key KeyNamed(std::string_view name);

struct KeyEvent {
  Key key = Key::None;
  bool down = true;
  bool repeated = false;  // by holding it
  // Held at that moment; `Input` knows. All of it may happen within one frame.
  bool withShift = false, withControl = false;
};

// Typed text, as the keyboard layout or input method makes it.
struct TextEvent {
  std::string text;
};

struct WheelEvent {
  Vector2 delta;  // notches; up and right are positive
};

using InputEvent = std::variant<PointerEvent, KeyEvent, TextEvent, WheelEvent>;

}  // namespace Engine
