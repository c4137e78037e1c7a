/*
 * Builds the ship and world panels in code and connects them to their components. DeclareShipPanel
 * registers two templates by name; BuildShipPart and AddShipPanel look them up by the same names,
 * and the panels make copies from them when they fill their lists. The builders create every
 * alternative at once, such as both buttons of a cost, and hand over references. The component's
 * own Init, Refresh or Show then decides what is visible and fills in the texts and pictures left
 * empty here.
 */
#include "Catch/Buffs/BoostPanels.h"
#include "Catch/CatchScreens.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Ship/ShipPanels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/Template.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {

using Engine::InterfaceTheme;
using Engine::Ui;

static void BuildShipCost(Engine::SceneObject& object) {
  const Ui row = Ui(object).Height(44);
  row.Get<Engine::RowLayout>();
  row.Spacing(8).Background(Engine::Color::Clear);
  auto& cost = object.AddComponent<ShipComponentCostPanel>();
  // The component sits on the row's own object and the buttons are inside that row, so the
  // reference the handlers keep stays good while they exist.
  row.Get<ClickableElement>().onClick.Add([&cost] { cost.Explain(); });
  cost.icon = &row.AddImage(nullptr, {24, 24});
  // Lets a tap on the icon reach the row, which explains the currency.
  cost.icon->catchesPointers = false;
  cost.quantity = &row.AddText("");
  cost.quantity->SetBold(true);
  Ui(*cost.quantity).Grow();
  Engine::Icon& done = row.AddIcon("check");
  done.color = InterfaceTheme::Get().success;
  cost.complete = &done.Object();
  // The label is only a start; Init changes it to Put in while more than one cost is missing.
  cost.fixButton = &CatchKit::AddSmallClaim(
      row, "Repair", [&cost] { cost.Buy(); }, "settings");
  // Takes the place of the repair button when the bank holds too little, and explains the currency
  // instead of buying.
  Engine::Button& missing = row.AddButton("Not enough", [&cost] { cost.Explain(); });
  missing.Object().GetInChildren<Engine::Label>(true)->color = InterfaceTheme::Get().mutedText;
  cost.fixLockedButton = &Ui(missing).Padding({6, 0}).Width(126).Object();
}

static void BuildShipPart(Engine::SceneObject& object) {
  const Ui card = Ui(object).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  card.Get<Engine::ColumnLayout>();
  card.Padding(12).Spacing(6);
  auto& part = object.AddComponent<ShipComponentPanel>();
  part.costPrefab = Assets().Get<Engine::Template>("Catch ship cost");
  const Ui head = card.AddRow().Spacing(10);
  part.icon = &CatchKit::AddPicture(head);
  part.title = &head.AddText("");
  part.title->SetBold(true);
  Ui(*part.title).Grow();
  Engine::Icon& star = head.AddIcon("star");
  star.color = InterfaceTheme::Get().gold;
  // Refresh shows the star once, right after a payment has completed the part's tier.
  part.upgradedObject = &star.Object();

  const Ui known = card.AddColumn().Spacing(2);
  part.unlocked = &known.Object();
  // Lies in the head row, outside the unlocked group, so hiding that group does not hide it;
  // ShowLocked has to switch it off itself.
  part.level = &CatchKit::AddLevelToLevel(head);
  Engine::Label& max = known.AddSmallText("As good as it gets");
  part.max = &max.Object();
  part.unlocksText = &known.AddRichText("");

  const Ui wanted = card.AddRow();
  part.locked = &wanted.Object();
  part.lockedIcon = &wanted.AddImage(nullptr, {24, 24});
  part.lockedIcon->catchesPointers = false;
  part.lockedText = &wanted.AddText("");
  Ui(*part.lockedText).Grow();
  part.lockedQuantity = &wanted.AddText("");
  part.installButton = &CatchKit::AddSmallClaim(
      wanted, "Install", [&part] { part.Install(); }, "settings");
  // Shares its place with the install button: ShowLocked shows one or the other, depending on
  // whether the item is in the bank.
  Engine::Button& where = wanted.AddButton("Where?", [&part] { part.ExplainLost(); });
  part.lockedInstallButton = &Ui(where).Padding({10, 0}).Width(126).Object();

  // Refresh destroys all children of this column, so nothing but cost rows may be put in it.
  part.costs = &card.AddColumn().Spacing(8).Named("Costs").Object();
  const Ui ahead = card.AddRow();
  part.upgradeShip = &ahead.Object();
  part.upgradeToLevel = &ahead.AddSmallText("");
}

