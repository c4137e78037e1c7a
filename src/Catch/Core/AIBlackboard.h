#pragma once

#include <array>
#include <memory>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class PlayerController;
class PlayerData;

// Where player, ship and heroes tell creatures and screens where they are.
// Creatures only read it.
class AIBlackboard : public StatefulObject {
 public:
  Engine::Vector3 basePosition;    // by the ship
  Engine::Vector3 playerPosition;  // these by the player, late in each frame
  Engine::Vector3 firePosition;
  std::array<Engine::Vector3, 5> heroPositions;
  float heroSpeed = 0;
  std::shared_ptr<const PlayerData> playerData;
  Engine::Ref<PlayerController> player;

  void Reload() override {
    playerData = nullptr;
    player = nullptr;
  }
};

}  // namespace Kelbo
