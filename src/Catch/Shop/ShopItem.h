#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Core/Ids.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class CatchWorldData;

// What the shop sells: a price, and what one gets for it.
class ShopItem : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<ShopItem>& f);

  std::string guid;
  std::string title;
  Cost cost;
  bool isPack = false;                      // always there; also offered to those who lack what is in it
  Feature requiredFeature = Feature::None;  // before it opens, nobody could use what is in it

  virtual bool isAvailable() const;
  // Its own, else that of the first thing in it.
  virtual std::shared_ptr<Engine::Sprite> icon() const;
  // The currency's name where the price is not an amount.
  virtual std::string costString() const;
  virtual std::vector<Cost> items() const { return _items; }

 protected:
  std::shared_ptr<Engine::Sprite> _icon;
  std::vector<Cost> _items;
};

class ShopQuantityCalculator : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<ShopQuantityCalculator>& f);
  float multiplier = 1;
  int GetQuantity(int cost) const;
};

// Gives so much of everything in it as its price says.
class DynamicQuantityShopItem : public ShopItem {
 public:
  static void Describe(Engine::Fields<DynamicQuantityShopItem>& f);
  std::shared_ptr<ShopQuantityCalculator> calculator;
  std::vector<Cost> items() const override;
};

// Only sold in one world: amounts grow a thousandfold from world to world.
class WorldShopItem : public ShopItem {
 public:
  static void Describe(Engine::Fields<WorldShopItem>& f);
  std::shared_ptr<CatchWorldData> world;
  bool isAvailable() const override;
};

}  // namespace Kelbo
