/*
 * Builds the screens of the wheel and the potions, the tabs that lead between them, and the
 * wheel's button in the hub. The widgets are made empty and handed to the fields of BuffItem,
 * BuffPanel, ConsumableEffectPanel and BuffButton, which fill them with text, pictures and colours
 * later. Where two widgets take turns, both are built here and the component shows the right one.
 * What is grouped under one object matters, because the components switch whole objects on and
 * off.
 */
#include "Catch/Buffs/BoostPanels.h"
#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Buffs/PlayerBuffHandler.h"
#include "Catch/CatchScreens.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Shop/ShopItem.h"
#include "Engine/Assets/AssetStore.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Label;
using Engine::Ui;

// ---- The wheel

void AddSlot(const Ui& wheel, std::string name) {
  const Ui slot = wheel.AddColumn().Padding({4, 8}).Spacing(4).Background(InterfaceTheme::Get().surface, 14);
  slot.Aligned(Engine::Align::Center).Named(std::move(name));
  auto& item = slot.Get<BuffItem>();
  // This is the image of the slot itself, so SetSelected colours the whole tile. The unselected
  // colour is the one that the background was built with.
  item.bg = &slot.Get<Engine::Image>();
  item.selectedColor = InterfaceTheme::Get().accent;
  item.unselectedColor = InterfaceTheme::Get().surface;
  item.icon = &slot.AddImage(nullptr, {28, 28});
  // Lets a press on the icon reach the slot, which holds the click handler.
  item.icon->catchesPointers = false;
  item.title = &slot.AddSmallText("");
  item.title->color = InterfaceTheme::Get().text;
  item.title->SetAlign(Engine::TextAlign::Center);
  Engine::Icon& lock = slot.AddIcon("lock");
  lock.size = 16;
  // Sits in a corner of the slot, 4 units inwards. SetLocked switches the whole object.
  item.locked = &Ui(lock).At({1, 1}, {-4, -4}).Object();
  // The buff is read at the click, not now: a slot has none until BuffPanel::OnEnabled calls Init.
  slot.Get<ClickableElement>().onClick.Add([&item] { BuffPanel::Explain(*item.buff()); });
}

void AddWheel(const Ui& canvas) {
  // Without balances: they would tell what it gives before it stops.
  const auto [panel, content] =
      CatchKit::AddStatePanel<BuffPanel>(canvas, {CatchState::Buffs, "refresh", "Lucky wheel", {}});
  // The button handlers below capture this plain reference instead of the structured binding.
  BuffPanel& buffs = panel;
  AddShopTabs(content, CatchState::Buffs);
  const Ui list = content.AddScrollColumn().Spacing(10).Padding({0, 0, 10, 0});
  const Ui wheel = list.AddGrid({76, 80}, 4).Spacing(6).Aligned(Engine::Align::Center);
  // BuffPanel::OnCreated collects the slots under this object, so both the reference and the slots
  // must be there before it runs.
  buffs.buffItemRoot = &wheel.Object();
  // One slot for each buff, in the order of the config, because OnEnabled later pairs them by
  // index.
  for (const auto& buff : Assets().Get<BuffWheelConfig>()->buffs) AddSlot(wheel, "Slot " + buff->title);
  const auto addLine = [&] {
    Label& line = list.AddSmallText("");
    line.SetAlign(Engine::TextAlign::Center);
    return &line;
  };
  // This button and the free one are both built; BuffPanel::Refresh shows at most one of them,
  // depending on whether a spin has been used today.
  Engine::Button& spin = Kit::AddNextStep(list, "video", "Turn it", [&buffs] { buffs.TrySpinWheel(); });
  buffs.activateButton = &Ui(spin).Named("Turn the wheel").Object();
  Engine::Button& free =
      Kit::AddNextStep(list, "refresh", "Turn it for free", [&buffs] { buffs.WatchFree(); });
  buffs.freeButton = &Ui(free).Named("Turn the wheel for free").Object();
  // The time left and the text about the active buff share a row, so that timerButton can show or
  // hide them together.
  const Ui timer =
      list.AddRow().Spacing(8).Aligned(Engine::Align::Center).Height(InterfaceTheme::Get().controlHeight);
  timer.AddIcon("clock").color = InterfaceTheme::Get().gold;
  buffs.activeBuffTimerText = &timer.AddTitle("");
  buffs.aboutText = &timer.AddSmallText("");
  buffs.aboutText->color = InterfaceTheme::Get().text;
  Ui(*buffs.aboutText).Grow();
  buffs.timerButton = &timer.Object();
  buffs.remainingText = addLine();
  const Ui daily = list.AddRow().Spacing(6).Aligned(Engine::Align::Center);
  buffs.replenishText = &daily.AddSmallText("");
  // The clock and the time need a row of their own: BuffPanel::OnUpdate hides the parent of
  // replenishTimerText, and directly in the outer row that would take replenishText with it.
  const Ui wait = daily.AddRow().Spacing(4);
  wait.AddIcon("clock").size = 16;
  buffs.replenishTimerText = &wait.AddSmallText("");
}