// Must run before the panels ask for these templates. Only the builders are stored here; no
// objects are made yet.
void DeclareShipPanel(Engine::AssetStore& assets) {
  assets.Declare<Engine::Template>("Catch ship cost",
                                   [](Engine::Template& made) { made.builder = BuildShipCost; });
  assets.Declare<Engine::Template>("Catch ship part",
                                   [](Engine::Template& made) { made.builder = BuildShipPart; });
}

static Engine::Image* AddShipPicture(const Ui& row, float size) {
  Engine::Image& picture = row.AddImage(nullptr, {size, size});
  // Ship icons may have other proportions than the square they are given.
  picture.keepsAspect = true;
  picture.catchesPointers = false;
  return &picture;
}

// Sets only the icon and the title. A caller that wants a background, colours or a lock adds them
// to the returned item, as AddShipBuffs does.
static BuffItem& AddShipBuff(const Ui& parent) {
  const Ui row = parent.AddRow().Spacing(6);
  auto& buff = row.Get<BuffItem>();
  buff.icon = &row.AddImage(nullptr, {20, 20});
  buff.icon->catchesPointers = false;
  buff.title = &row.AddText("");
  return buff;
}

// She as she is, and what the next level makes of her.
static void AddNextShip(const Ui& content, ShipConfigPanel& panel) {
  const Ui row = content.AddRow().Padding({12, 4}).Spacing(8).Background(InterfaceTheme::Get().surface,
                                                                         InterfaceTheme::Get().radius);
  row.Aligned(Engine::Align::Center);
  panel.currentShip = AddShipPicture(row, 56);
  // The arrow, the next picture and its texts share one row, so Refresh can hide them together
  // when the ship is complete.
  const Ui next = row.AddRow().Spacing(8);
  panel.next = &next.Object();
  next.AddIcon("forward").size = 16;
  panel.nextShip = AddShipPicture(next, 56);
  const Ui texts = next.AddColumn().Spacing(2);
  panel.nextShipLevel = &texts.AddSmallText("");
  panel.nextLevelBuff = &AddShipBuff(texts);
}

// One line for each level that a ship can have, below her parts.
static void AddShipBuffs(const Ui& content) {
  size_t levels = 0;
  // The panel serves every world, so it gets as many lines as the longest list needs: ships with 3
  // and 5 buffs make 5 lines, and the first ship hides the last two.
  for (const auto& ship : Assets().All<ShipConfig>()) levels = std::max(levels, ship->buffs.size());
  for (int i = 1; i <= int(levels); ++i) {
    const Ui row = content.AddRow().Padding({12, 4}).Spacing(8).Background(InterfaceTheme::Get().surface, 12);
    auto& preview = row.Get<ShipBuffPreview>();
    // Starts at 1, because level index 0 has no buff and Show reads the buff at index - 1.
    preview.index = i;
    preview.shipIcon = AddShipPicture(row, 36);
    row.AddSmallText("Level");
    preview.levelText = &row.AddText("");
    preview.buff = &AddShipBuff(row);
    Ui(*preview.buff).Grow();
    // The item colours the image of the whole line, so a level already reached stands out across
    // its full width.
    preview.buff->bg = &row.Get<Engine::Image>();
    preview.buff->unselectedColor = InterfaceTheme::Get().surface;
    preview.buff->selectedColor = InterfaceTheme::Get().paleAccent;
    Engine::Icon& lock = row.AddIcon("lock");
    lock.size = 18;
    preview.buff->locked = &lock.Object();
  }
}

