/*
 * Draws the shop and keeps it current. Enabling ShopPanel runs Init down through sections and
 * their parts to the item panels, which hide themselves if they have nothing to sell. A press on
 * Buy goes to the shop, whose onPurchaseComplete makes the current section run Init again and lets
 * a daily panel save that its offer is used up.
 */
#include "Catch/Shop/ShopPanels.h"

#include "Catch/Chests/DropTable.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Shop/Shop.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Shop/ShopSave.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

// ---- Items

void ShopItemPanel::Init() {
  const std::shared_ptr<ShopItem> sold = item();
  // A hidden panel keeps its old texts, as nothing below runs for it; the next Init that finds it
  // available writes them all anew.
  Object().SetActive(sold && sold->isAvailable());
  if (!Object().IsActive()) return;
  const std::vector<Cost> items = sold->items();
  title->SetText(sold->title);
  quantity->SetText(IdleNum(items.size() == 1 ? items[0].amount : 1).ToString());
  // Without a picture the sprite already in place stays.
  if (const auto picture = sold->icon()) icon->sprite = picture;
  if (!items.empty() && items[0].currency) icon->color = items[0].currency->color;
  cost->SetText(sold->costString());
  const auto& currency = sold->cost.currency;
  costIcon->Object().SetActive(currency && currency->icon);
  if (!currency) return;
  costIcon->sprite = currency->icon;
  costIcon->color = currency->color;
}

void ShopItemPanel::Buy() const { Shop::Instance()->TryPurchaseItem(item()); }

void ShopItemPanelAuto::Init() {
  ShopItemPanel::Init();
  const std::vector<Cost> items = item()->items();
  const auto rows = Object().AllInChildren<CostUI>(true);
  for (size_t i = 0; i < rows.size(); ++i) {
    // With two rewards and three rows, the third row is hidden. Rewards beyond the last row are
    // not shown.
    rows[i]->Object().SetActive(i < items.size());
    if (i < items.size()) rows[i]->SetReward(items[i]);
  }
}

void DailyShopItemPanel::Init() {
  _day = TimeUtility::TodayHash();
  // The place is added so that each rolls with its own seed: a day hash of 1000 gives 1000 for
  // place 0 and 1001 for place 1. The sum is unsigned because it may wrap, which signed integers
  // must not.
  const int seed = int(uint32_t(_day) + uint32_t(index));
  const auto rolled = table->Roll<ShopItem>(1, seed, 0);
  _item = rolled.empty() ? nullptr : rolled[0].obj;
  // Needs _item to be set already, as the base class draws whatever item() returns.
  ShopItemPanel::Init();
  OnUpdate();
}

void DailyShopItemPanel::OnUpdate() {
  // Compares with the day of the roll, not with today, so the mark belongs to the offer on
  // display. The save is the only record of it; the purchase handler writes it there.
  const bool isBought = SaveLoadController::Get<ShopSave>()->GetLastDayDailyPurchased(index) == _day;
  purchasedPanel->SetActive(isBought);
  purchaseButton->SetInteractable(!isBought);
}

void DailyShopItemPanel::OnEnabled() {
  _subscription = Shop::Instance()->onPurchaseComplete.Add(*this, [this](const auto& bought) {
    // After midnight it is still the offer of the day before.
    if (bought == _item) SaveLoadController::Get<ShopSave>()->Edit()->SetLastDayDailyPurchased(index, _day);
  });
}

void DailyShopItemPanel::OnDisabled() {
  if (auto* shop = Shop::Instance()) shop->onPurchaseComplete.Remove(_subscription);
}

// ---- Sections

void ShopSubSection::Init() {
  for (ShopItemPanel* panel : Object().AllInChildren<ShopItemPanel>(true)) panel->Init();
}

void ConsumablesSection::Init() {
  ShopSubSection::Init();
  // Decided on each Init, so a feature that opens in the meantime shows its section at the next
  // refresh.
  Object().SetActive(FeatureController::IsOpen(Feature::ConsumableEffects));
}

void DailyItemSection::Init() {
  // Fixed here, so that after midnight the countdown stays at "Last Chance!" until Init runs again
  // and rolls new offers.
  _endOfDay = TimeUtility::startOfNextDay();
  ShopSubSection::Init();
}

void DailyItemSection::OnUpdate() {
  const double remaining = _endOfDay - TimeUtility::GetTime();
  timeRemainingText->SetText(remaining > 0 ? TimeUtility::GetTimeString(float(remaining), 2)
                                           : "Last Chance!");
}

void ShopSection::Init() const {
  for (ShopSubSection* part : Object().AllInChildren<ShopSubSection>(true)) part->Init();
}

void ShopPanel::ShowSection(const Engine::Ref<ShopSection>& section) {
  for (const auto& each : sections) each->Object().SetActive(each == section);
  _currentSection = section;
}

void ShopPanel::OnEnabled() {
  for (const auto& section : sections) section->Init();
  // Needs at least one section, since at(0) throws on an empty list.
  ShowSection(sections.at(0));
  _subscription =
      Shop::Instance()->onPurchaseComplete.Add(*this, [this](const auto&) { _currentSection->Init(); });
}

void ShopPanel::OnDisabled() {
  // The shop can be gone before this panel is disabled, hence the check.
  if (auto* shop = Shop::Instance()) shop->onPurchaseComplete.Remove(_subscription);
}

}  // namespace Kelbo
