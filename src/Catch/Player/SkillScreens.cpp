/*
 * Builds the skill store's interface in code. BuildSkill lays out one card and points the fields
 * of its PlayerSkillPanel at the widgets; it is registered as the builder of a named template.
 * AddSkillsPanel fetches that template by the same name and gives it to the store, which
 * instantiates a card for each skill. Texts start empty here, since the panel's Init and Refresh
 * fill them.
 */
#include "Catch/CatchScreens.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Player/SkillPanels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"

namespace Kelbo::Scenes {

using Engine::InterfaceTheme;
using Engine::Ui;

static void AddTexts(const Ui& card, PlayerSkillPanel& panel) {
  const Ui texts = card.AddColumn().Spacing(2).Grow();
  const Ui head = texts.AddRow().Spacing(6);
  panel.title = &head.AddText("");
  panel.title->SetBold(true);
  panel.level = &head.AddSmallText("");
  Ui(*panel.level).Grow();
  panel.desc = &texts.AddSmallText("");

  const Ui values = texts.AddRow().Spacing(6);
  panel.current = &values.AddText("");
  panel.current->SetBold(true);
  // The arrow and the next value share a row of their own, so that switching off `upgradeable`
  // hides both together and leaves the current value in place.
  const Ui next = values.AddRow().Spacing(6);
  Engine::Icon& arrow = next.AddIcon("forward");
  arrow.size = 14;
  panel.upgraded = &next.AddText("");
  panel.upgraded->color = InterfaceTheme::Get().success;
  panel.upgraded->SetBold(true);
  panel.upgradeable = &next.Object();
  Engine::Label& max = values.AddSmallText("max");
  max.color = InterfaceTheme::Get().gold;
  panel.max = &max.Object();

  const Ui locked = texts.AddRow().Spacing(6);
  Engine::Icon& lock = locked.AddIcon("lock");
  lock.size = 18;
  panel.lockedIcon = &lock.Object();
  // Sits beside the plain lock in the same row; ShowLocked shows one of the two. The sprite is
  // null until a missing part supplies its icon.
  panel.lockedRequirementIcon = &locked.AddImage(nullptr, {20, 20});
  panel.lockedText = &locked.AddSmallText("");
  panel.lockedText->color = InterfaceTheme::Get().warning;
  Ui(*panel.lockedText).Grow();
  panel.locked = &locked.Object();
}

// Children are added from left to right: picture, texts, then the buttons. The texts grow, which
// pushes the buttons to the far edge.
static void BuildSkill(Engine::SceneObject& object) {
  const Ui card(object);
  card.Get<Engine::RowLayout>();
  card.Padding({12, 10}).Spacing(10).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  auto& panel = object.AddComponent<PlayerSkillPanel>();
  panel.icon = &CatchKit::AddPicture(card);
  AddTexts(card, panel);
  panel.button = &CatchKit::AddPriceButton(card);
  Ui(*panel.button).Width(96).Padding({8, 0}).Spacing(4).Named("Upgrade");
  // Has the same width as the price button, because the panel shows one in place of the other. The
  // handler holds the panel by reference, which works as both live on the same card.
  Engine::Button& ad = card.AddButton("video", "Free", [&panel] { panel.BuyAd(); });
  panel.adButton = &Ui(ad).Width(96).Padding({8, 0}).Named("Upgrade for an ad").Object();
}

void DeclareSkillLooks(Engine::AssetStore& assets) {
  assets.Declare<Engine::Template>("Catch skill", [](Engine::Template& made) { made.builder = BuildSkill; });
}

void AddSkillsPanel(const Ui& canvas) {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  // The soft currency is the store's base list; the weather's currency joins it when the panel is
  // enabled.
  const auto [panel, content] = CatchKit::AddStatePanel<PlayerSkillsStore>(
      canvas, {CatchState::PlayerSkills, "up", "Get stronger", {assets.Get<Bank>()->softCurrency}});
  // For that of the weather.
  CatchKit::AddCurrencyBar(Ui(*panel.currencyRoot));
  panel.skillPanelPrefab = assets.Get<Engine::Template>("Catch skill");
  panel.skillRoot = &content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0}).Object();
}

}  // namespace Kelbo::Scenes
