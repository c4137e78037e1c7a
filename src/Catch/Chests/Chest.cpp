/*
 * Rolls a chest's drop table and keeps the results that fit the caller: currencies in GetRewards,
 * heroes in GetHeroes. GetPossibleRewards rolls nothing and lists the currencies among the drops
 * that are open.
 */
#include "Catch/Chests/Chest.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Heroes/HeroData.h"

namespace Kelbo {

void Chest::Describe(Engine::Fields<Chest>& f) {
  f.Field("table", &Chest::table)
      .Enum("type", &Chest::type, {{"Rewards", ChestType::Rewards}, {"Heroes", ChestType::Heroes}})
      .Field("quality", &Chest::quality)
      .Field("rolls", &Chest::rolls);
}

std::vector<CostIdleNum> Chest::GetRewards(int seed, int tier) const {
  std::vector<CostIdleNum> rewards;
  // Results without a currency are left out, so the list can be shorter than what the table
  // rolled.
  for (const Cost& reward : table->RollRewards(rolls, seed, tier))
    if (reward.currency) rewards.push_back(reward);
  return rewards;
}

std::vector<DropResult<HeroData>> Chest::GetHeroes(int seed, int tier) const {
  auto heroes = table->Roll<HeroData>(rolls, seed, tier);
  std::erase_if(heroes, [](const auto& result) { return !result.obj; });
  return heroes;
}

std::vector<Cost> Chest::GetPossibleRewards() const {
  std::vector<Cost> possible;
  // The cast gives null for a drop that is no currency, and the condition then skips it.
  for (const Drop& drop : table->drops)
    if (auto currency = std::dynamic_pointer_cast<Currency>(drop.object); currency && drop.IsOpen())
      possible.push_back({currency, -1});
  return possible;
}

}  // namespace Kelbo