// ---- Potions

void AddPotion(const Ui& list, const std::shared_ptr<ConsumableEffect>& effect) {
  const Ui card =
      list.AddRow().Padding({12, 10}).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  // OnEnabled uses the effect and the widgets without a check, so the fields have to be set before
  // it runs. This callback sets them.
  card.Object().AddComponentWith<ConsumableEffectPanel>([&](ConsumableEffectPanel& potion) {
    potion.effect = effect;
    // The shop item is found by name: an effect named "Speed" needs an item named "SpeedPotion".
    // Renaming only one of them breaks the link.
    potion.effectShopItem = Assets().Get<ShopItem>(effect->name + "Potion");
    potion.icon = &CatchKit::AddPicture(card);
    const Ui texts = card.AddColumn().Spacing(3).Grow();
    const Ui head = texts.AddRow().Spacing(6);
    potion.title = &head.AddText("");
    potion.title->SetBold(true);
    Ui(*potion.title).Grow();
    potion.value = &head.AddText("");
    potion.value->color = InterfaceTheme::Get().success;
    const Ui level = texts.AddRow().Spacing(6);
    potion.duration = &level.AddSmallText("");
    potion.levelText = &level.AddSmallText("");
    Engine::Image& fill = CatchKit::AddBar(level);
    potion.levelBarFill = &fill;
    // The parent of the fill is the bar itself. It takes the width that is left in the row, while
    // fillAmount sets how much of it is filled.
    Ui(*fill.Object().Parent()).Grow();
    potion.levelProgressText = &level.AddSmallText("");

    // The click handler outlives this callback, so it keeps a copy of the pointer.
    ConsumableEffectPanel* used = &potion;
    // The "0" gives the button a label, which costAmount finds below and Refresh overwrites with
    // the price.
    Engine::Button& use = card.AddButton("0", [used] { used->TryActivate(); });
    const Ui price = Ui(use).Width(76).Named("Drink " + effect->title);
    potion.purchaseButton = &price.Object();
    potion.costAmount = use.Object().GetInChildren<Label>(true);
    potion.costIcon = &price.AddImage(nullptr, {20, 20});
    potion.costIcon->catchesPointers = false;
    potion.costIcon->Object().SetSiblingIndex(0);  // as on all other prices
    // As wide as the button that it replaces, so the texts beside it keep their room when the two
    // change places.
    const Ui active = card.AddRow().Width(76).Aligned(Engine::Align::Center);
    potion.activeTimeRemaining = &active.AddText("");
    potion.activeTimeRemaining->color = InterfaceTheme::Get().gold;
    potion.activeTimeRemaining->SetBold(true);
    potion.activeButton = &active.Object();
  });
}

