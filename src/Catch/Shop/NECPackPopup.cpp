/*
 * Helps a player who is short of a currency towards the purchase they wanted. SetPendingItem keeps
 * the item and leaves visible only packs that close the gap in one go, or a hint where none does.
 * Once the shop reports a completed purchase, the popup closes and a routine hands the kept item
 * back to the shop.
 */
#include "Catch/Shop/NECPackPopup.h"

#include <algorithm>

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Shop/Shop.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Shop/ShopPanels.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void NECPackPopupData::Describe(Engine::Fields<NECPackPopupData>& f) {
  f.Base<SimplePopupData>().Field("packType", &NECPackPopupData::packType);
}

void NECPackPopup::OnCreated() {
  Shop::Instance()->onPurchaseComplete.Add(*this, [this](const auto&) { HandlePurchaseComplete(); });
}

void NECPackPopup::SetPendingItem(const std::shared_ptr<ShopItem>& item) {
  _pendingItem = item;
  const CostIdleNum price = item->cost;
  const auto& currency = price.currency;
  FormatBody({currency->title});
  // Priced at 500 with 120 in the bank, the item is 380 short: a pack of 300 stays hidden, one of
  // 400 may show.
  const IdleNum shortfall = price.amount - StateOf<Bank>()->Get(currency);
  // Who wants gems pays with none.
  const std::vector<Cost> wanted = item->items();
  const auto isWanted = [&](const auto& pay) {
    return std::ranges::any_of(wanted, [&](const Cost& each) { return each.currency == pay; });
  };
  int shown = 0;
  for (ShopItemPanel* panel : Object().AllInChildren<ShopItemPanel>(true)) {
    panel->Init();
    const std::vector<Cost> items = panel->item()->items();
    const bool helps = panel->item()->isAvailable() && !items.empty() && items[0].currency == currency &&
                       IdleNum(items[0].amount) >= shortfall && !isWanted(panel->item()->cost.currency);
    // Has to follow Init, which shows every available pack. With maxPacksVisible at 3, a fourth
    // fitting pack finds shown at 3 and is hidden.
    panel->Object().SetActive(helps && shown < maxPacksVisible);
    shown += panel->Object().IsActive();
  }
  // The usual text leads to them.
  if (shown > 0) return;
  const auto& info = currency->popupData;
  ShowBody("You need more " + currency->title + "." + (info ? " " + info->howToGet : ""));
}

static Engine::Routine TryAgain(std::shared_ptr<ShopItem> item) {
  // A frame later the event and the popup's Confirm are through, before the shop may open another
  // popup.
  co_await Engine::Wait::Frame();
  if (auto* shop = Shop::Instance()) shop->TryPurchaseItem(item);
}

void NECPackPopup::HandlePurchaseComplete() {
  Shop::Instance()->onPurchaseComplete.Remove(*this);
  // Outlives this popup.
  CoroutineInstance::Instance()->StartRoutine(TryAgain(_pendingItem));
  Confirm();
}

}  // namespace Kelbo
