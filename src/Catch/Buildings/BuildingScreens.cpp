/*
 * Builds the widgets of the building screens and hands them to the panel components that fill them
 * later. AddBuildingPanels makes the generator, converter, bridge and ad screens, and
 * AddMachinePanel the machine's. The helpers either return a widget or write it into a reference
 * of the panel. Parts made with AddPart carry the substate they belong to, and what several states
 * share stands outside them. Click actions hold a reference to the panel, in whose own tree their
 * buttons are.
 */
#include "Catch/Buildings/GameSummary.h"
#include "Catch/Buildings/GeneratorSummary.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Buildings/ResourceConversionSummary.h"
#include "Catch/CatchScreens.h"
#include "Catch/Cheats/CheatMenu.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/SmallPieces.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/Template.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Label;
using Engine::Ui;

template <class Panel>
CatchKit::Panel<Panel> AddPanel(const Ui& canvas, const CatchKit::PanelLook& look) {
  auto panel = CatchKit::AddStatePanel<Panel>(canvas, look);
  // Ties the panel's title to the label found under the child named "Head". The look's title
  // stands there until a building panel writes the name of the building over it, so that child has
  // to keep its name.
  panel.component.title = panel.content.Object().FindChild("Head")->template GetInChildren<Label>(true);
  return panel;
}

// Shown in one of the panel's own states.
template <class Mark, class State>
Ui AddPart(const Ui& content, State state) {
  const Ui part = content.AddColumn().Spacing(10);
  // The mark only notes the state. Callers put their widgets into the returned column, so they
  // belong to that state together.
  part.Object().template AddComponent<Mark>().state = state;
  return part;
}

// The label starts empty; either the caller sets its text or the panel does so later through the
// reference it keeps.
Label& AddCentred(const Ui& parent, bool isLarge = false) {
  Label& text = isLarge ? parent.AddTitle("") : parent.AddText("");
  text.SetAlign(Engine::TextAlign::Center);
  return text;
}

// "Until it is done: 1m 5s" and what ends that.
void AddWait(const Ui& part, const char* text, Engine::Ref<Label>& time, Engine::Ref<CurrencyButton>& skip) {
  // The time label and the price button go back through the two references, because the owning
  // panel has to refresh both while the wait runs.
  const Ui row =
      part.AddRow().Padding(12).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  row.AddIcon("clock").color = InterfaceTheme::Get().gold;
  const Ui words = row.AddColumn().Spacing(0).Grow();
  words.AddSmallText(text);
  time = &words.AddText("");
  time->SetBold(true);
  // Waiting costs nothing, so this is not the next step.
  row.AddSmallText("Skip it:");
  skip = &CatchKit::AddPriceButton(row);
  // Both colours are now the same, so the button does not stand out when the player can afford it.
  skip->availableColor = skip->unavailableColor;
  Ui(*skip).Named("Skip").Width(84);
}

// A price with what it is for.
CurrencyButton& AddPricedStep(const Ui& parent, const char* word) {
  CurrencyButton& price = CatchKit::AddPriceButton(parent);
  Label& text = Ui(price).Named(word).Height(InterfaceTheme::Get().largeControlHeight).AddText(word);
  text.SetBold(true);
  // AddText puts the word behind what the price button already holds. As the first child it comes
  // before the price.
  text.Object().SetSiblingIndex(0);
  return price;
}

// ---- Generators

GenerationComponent& AddValue(const Ui& part, const char* icon, const char* word, const char* format) {
  const Ui row =
      part.AddRow().Padding({12, 8}).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  // The component sits on the row itself and gets its labels one by one below. Each reference has
  // to be set here, since the panel knows the row only through this component.
  auto& value = row.Get<GenerationComponent>();
  value.format = format;
  row.AddIcon(icon).color = InterfaceTheme::Get().gold;
  value.title = &row.AddText(word);
  Ui(*value.title).Grow();
  value.current = &row.AddText("");
  value.current->SetBold(true);
  // The arrow and the next value share one object, so inProgress covers both with a single
  // reference.
  const Ui next = row.AddRow().Spacing(4).FitContents(true, true);
  value.inProgress = &next.Object();
  next.AddIcon("forward").size = 14;
  value.next = &next.AddText("");
  value.next->color = InterfaceTheme::Get().success;
  Label& max = row.AddSmallText("max");
  max.color = InterfaceTheme::Get().gold;
  // Kept as an object and not as a label, since the word is fixed and the panel has no text to put
  // there.
  value.max = &max.Object();
  return value;
}

