#pragma once

#include <memory>
#include <vector>

#include "Catch/Chests/DropTable.h"

namespace Kelbo {

class HeroData;

enum class ChestType { Rewards, Heroes };

class Chest : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<Chest>& f);

  std::shared_ptr<DropTable> table;
  ChestType type = ChestType::Rewards;
  Quality quality = Quality::Common;
  int rolls = 1;

  // Only of currencies.
  std::vector<CostIdleNum> GetRewards(int seed, int tier) const;
  std::vector<DropResult<HeroData>> GetHeroes(int seed, int tier) const;
  // With -1 for amounts that are not known yet.
  std::vector<Cost> GetPossibleRewards() const;
};

}  // namespace Kelbo
