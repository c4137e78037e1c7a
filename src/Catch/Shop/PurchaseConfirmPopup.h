#pragma once

#include "Catch/Interface/Popups.h"

namespace Kelbo {

class CurrencyButton;
class ShopItem;

// What the shop asks before it sells something.
class PurchaseConfirmPopup : public CancellablePopup {
 public:
  Engine::Ref<Engine::Label> quantityText;
  Engine::Ref<CurrencyButton> purchaseButton;

  void SetItem(const ShopItem& item);
};

}  // namespace Kelbo