// Before it stands there is nothing to take.
class ShownOnceBuilt final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> part;

  // Checks at once, so the part is right as soon as the panel opens and not only from the next
  // update on.
  void OnEnabled() override { OnUpdate(); }
  void OnUpdate() override {
    const auto& slot = StateOf<CurrentBuilding>()->slot;
    // A missing slot counts as not built. The check is repeated on each update because
    // construction can end while the panel is open.
    part->SetActive(slot && slot->isConstructed());
  }
};

void AddGeneratorPanel(const Ui& canvas) {
  using State = GeneratorSummary::Substate;
  using Mark = GeneratorSummaryStateObject;
  const auto bank = StateOf<Bank>();
  const auto frame = AddPanel<GeneratorSummary>(
      canvas,
      {CatchState::GenerationSummary, "settings", "Generator", {bank->softCurrency, bank->hardCurrency}});
  GeneratorSummary& panel = frame.component;
  const Ui content = frame.content.AddScrollColumn().Spacing(10).Padding({0, 0, 10, 0});

  const Ui store =
      content.AddRow().Padding(12).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  // The panel takes a list of icons; this screen gives it just one.
  panel.currencyIcons = {&CatchKit::AddPicture(store)};
  const Ui made = store.AddColumn().Spacing(6).Grow();
  panel.collectText = &made.AddText("");
  panel.collectText->SetBold(true);
  panel.collectFill = &CatchKit::AddBar(made);
  panel.collectButton =
      CatchKit::AddSmallClaim(store, "Collect", [&panel] { panel.Collect(); }).GetComponent<Engine::Button>();
  // The component sits on the panel and not on the row, so hiding the row leaves the object that
  // has to show it again alone.
  panel.Object().AddComponent<ShownOnceBuilt>().part = &store.Object();

  // During construction there is no level to show yet, so this part has only the two starting
  // values and no upgrade button.
  const Ui building = AddPart<Mark>(content, State::Constructing);
  panel.initialProduction = &AddValue(building, "bolt", "Made each minute", "{0}");
  panel.initialCapacity = &AddValue(building, "basket", "Holds at most", "{0}");

  const Ui working = AddPart<Mark>(content, State::Generating);
  CatchKit::AddLevelRow(working, "Tier", panel.tierIndicator, panel.levelBarFill, panel.progressText);
  panel.production = &AddValue(working, "bolt", "Made each minute", "{0}");
  panel.capacity = &AddValue(working, "basket", "Holds at most", "{0}");
  panel.upgradeButton = &AddPricedStep(working, "Upgrade");
  const Ui next = working.AddRow();
  // Covers the levels and the time, but not the button below, which the panel has to handle by
  // itself.
  panel.nextTierRow = &next.Object();
  panel.nextTierLevels = &next.AddSmallText("");
  Ui(*panel.nextTierLevels).Grow();
  next.AddIcon("clock").size = 16;
  panel.nextTierTime = &next.AddSmallText("");
  panel.nextTierButton = &AddPricedStep(working, "Next tier");

  const Ui upgrading = AddPart<Mark>(content, State::Upgrading);
  panel.levelToLevel = &CatchKit::AddLevelToLevel(upgrading);
  // Both waits share one place.
  const Ui wait = content.AddColumn();
  // A mark holds one state, and this column serves both construction and upgrading. The panel
  // therefore gets the object itself instead of a marked part.
  panel.wait = &wait.Object();
  AddWait(wait, "Ready in", panel.timeRemaining, panel.skipButton);
}

// ---- Converters

void AddAmount(const Ui& row, Engine::Ref<Engine::Image>& icon, Engine::Ref<Label>& text) {
  // Starts without a picture and with "0"; both references go to the panel, which knows the
  // currency.
  icon = &row.AddImage(nullptr, {28, 28});
  // Touches go past the picture to what lies behind it.
  icon->catchesPointers = false;
  text = &row.AddTitle("0");
}

