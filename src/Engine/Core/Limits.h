#pragma once

#include <cstddef>

// What the engine takes on at most, whatever an app asks for.
namespace Engine::Limits {

// Pairs of moving bodies that are near each other; what moves always meets what stands.
inline constexpr int movingPairs = 800;
inline constexpr int allPairs = 4500;
// Of more pairs each body gets a few, so that all stand on something.
inline constexpr int standingPairs = 2000;
inline constexpr int standingPairsOfOne = 4;
inline constexpr int movingParts = 1500;  // of these pairs that meet; a thing may have many parts
// Of surfaces, in each step. Of more triangles each body meets a few.
inline constexpr int triangles = 50'000;
inline constexpr int trianglesOfOne = 20;
inline constexpr int trianglesLikeABody = 20;  // take as much work
// Beyond these, fast bodies may pass through thin things.
inline constexpr int bodiesLookingAhead = 300;
inline constexpr int sweeps = 400;  // that bodies look at on their way
// What the rays of a frame pass, before those that can be done without are left out.
inline constexpr int passedByRays = 100'000;
// Bodies and what they meet, in all physics steps of a frame. The game slows down beyond it.
inline constexpr int stepWork = 2500;
inline constexpr size_t freedAFrame = 250;  // of ended objects, each with all that is below it
inline constexpr size_t glyphsOfAText = 20000;

}  // namespace Engine::Limits
