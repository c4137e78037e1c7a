/*
 * Finds designer data by guid with a plain scan through the assets of a kind, and has gacha
 * configs, consumable effects, ships and areas load themselves, in that order.
 */
#include "Catch/Characters/CatchCollections.h"

#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Chests/GachaConfig.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Ship/ShipConfig.h"

namespace Kelbo {

template <class T>
static std::shared_ptr<T> WithGuid(const std::string& guid) {
  for (const auto& asset : CatchCollections::Get<T>())
    if (asset->guid == guid) return asset;
  return nullptr;
}

std::shared_ptr<Engine::Sprite> CatchCollections::GetSprite(const std::string& guid) {
  // The first match decides even if its icon is null; the other kinds are not searched then.
  if (const auto enemy = WithGuid<EnemyData>(guid)) return enemy->icon;
  if (const auto currency = WithGuid<Currency>(guid)) return currency->icon;
  if (const auto hero = WithGuid<HeroData>(guid)) return hero->icon;
  return nullptr;
}

void CatchCollections::Load() {
  for (const auto& config : Get<GachaConfig>()) config->Load();
  for (const auto& effect : Get<ConsumableEffect>()) effect->Load();
  for (const auto& ship : Get<ShipConfig>()) ship->Load();
  for (const auto& area : Get<AreaData>()) area->Load();
}

}  // namespace Kelbo
