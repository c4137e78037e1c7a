/*
 * Fills the confirmation popup from a shop item and makes its price button confirm, which is what
 * the shop waits for before it takes payment.
 */
#include "Catch/Shop/PurchaseConfirmPopup.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Shop/ShopItem.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

void PurchaseConfirmPopup::SetItem(const ShopItem& item) {
  const std::vector<Cost> items = item.items();
  if (header) header->SetText(item.title);
  ShowBody("");
  ShowIcon(item.icon());
  if (icon && !items.empty() && items[0].currency) icon->color = items[0].currency->color;
  // A single reward shows its amount, such as "x50"; a bundle of three, or an empty item, shows
  // "x1".
  if (quantityText) quantityText->SetText("x" + IdleNum(items.size() == 1 ? items[0].amount : 1).ToString());
  purchaseButton->SetData(item.cost, true, [this] { Confirm(); });
}

}  // namespace Kelbo
