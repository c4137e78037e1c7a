#pragma once

#include <cstdint>

namespace Engine {

enum class MouseButton { Left = 1, Middle, Right };

// A mouse button that is down is a finger. The middle and the right one have a partner
// each, so that a mouse can do what takes two fingers. Touches have numbers from 0 on.
constexpr int64_t FingerOf(MouseButton button, bool partner = false) { return -2 * int(button) - partner; }

}  // namespace Engine