void AddPotions(const Ui& canvas) {
  const auto panel = CatchKit::AddStatePanel(
      canvas, {CatchState::ConsumableEffects, "magic", "Potions", {StateOf<Bank>()->hardCurrency}});
  AddShopTabs(panel.content, CatchState::ConsumableEffects);
  const Ui list = panel.content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  // A new effect asset gets its card without a change here, but it needs its shop item too.
  for (const auto& effect : Assets().All<ConsumableEffect>()) AddPotion(list, effect);
}

}  // namespace

// The wheel and the potions both take their tabs from here, so names and order stay alike; own is
// the screen that the tabs stand in.
void AddShopTabs(const Ui& content, CatchState own) {
  CatchKit::AddTabs(content, own,
                    {{CatchState::Shop, Feature::Shop, "Shop"},
                     {CatchState::ConsumableEffects, Feature::ConsumableEffects, "Potions"},
                     {CatchState::Buffs, Feature::BuffWheel, "Wheel"}});
}

void AddBoostPanels(const Ui& canvas) {
  AddWheel(canvas);
  AddPotions(canvas);
}

void AddBuffButton(const Ui& hud) {
  const Ui holder = hud.AddRow().FitContents(true, true).At({0, 0}).Named("Buff");
  // The holder is captured by value, since the handler may be called after this function has
  // returned.
  Kit::OnShape(holder, [holder](ScreenShape shape) {
    // Above the stick of a low screen stands what is to be built first.
    const bool isLow = shape == ScreenShape::Sideways;
    holder.At({0, 0}, {isLow ? 196.0f : 12.0f, isLow ? 100.0f : 206.0f});
  });
  Engine::Button& button = Kit::AddGlassButton(holder, "refresh", {});
  CatchKit::LeadTo(button, CatchState::Buffs);
  // A radius of 24 on a side of 48 makes a circle.
  const Ui face = Ui(button).Size(48, 48).Background(InterfaceTheme::Get().glass, 24).Named("Lucky wheel");
  const Ui rest = face.AddPanel("Rest").Fill();  // gives way to a buff
  CatchKit::AddWord(rest, "Wheel");
  holder.Object().AddComponentWith<BuffButton>([&](BuffButton& shown) {
    shown.requiredFeature = Feature::BuffWheel;
    shown.button = &button.Object();
    shown.notification = &CatchKit::AddDot(face).Object();
    Engine::Icon& wheel = *button.Object().GetInChildren<Engine::Icon>(true);
    wheel.color = InterfaceTheme::Get().gold;
    // The button was made with the icon directly in it. Under "Rest" it disappears together with
    // the word when a buff is shown.
    wheel.Object().SetParent(&rest.Object(), false);
    Ui(wheel).Size(wheel.size, wheel.size).At({0.5f, 0.5f});
    shown.wheel = &rest.Object();
    // Fills the same face as "Rest"; BuffButton::OnUpdate shows one of the two.
    const Ui buff = face.AddColumn().Spacing(0).Aligned(Engine::Align::Center).Fill();
    shown.buffIcon = &buff.AddImage(nullptr, {22, 22});
    shown.buffIcon->catchesPointers = false;
    // Wider than the circle.
    const Ui time =
        buff.AddRow().Padding({5, 0}).Background(InterfaceTheme::Get().glass, 8).FitContents(true, true);
    // The strip lies over the button, and must let presses through to it.
    time.At({0.5f, 0}, {0, -2}).Get<Engine::Image>().catchesPointers = false;
    shown.timerText = &time.AddSmallText("");
    Engine::LabelStyle style = shown.timerText->Style();
    // Keeps the time on one line, so the strip grows in width instead of height.
    style.wraps = false;
    shown.timerText->SetStyle(style);
    shown.timerText->color = InterfaceTheme::Get().onGlass;
    shown.buff = &buff.Object();
  });
}

}  // namespace Kelbo::Scenes
