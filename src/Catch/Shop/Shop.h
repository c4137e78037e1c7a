#pragma once

#include <memory>

#include "Engine/Core/Event.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

class ShopItem;

// Sells for what the player has, or for watching an ad. Nothing is paid before the
// player has confirmed it.
class Shop : public Singleton<Shop> {
 public:
  bool destroyOnReload() const override { return true; }
  Engine::Event<const std::shared_ptr<ShopItem>&> onPurchaseComplete;

  // Where the player cannot pay, offers what would help.
  void TryPurchaseItem(const std::shared_ptr<ShopItem>& item);

 protected:
  void Initialize() override {}

 private:
  static void OfferPacks(const std::shared_ptr<ShopItem>& item);
  void WatchAd(const std::shared_ptr<ShopItem>& item);
  void Confirm(const std::shared_ptr<ShopItem>& item);
  void ProcessPurchase(const std::shared_ptr<ShopItem>& item) const;
};

}  // namespace Kelbo
