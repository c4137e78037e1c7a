/*
 * Builds the shop's interface in code: the screen with its daily offers, potions and lasting
 * packs, and the two popups that a purchase can open. AddItem makes the row they share and wires
 * its labels, pictures and button to a panel component. Nothing here fills in prices or amounts;
 * the panels do that in Init, so each row needs its item or drop table set before then. Which rows
 * show is likewise left to the components.
 */
#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/CatchScreens.h"
#include "Catch/Chests/DropTable.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CatchPopup.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Shop/NECPackPopup.h"
#include "Catch/Shop/PurchaseConfirmPopup.h"
#include "Catch/Shop/Shop.h"
#include "Catch/Shop/ShopItem.h"
#include "Catch/Shop/ShopPanels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/Template.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Ui;

// A row with a picture, what it is, and its price, which buys it.
template <class Panel>
Panel& AddItem(const Ui& list, const Engine::Color& ground) {
  const Ui row =
      list.AddRow().Padding({12, 10}).Background(ground, InterfaceTheme::Get().radius).Named("Item");
  Panel& panel = row.Object().AddComponent<Panel>();
  panel.icon = &CatchKit::AddPicture(row);
  const Ui texts = row.AddColumn().Spacing(0).Grow();
  panel.title = &texts.AddText("");
  panel.title->SetBold(true);
  panel.quantity = &texts.AddSmallText("");
  // The "0" only creates the button's label, which becomes the panel's cost below and is
  // overwritten in Init. The panel sits on the row that holds the button, so the callback can keep
  // a reference to it.
  Engine::Button& buy = row.AddButton("0", [&panel] { panel.Buy(); });
  const Ui price = Ui(buy).Named("Buy");
  panel.cost = buy.Object().GetInChildren<Engine::Label>(true);
  panel.costIcon = &price.AddImage(nullptr, {20, 20});
  // Otherwise the picture would take presses meant for the button beneath it.
  panel.costIcon->catchesPointers = false;
  // Moves the currency's picture in front of the price label, which the button already had.
  panel.costIcon->Object().SetSiblingIndex(0);
  return panel;
}

void AddDailyItems(const Ui& section) {
  const Ui part = section.AddColumn().Spacing(8).Named("Today");
  auto& today = part.Object().AddComponent<DailyItemSection>();
  const Ui head = part.AddRow();
  Ui(head.AddText("Only today")).Grow();
  head.AddIcon("clock").size = 18;
  today.timeRemainingText = &head.AddSmallText("");
  for (int i = 0; i < 2; ++i) {
    auto& item = AddItem<DailyShopItemPanel>(part, InterfaceTheme::Get().surface);
    // The index does double duty: it is the key under which the save keeps the purchase, and it
    // picks the table, "dailyShop-0" or "dailyShop-1".
    item.index = i;
    // Nothing is in both: what is bought in one place counts as bought in the other.
    item.table = Assets().Get<DropTable>("dailyShop-" + std::to_string(i));
    item.purchaseButton = item.Object().template GetInChildren<Engine::Button>(true);
    Engine::Icon& bought = Ui(item).AddIcon("check");
    bought.color = InterfaceTheme::Get().success;
    // Starts hidden; the panel's OnUpdate shows it once the save has today's purchase.
    item.purchasedPanel = &Ui(bought).Hidden().Object();
  }
}

// For later: who has one drinks it on their own screen.
void AddPotions(const Ui& section) {
  const Ui part = section.AddColumn().Spacing(8).Named("Potions for later");
  // Hides the whole part, heading included, as long as its feature is closed.
  part.Object().AddComponent<ConsumablesSection>();
  part.AddText("Potions for later");
  // Effects and shop items are matched by name: an effect called "Luck" is sold as the item
  // "LuckPotion". A new effect needs an item named that way.
  for (const auto& potion : Assets().All<ConsumableEffect>())
    AddItem<ShopItemPanel>(part, InterfaceTheme::Get().surface)
        .SetItem(Assets().Get<ShopItem>(potion->name + "Potion"));
  auto& all = AddItem<ShopItemPanelAuto>(part, InterfaceTheme::Get().surface);
  all.SetItem(Assets().Get<ShopItem>("allPotions"));
  CatchKit::AddCosts(Ui(*all.quantity->Object().Parent()).AddRow().Spacing(10), 3);
  // One number cannot stand for several rewards, so the amounts take its place. The label has to
  // remain, as the base Init still writes to it.
  Ui(*all.quantity).Hidden();
}

void BuildPacks(Engine::SceneObject& object) {
  const auto [view, card] = CatchKit::AddPopup<NECPackPopup>(object);
  const auto packs = Assets().All<ShopItem>();
  // Every pack gets a row here, whatever it contains; SetPendingItem later chooses which of them
  // to show for the currency that is missing.
  for (const auto& item : packs)
    if (item->isPack) AddItem<ShopItemPanel>(card, InterfaceTheme::Get().field).SetItem(item);
  NECPackPopup& popup = view;
  Ui(card.AddButton("Not now", [&popup] { popup.Exit(); })).Named("Not now");
}

void BuildPurchase(Engine::SceneObject& object) {
  const auto popup = CatchKit::AddPopup<PurchaseConfirmPopup>(object);
  Engine::Label& quantity = popup.card.AddTitle("x1");
  quantity.SetAlign(Engine::TextAlign::Center);
  popup.view.quantityText = &quantity;
  const Ui row = popup.card.AddRow();
  CatchKit::AddCancel(row, popup.view);
  // The popup keeps the button because SetItem gives it the price and the action for each new
  // item.
  popup.view.purchaseButton = &CatchKit::AddPriceButton(row);
  popup.view.purchaseButton->availableColor = InterfaceTheme::Get().accent;
  Ui(*popup.view.purchaseButton).Grow();
}

}  // namespace

void AddCatchShop(const Ui& canvas) {
  // Made before the panels, which subscribe to Shop::Instance() when enabled without checking it
  // for null.
  canvas.Object().GetScene().Create("Shop keeper").AddComponent<Shop>();
  const auto bank = StateOf<Bank>();
  const auto shop = CatchKit::AddStatePanel<ShopPanel>(
      canvas, {CatchState::Shop, "gift", "Shop", {bank->softCurrency, bank->hardCurrency}});
  AddShopTabs(shop.content, CatchState::Shop);
  const Ui list = shop.content.AddScrollColumn().Spacing(14).Padding({0, 0, 10, 0});
  const Ui section = list.AddColumn().Spacing(14).Named("Goods");
  // ShopPanel opens the first of these, so the list must not be empty.
  shop.component.sections = {&section.Get<ShopSection>()};
  AddDailyItems(section);
  AddPotions(section);
  const Ui always = section.AddColumn().Spacing(8).Named("Always");
  // ShopSection::Init reaches item panels only through a sub-section, so without this component
  // the packs below would never be filled in.
  always.Object().AddComponent<ShopSubSection>();
  always.AddText("Always here");
  for (const auto& item : Assets().All<ShopItem>())
    if (item->isPack) AddItem<ShopItemPanel>(always, InterfaceTheme::Get().surface).SetItem(item);
}

void DeclareShopPopups(Engine::AssetStore& assets) {
  // Declaring only stores the builder; the popup's objects come into being when the template is
  // built.
  assets.Declare<Engine::Template>("Catch packs", [](Engine::Template& made) { made.builder = BuildPacks; });
  assets.Declare<Engine::Template>("Catch purchase",
                                   [](Engine::Template& made) { made.builder = BuildPurchase; });
}

}  // namespace Kelbo::Scenes