void AddConverterPanel(const Ui& canvas) {
  const auto bank = StateOf<Bank>();
  const auto frame = AddPanel<ResourceConversionSummary>(
      canvas,
      {CatchState::ResourceConvert, "refresh", "Converter", {bank->softCurrency, bank->hardCurrency}});
  ResourceConversionSummary& panel = frame.component;
  const Ui content = frame.content.AddScrollColumn().Spacing(10).Padding({0, 0, 10, 0});
  const Ui trade = content.AddRow().Spacing(10).Aligned(Engine::Align::Center).Height(40);
  AddAmount(trade, panel.sourceIcon, panel.sourceQuantity);
  trade.AddIcon("forward").color = InterfaceTheme::Get().gold;
  AddAmount(trade, panel.producedIcon, panel.producedQuantity);
  panel.slider = &content.AddSlider(1, 2, 1);
  // In whole steps, a range from 1 to 2 has just two positions until the range is changed.
  panel.slider->wholeNumbers = true;
  Label& help = AddCentred(content);
  help.SetText("Drag to choose how many");
  // Its text is fixed here, so an object is enough. noResources is kept as a label because its
  // text is still empty.
  panel.sliderHelperText = &help.Object();
  panel.noResources = &AddCentred(content);
  panel.noResources->color = InterfaceTheme::Get().warning;
  panel.convertButton = &Kit::AddNextStep(content, "refresh", "Convert", [&panel] { panel.Convert(); });
  const Ui ready =
      content.AddRow().Padding(12).Background(InterfaceTheme::Get().surface, InterfaceTheme::Get().radius);
  // Despite its name this is the whole row with text, bar and button. The button that is pressed
  // is takeButton.
  panel.collectButton = &ready.Object();
  const Ui made = ready.AddColumn().Spacing(6).Grow();
  panel.collectText = &made.AddText("");
  panel.collectFill = &CatchKit::AddBar(made);
  panel.takeButton =
      CatchKit::AddSmallClaim(ready, "Collect", [&panel] { panel.Collect(); }).GetComponent<Engine::Button>();
}

// ---- Bridges and nodes

void AddSmallPanels(const Ui& canvas) {
  const auto bank = StateOf<Bank>();
  const auto bridge =
      AddPanel<BridgePanel>(canvas, {CatchState::Bridge, "flag", "Bridge", {bank->hardCurrency}});
  // The bridge's screen is nothing but this wait. BridgePanel writes the time and the price into
  // both references on each update, and leaves for the hub once no time remains.
  AddWait(bridge.content, "You can cross it in", bridge.component.timeRemaining, bridge.component.skipButton);

  const auto node =
      AddPanel<InWorldRewardedAdPanel>(canvas, {CatchState::InWorldRewardedAd, "play", "A present", {}});
  InWorldRewardedAdPanel& panel = node.component;
  // Empty until the panel is enabled, when OnEnabled fills in the node's reward.
  panel.rewardUI =
      &CatchKit::AddCost(CatchKit::AddItem(node.content, "gift", "This is inside", "It is yours for an ad."));
  // Claim checks for itself whether the node can show an ad, so the button needs no condition
  // here.
  CatchKit::AddClaimButton(node.content, "Watch and get it", [&panel] { panel.Claim(); });
}

}  // namespace

// Adds these panels to one canvas. The machine's panel is not among them and needs its own call to
// AddMachinePanel.
void AddBuildingPanels(const Ui& canvas) {
  AddGeneratorPanel(canvas);
  AddConverterPanel(canvas);
  AddSmallPanels(canvas);
}

// ---- Machines

