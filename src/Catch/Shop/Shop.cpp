/*
 * Takes a purchase from the request to the goods. TryPurchaseItem looks at the balance and the
 * price's currency, then offers packs, shows an ad or asks for confirmation. The last two lead to
 * ProcessPurchase, which pays, delivers and raises onPurchaseComplete. The pack popup listens for
 * that event and calls TryPurchaseItem again.
 */
#include "Catch/Shop/Shop.h"

#include "Catch/Ads/IAds.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Shop/NECPackPopup.h"
#include "Catch/Shop/PurchaseConfirmPopup.h"
#include "Catch/Shop/ShopItem.h"
#include "Database/Analytics.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

void Shop::TryPurchaseItem(const std::shared_ptr<ShopItem>& item) {
  const auto bank = StateOf<Bank>();
  if (!bank->CanSpend(item->cost))
    OfferPacks(item);
  else if (item->cost.currency == bank->adCurrency)
    WatchAd(item);
  else
    Confirm(item);
}

void Shop::OfferPacks(const std::shared_ptr<ShopItem>& item) {
  // The first popup data for the missing currency wins; where no data matches, nothing opens.
  for (const auto& packs : Assets().All<NECPackPopupData>()) {
    if (packs->packType != item->cost.currency) continue;
    return PopupHandler::Instance()->RequestPopup<NECPackPopup>(packs).SetPendingItem(item);
  }
}

void Shop::WatchAd(const std::shared_ptr<ShopItem>& item) {
  // The callback holds its own pointer to the item, which keeps it alive until the ad ends.
  RequestAd(AdType::Rewarded, AdSource::Shop, *this, [this, item](bool isEarned) {
    if (isEarned) ProcessPurchase(item);
  });
}

void Shop::Confirm(const std::shared_ptr<ShopItem>& item) {
  auto* popups = PopupHandler::Instance();
  auto& popup = popups->RequestPopup<PurchaseConfirmPopup>(Assets().Get<PurchaseConfirmPopupData>());
  popups->SetCurrencies({item->cost.currency});
  popup.SetItem(*item);
  popup.onConfirm.Add(*this, [this, item] { ProcessPurchase(item); });
}

// The price may have been spent on something else since the player was asked.
void Shop::ProcessPurchase(const std::shared_ptr<ShopItem>& item) const {
  const auto bank = StateOf<Bank>();
  if (!bank->CanSpend(item->cost)) return;
  bank->Spend(item->cost);
  bank->Add(item->items());
  if (const auto* analytics = Analytics::Instance()) analytics->EventShopItemPurchased(item->guid);
  // Comes last, so that listeners find the goods already in the bank when they try another
  // purchase or redraw.
  onPurchaseComplete(item);
}

}  // namespace Kelbo
