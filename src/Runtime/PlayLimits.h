#pragma once

#include <cstddef>

// How much a running game may make. Its rules are a stranger's: without a bound one
// line in a loop would fill the memory or stop the frames. What the engine bounds by
// itself (overlapping bodies, letters of a text) stands in Engine/Core/Limits.h, what a page
// of a rule may do in `RuleLimits`.
//
// A limit falls on what exceeds it, and on nothing else: of too many placed things those of
// the kinds that take the most room are thinned out, of too many made ones the oldest go,
// without being "destroyed". What was left out still counts as there, so it wins no game. They
// count work, not time: a game does the same on every machine. Whoever adds one that changes
// what a game does calls `GameController::TellOfLimit`, so that its maker reads of it in a test.
namespace Kelbo::PlayLimits {

// Things count by their load: a tree 4, a coin 6, a slime 12, more with long rules or texts,
// and one more for each shape of their model.
inline constexpr size_t placedLoad = 30'000;  // of one world: all of it is made in one frame
inline constexpr size_t madeLoad = 12'000;    // of what a run adds to it; then the oldest go
inline constexpr size_t olderShots = 1000;    // in the air, which are no things; the oldest go
inline constexpr size_t speechBubbles = 5;    // all in one place: the last ones can be read
inline constexpr size_t spokenLetters = 300;  // that fit into one
inline constexpr size_t effects = 500;        // at once; the oldest ends early
inline constexpr size_t lines = 5000;         // that rules draw in a frame
inline constexpr size_t addedBlocks = 20000;  // by rules, beside those of the level

}  // namespace Kelbo::PlayLimits