static void AddLevelChoice(const Ui& part, GameSummary& panel) {
  const Ui row = part.AddRow().Spacing(16).Aligned(Engine::Align::Center);
  // Makes a named icon button and returns its address for the panel to keep. The action's type is
  // left open because the two arrows pass different lambdas.
  const auto arrow = [&](const char* icon, const char* name, auto action) {
    Engine::Button& button = row.AddIconButton(icon, action);
    Ui(button).Named(name);
    return &button;
  };
  panel.previousLevelButton = arrow("back", "Previous level", [&panel] { panel.DecrementLevel(); });
  const Ui level = row.AddColumn().Spacing(0).Aligned(Engine::Align::Center).Width(90);
  AddCentred(level).SetText("Level");
  panel.selectedLevelText = &level.AddHeading("1");
  panel.selectedLevelText->SetAlign(Engine::TextAlign::Center);
  panel.nextLevelButton = arrow("forward", "Next level", [&panel] { panel.IncrementLevel(); });
}

// Returns the row and not the cost widgets in it, so the panel has to reach those through the row.
static Engine::Ref<Engine::SceneObject> AddRewards(const Ui& part, const char* text) {
  const Ui row = part.AddRow().Spacing(12).Aligned(Engine::Align::Center).Height(30);
  row.AddText(text);
  CatchKit::AddCosts(row, 3);
  return &row.Object();
}

// Tells of the ad that comes first.
class AdSign final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> sign;

  void OnEnabled() override {
    const auto* features = FeatureController::Instance();
    // Checked each time the sign's owner is enabled, not on each update. Without a feature
    // controller the sign stays hidden.
    sign->SetActive(features && features->IsFeatureUnlocked(Feature::MinigameAds));
  }
};

void AddMachinePanel(const Ui& canvas) {
  using State = GameSummary::Substate;
  using Mark = GameSummaryStateObject;
  const auto bank = StateOf<Bank>();
  const auto frame = AddPanel<GameSummary>(
      canvas,
      {CatchState::GameSummary, "controller", "Machine", {bank->softCurrency, bank->hardCurrency}, true});
  GameSummary& panel = frame.component;
  const Ui content = frame.content.AddScrollColumn().Spacing(10).Padding({0, 0, 10, 0});
  const Ui head = content.AddRow();
  panel.art = &CatchKit::AddPicture(head, 52);
  const Ui bar = head.AddColumn().Grow();
  // Stands above the marked parts, so the tier and its progress belong to no single state.
  CatchKit::AddLevelRow(bar, "Tier", panel.tierIndicator, panel.levelBarFill, panel.progressText);

  const Ui play = AddPart<Mark>(content, State::Decoded);
  AddLevelChoice(play, panel);
  panel.levelRewardRoot = AddRewards(play, "You win");
  Engine::Button& skip = play.AddButton("Count as won", [&panel] { panel.OnLevelSkip(); });
  Ui(skip).Named("Skip level").Get<CheatButton>();
  const Ui start(Kit::AddNextStep(
      play, "play", "Play", [&panel] { panel.Play(); }, Engine::ButtonLook::Play));
  // The sign is an icon inside the play button. AdSign switches only that icon, so the button
  // stays whether or not an ad comes first.
  start.Get<AdSign>().sign = &start.AddIcon("video").Object();

  const Ui locked = AddPart<Mark>(content, State::NeedsDecode);
  panel.unlockLevelsText = &AddCentred(locked, true);
  panel.levelToLevels = {&CatchKit::AddLevelToLevel(locked)};
  // A second reward row, kept apart from levelRewardRoot because each lies in the part of a
  // different state.
  panel.tierRewardRoot = AddRewards(locked, "To be won");
  panel.decodeButton = &AddPricedStep(locked, "Unlock");
  panel.totalDecodeTime = &AddCentred(locked);

  const Ui decoding = AddPart<Mark>(content, State::Decoding);
  panel.decodingLevelsText = &AddCentred(decoding, true);
  // This wait belongs to one state only, so it can stand inside the marked part, unlike the one
  // that the generator's two states share.
  AddWait(decoding, "Ready in", panel.remainingDecodeTime, panel.decodeSkipButton);

  const Ui end = AddPart<Mark>(content, State::Max);
  // The way out of this state is the same DecrementLevel that the back arrow calls.
  Kit::AddEmpty(end, "trophy", "You have won all its levels!", "Play them again",
                [&panel] { panel.DecrementLevel(); });
}

}  // namespace Kelbo::Scenes