void AddShipPanel(const Ui& canvas) {
  const auto bank = StateOf<Bank>();
  const auto crown = Assets().Get<Currency>("crown");
  const auto [component, content] = CatchKit::AddStatePanel<ShipConfigPanel>(
      canvas,
      {CatchState::ShipUpgrade,
       "flag",
       "Your ship",
       {bank->softCurrency, Assets().Get<Currency>("wood"), Assets().Get<Currency>("shipPart"), crown}});
  ShipConfigPanel& panel = component;
  // The crown is also in the currency list above; OnEnabled takes it out of the bar while its
  // balance is zero.
  panel.trophy = crown;
  const Ui list = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  CatchKit::AddLevelRow(list, "Level", panel.currentShipLevel, panel.levelBarFill, panel.levelProgressText);
  AddNextShip(list, panel);
  // Gets no handler of its own; the next line ties it to the world list.
  Engine::Button& worlds = list.AddButton("world", "Other worlds", {});
  CatchKit::LeadTo(worlds, CatchState::WorldSelect);
  panel.worldsButton = &Ui(worlds).Named("Other worlds").Object();
  panel.componentPanelPrefab = Assets().Get<Engine::Template>("Catch ship part");
  const Ui parts = list.AddColumn().Spacing(8);
  // One object in two roles: Refresh hides it when the ship is complete, and OnEnabled destroys
  // its children before filling it again. Nothing else may be placed inside.
  panel.componentList = panel.componentRoot = &parts.Object();

  const Ui end = list.AddColumn().Spacing(12);
  // Holds the whole last step, so a single switch shows or hides the text, the key and the button.
  panel.complete = &end.Object();
  Engine::Label& good = end.AddText("She is as good as new! With a star key she finds other worlds.");
  good.SetAlign(Engine::TextAlign::Center);
  // Has to be set before the key row below, which reads its icon and colour while it is being
  // built.
  panel.completeCurrency = Assets().Get<Currency>("starKey");
  const Ui key = end.AddRow().Spacing(6).Aligned(Engine::Align::Center);
  key.AddImage(panel.completeCurrency->icon, {24, 24}).color = panel.completeCurrency->color;
  panel.keyText = &key.AddText("0/1");
  // ShowKey shows this button only while there is a key, and DoComplete checks the balance once
  // more.
  Engine::Button& go = Kit::AddNextStep(end, "world", "Set sail", [&panel] { panel.DoComplete(); });
  panel.completeButton = &Ui(go).Named("Set sail").Object();
  // Added last to stand below the parts, and outside their list, so the lines stay visible when
  // that list is hidden.
  AddShipBuffs(list);
}

void AddWorldPanel(const Ui& canvas) {
  const auto panel = CatchKit::AddStatePanel(canvas, {CatchState::WorldSelect, "world", "Worlds", {}});
  const Ui list = panel.content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  for (const auto& data : Assets().All<CatchWorldData>()) {
    // Copied into the handler by value, since the loop variable is gone by the time someone taps
    // the row.
    const int index = int(data->index);
    const Ui row = list.AddRowButton([index] { WorldItem::ChangeWorld(index); });
    row.Padding({12, 8})
        .Height(60)
        .Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius)
        .Named(data->title);
    // The references are set inside the callback, where the row's pieces are created from left to
    // right in the order they appear.
    row.Object().AddComponentWith<WorldItem>([&](WorldItem& world) {
      world.data = data;
      world.icon = &CatchKit::AddPicture(row);
      world.title = &row.AddText("");
      Ui(*world.title).Grow();
      world.here = &row.AddSmallText("You are here").Object();
      world.locked = &row.AddIcon("lock").Object();
    });
  }
  Engine::Label& more = list.AddSmallText("Further worlds are still being explored.");
  more.SetAlign(Engine::TextAlign::Center);
}

}  // namespace Kelbo::Scenes
