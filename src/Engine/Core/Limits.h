#pragma once

#include <cstddef>

// What the engine takes on at most, whatever an app asks for.
namespace Engine::Limits {

// Thousands in one place would make millions of pairs. In a heap each crate has 26 neighbours.
inline constexpr int neighbours = 32;           // of each sort that a thing is sure to meet
inline constexpr int pairs = 12'000;            // of all things together: a heap of a thousand
inline constexpr int leastNeighbours = 8;       // that what moves still meets beyond these
inline constexpr size_t solidsOfWays = 25'000;  // boxes: ways between more take seconds, so there are none
// In each step.
inline constexpr int parts = 10'000;       // that touch, of moving things that have several
inline constexpr int triangles = 100'000;  // of surfaces: a huge body may lie on all of them
inline constexpr int trianglesOfOne = 20;  // that each body still meets beyond these
inline constexpr int sweeps = 10'000;      // things that fast bodies look at on their way
// In each frame.
inline constexpr int stepWork = 15'000;          // bodies and contacts: fast time asks for hundreds of steps
inline constexpr int passedByRays = 1'000'000;   // in a pile, each walker's ray passes all others
inline constexpr size_t glyphsOfAText = 20'000;  // each takes memory, and no screen shows more

}  // namespace Engine::Limits
