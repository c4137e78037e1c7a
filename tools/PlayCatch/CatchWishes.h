#pragma once

#include <string>
#include <vector>

#include "Catch/Buildings/Building.h"
#include "Catch/Characters/EnemyData.h"

namespace Kelbo {

// What a sensible player is after: what the quest asks for, and what the ship and the
// next buildings cost.
class CatchWishes {
 public:
  // Looks at the world anew.
  void Update();

  // For the quest.
  bool Wants(const EnemyData& creature) const { return creature.guid == _creature; }
  bool Wants(const Building& building) const { return building.guid == _building; }
  // How much is still missing for all that.
  float Missing(const Currency& currency) const;
  // What is kept back from smaller purchases.
  IdleNum Savings(const Currency& currency) const;

 private:
  void ReadQuest();
  void AddPrices();

  std::string _creature, _building;  // guids
  std::vector<CostIdleNum> _prices, _savings;
};

}  // namespace Kelbo
