#pragma once

#include "Foundation/Scenes.h"

namespace Kelbo {

// The player walks there with squad and skin: in the world, a boss fight and a raid.
constexpr bool IsPlayerScene(int buildIndex) {
  return buildIndex == Scenes::CatchSceneIndex || buildIndex == Scenes::CatchMinibossSceneIndex ||
         buildIndex == Scenes::CatchRaidSceneIndex;
}

}  // namespace Kelbo
