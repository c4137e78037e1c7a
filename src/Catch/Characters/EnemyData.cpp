/*
 * Maps the two kinds of creature assets to their data fields and works out rewards for the current
 * catch world. Both XP and collection rewards go through InWorld, so they scale alike.
 */
#include "Catch/Characters/EnemyData.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Region/CatchWorldData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void EnemyTemplate::Describe(Engine::Fields<EnemyTemplate>& f) {
  f.Field("guid", &EnemyTemplate::guid)
      .Field("isHidden", &EnemyTemplate::isHidden)
      .Field("hp", &EnemyTemplate::hp)
      .Field("speed", &EnemyTemplate::speed)
      .Field("xpReward", &EnemyTemplate::xpReward)
      .Field("collectionRewards", &EnemyTemplate::collectionRewards)
      .Field("damage", &EnemyTemplate::damage)
      .Field("weight", &EnemyTemplate::weight)
      .Field("regenDelay", &EnemyTemplate::regenDelay)
      .Field("regenRate", &EnemyTemplate::regenRate)
      .Field("quality", &EnemyTemplate::quality)
      .Field("priority", &EnemyTemplate::priority)
      .Field("ignoreFromCargo", &EnemyTemplate::ignoreFromCargo)
      .Field("invulnerable", &EnemyTemplate::invulnerable);
}

void EnemyData::Describe(Engine::Fields<EnemyData>& f) {
  // The word template is a C++ keyword, so that name exists in the data alone and the member is
  // stats.
  f.Field("guid", &EnemyData::guid)
      .Field("template", &EnemyData::stats)
      .Field("title", &EnemyData::title)
      .Field("icon", &EnemyData::icon);
}

CostIdleNum EnemyData::InWorld(const Cost& reward) {
  const auto world = StateOf<CurrentCatchWorld>()->current();
  // The second argument is a power of ten: index 2 gives 3 * 2 = 6, so a reward of 5 becomes 5
  // million. Without a current world the index counts as 0 and the amount is not scaled.
  return {reward.currency, IdleNum(reward.amount, 3 * (world ? world->index : 0))};
}

std::vector<CostIdleNum> EnemyData::collectionRewards() const {
  std::vector<CostIdleNum> rewards;
  for (const Cost& reward : stats->collectionRewards) rewards.push_back(InWorld(reward));
  return rewards;
}

}  // namespace Kelbo
