#pragma once

#include <memory>

#include "Catch/Currency/Cost.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/Popups.h"

namespace Kelbo {

class ShopItem;

// For whoever lacks this currency.
class NECPackPopupData : public SimplePopupData {
 public:
  static void Describe(Engine::Fields<NECPackPopupData>& f);
  std::shared_ptr<Currency> packType;
};

// Offers packs with enough of what is missing, then tries the purchase again.
class NECPackPopup : public SimplePopup {
 public:
  int maxPacksVisible = 3;

  void SetPendingItem(const std::shared_ptr<ShopItem>& item);
  void Exit() { Close(nullptr); }
  void Leave() override { Exit(); }

  void OnCreated() override;

 private:
  void HandlePurchaseComplete();
  std::shared_ptr<ShopItem> _pendingItem;
};

}  // namespace Kelbo
