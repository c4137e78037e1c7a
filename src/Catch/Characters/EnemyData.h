#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Chests/Quality.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class CurrentCatchWorld;

// The numbers of a creature; several kinds may share them.
class EnemyTemplate : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<EnemyTemplate>& f);

  std::string guid;
  bool isHidden = false;  // from the collection
  float hp = 1;
  float speed = 1;
  Cost xpReward;
  std::vector<Cost> collectionRewards;  // when it is paid in at the ship
  float damage = 0;                     // on touching the player
  float weight = 0;
  float regenDelay = 0;  // seconds
  float regenRate = 0;
  Quality quality = Quality::Common;
  int priority = 0;
  bool ignoreFromCargo = false;
  bool invulnerable = false;
};

// A kind of creature. Rewards grow by 1000 with each world.
class EnemyData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<EnemyData>& f);

  std::string guid;
  std::shared_ptr<EnemyTemplate> stats;
  std::string title;
  std::shared_ptr<Engine::Sprite> icon;

  CostIdleNum xpReward() const { return InWorld(stats->xpReward); }
  std::vector<CostIdleNum> collectionRewards() const;

  // Rewards grow a thousandfold from world to world.
  static CostIdleNum InWorld(const Cost& reward);
};

}  // namespace Kelbo
