#pragma once

#include <cstddef>

// What the engine takes on at most, whatever an app asks for.
namespace Engine::Limits {

// Pairs of moving bodies that are near each other; what moves always meets what stands.
inline constexpr int movingPairs = 800;
inline constexpr int allPairs = 20000;
// Beyond it, fast bodies may pass through thin things.
inline constexpr int bodiesLookingAhead = 300;
inline constexpr size_t glyphsOfAText = 20000;

}  // namespace Engine::Limits
