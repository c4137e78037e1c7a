/*
 * Describes bosses and their places to the data loader, and decides whether a place still belongs
 * in the world. A boss's place goes once its reward has been won. No record of the win is
 * consulted: it is inferred from the reward being in the bank, in an unlocked ship part or in a
 * paid repair.
 */
#include "Catch/Boss/MiniBossNode.h"

#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void BossData::Describe(Engine::Fields<BossData>& f) {
  f.Field("guid", &BossData::guid)
      .Field("prefab", &BossData::prefab)
      .Field("lootPrefab", &BossData::lootPrefab)
      .Field("reward", &BossData::reward)
      .Field("fightTime", &BossData::fightTime)
      .Field("bossPreview", &BossData::bossPreview)
      .Field("bossController", &BossData::bossController);
}

void MiniBossNode::Describe(Engine::Fields<MiniBossNode>& f) {
  f.Base<Building>().Field("bossData", &MiniBossNode::bossData);
}

// The title belongs to the enemy in the prefab, so the prefab needs an EnemyController with data.
const std::string& BossData::Title() const { return prefab->Model().Require<EnemyController>().data->title; }

// Whether the first repair that takes the reward has got it.
static bool IsPaidIntoShip(const ShipConfig& ship, const std::shared_ptr<Currency>& reward) {
  // The first cost in this currency decides, going by part, then tier, then cost. If two tiers ask
  // for the reward, the later one is never looked at. If none does, the answer is no.
  for (const auto& part : ship.components)
    for (const ShipComponentTier& tier : part->tiers)
      for (size_t i = 0; i < tier.unlockCosts.size(); ++i)
        if (tier.unlockCosts[i].currency == reward) return tier.HasPaidCost(int(i));
  return false;
}

bool MiniBossSlotVerifier::ShouldSlotExist(const Building& building) const {
  const auto* node = dynamic_cast<const MiniBossNode*>(&building);
  // Buildings without a boss keep their slots.
  if (!node) return true;
  const auto& reward = node->bossData->reward;
  Engine::AssetStore& assets = Engine::App::Current().assets;
  // Won but not yet spent.
  if (assets.Get<Bank>()->Get(reward) > 0) return false;
  const auto ship = assets.Get<CurrentCatchWorld>()->current()->ship;
  // With no ship, there is nothing the reward could have been spent on here, so the boss stays.
  if (!ship) return true;
  for (const auto& part : ship->components)
    if (part->unlockRequirement == reward && part->IsUnlocked()) return false;
  return !IsPaidIntoShip(*ship, reward);
}

}  // namespace Kelbo
