/*
 * Works out what an item contains, how it looks and whether it can be bought now. The base item
 * answers from its stored fields, while the derived ones replace a single answer each: one
 * computes its amounts from the price, the other ties its availability to a world. Callers
 * therefore have to ask items() and isAvailable() instead of reading the fields.
 */
#include "Catch/Shop/ShopItem.h"

#include <cmath>

#include "Catch/Currency/Currency.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void ShopItem::Describe(Engine::Fields<ShopItem>& f) {
  f.Field("guid", &ShopItem::guid)
      .Field("title", &ShopItem::title)
      .Field("cost", &ShopItem::cost)
      .Field("isPack", &ShopItem::isPack)
      .Field("requiredFeature", &ShopItem::requiredFeature)
      .Field("icon", &ShopItem::_icon)
      .Field("items", &ShopItem::_items);
}

bool ShopItem::isAvailable() const { return FeatureController::IsOpen(requiredFeature); }

void ShopQuantityCalculator::Describe(Engine::Fields<ShopQuantityCalculator>& f) {
  f.Field("multiplier", &ShopQuantityCalculator::multiplier);
}
void DynamicQuantityShopItem::Describe(Engine::Fields<DynamicQuantityShopItem>& f) {
  f.Base<ShopItem>().Field("calculator", &DynamicQuantityShopItem::calculator);
}

void WorldShopItem::Describe(Engine::Fields<WorldShopItem>& f) {
  f.Base<ShopItem>().Field("world", &WorldShopItem::world);
}

// All worlds have one purse, but each its own rates: only those of the last one hold,
// or one could buy cheaply here and sell dearly there.
bool WorldShopItem::isAvailable() const {
  const uint32_t highest = SaveLoadController::Get<PlayerMetaData>()->highestWorldTier;
  // An item without a world is never available, and the player has to be in that highest world,
  // not merely have reached it.
  return world && world->index == highest && StateOf<CurrentCatchWorld>()->current() == world;
}

int ShopQuantityCalculator::GetQuantity(int cost) const {
  // In the default rounding mode halves go to the even number: with a multiplier of 0.5, a cost of
  // 5 gives 2 and a cost of 7 gives 4.
  return int(std::nearbyint(multiplier * float(cost)));
}

std::vector<Cost> DynamicQuantityShopItem::items() const {
  std::vector<Cost> items = _items;
  // Works on a copy and replaces the stored amounts. At a cost of 40 and a multiplier of 2.5,
  // everything in it comes to 100.
  for (Cost& item : items) item.amount = calculator->GetQuantity(cost.amount);
  return items;
}

std::shared_ptr<Engine::Sprite> ShopItem::icon() const {
  // Reads _items directly, since only the currency matters here and not the amount. The result is
  // null if neither source has a picture.
  return _icon || _items.empty() || !_items[0].currency ? _icon : _items[0].currency->icon;
}

std::string ShopItem::costString() const {
  return cost.amount <= 0 && cost.currency ? cost.currency->title : IdleNum(cost.amount).ToString();
}

}  // namespace Kelbo
