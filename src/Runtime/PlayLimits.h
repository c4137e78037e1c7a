#pragma once

#include <cstddef>

// How much a running game may make. Its rules are a stranger's: without a bound one
// line in a loop would fill the memory or stop the frames. What the engine bounds by
// itself (overlapping bodies, letters of a text) stands in Engine/Core/Limits.h.
namespace Kelbo::PlayLimits {

inline constexpr size_t storedInstances = 4000;    // that one world may bring
inline constexpr size_t storedAbilities = 26'000;  // that these have together: two thousand ghosts
inline constexpr size_t valuesOfAnAbility = 2;     // one with more counts as several,
inline constexpr size_t bytesOfAnAbility = 250;    // and so does one with long values
inline constexpr size_t heavyKind = 30;            // kinds that count as more share a part of their own,
inline constexpr size_t heavyAbilities = 10'000;   // so that the others keep their place
inline constexpr size_t crowdedInstances = 300;    // of these in one place, of 4 x 4 x 4 blocks
inline constexpr size_t madeAFrame = 150;          // of a world that opens; time waits for the others
inline constexpr size_t spawnedInstances = 400;    // beside them
inline constexpr size_t replacedAFrame = 40;       // of these, where others went
inline constexpr size_t freedAFrame = 500;         // of those that were destroyed
inline constexpr size_t lookingAhead = 100;        // walkers; of more, some look in each frame
inline constexpr size_t speechBubbles = 5;         // all in one place: the last ones can be read
inline constexpr size_t spokenLetters = 300;       // that fit into one
inline constexpr size_t effects = 100;             // at once
inline constexpr size_t addedBlocks = 20000;       // by rules, beside those of the level

}  // namespace Kelbo::PlayLimits
