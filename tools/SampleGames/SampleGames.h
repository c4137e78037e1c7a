#pragma once

#include <vector>

#include "tools/SampleGames/GameMaker.h"

namespace Kelbo {

// Collect everything and get out.
PackedGame MakeStarGarden();
// Survive the waves.
PackedGame MakeGhostNight();
// A jump-and-run over two worlds.
PackedGame MakeSkyRoad();
// Over the roofs of a town.
PackedGame MakeCastleTown();
// Collect everything before the time is up; seen from above.
PackedGame MakeHedgeMaze();
// Climb faster than the lava rises.
PackedGame MakeLavaTower();
// Four small gardens, each won on its own: the levels of a machine.
PackedGame MakeAppleGardens();
// Bring a monster its dinner, past the bats.
PackedGame MakeHungryMonster();
// Repair a rocket before the cold gets you.
PackedGame MakeSnowRocket();

// In the order of the first feed.
inline std::vector<PackedGame> MakeSampleGames() {
  return {MakeStarGarden(), MakeHungryMonster(), MakeSkyRoad(),   MakeSnowRocket(),  MakeCastleTown(),
          MakeGhostNight(), MakeHedgeMaze(),     MakeLavaTower(), MakeAppleGardens()};
}

// What new games start from.
std::vector<PackedGame> MakeTemplates();

// Things that work at once in any game.
std::vector<PackedKit> MakeKits();

}  // namespace Kelbo
