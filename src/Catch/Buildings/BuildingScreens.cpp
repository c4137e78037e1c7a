#include "Catch/Buffs/BoostPanels.h"
#include "Catch/Buildings/GameSummary.h"
#include "Catch/Buildings/GeneratorSummary.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Buildings/ResourceConversionSummary.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Interface/SmallPieces.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Ship/ShipPanels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/Template.h"
#include "Scenes/Catch/Buildings.h"
#include "Widgets/Kit.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Label;
using Engine::Theme;
using Engine::Ui;

template <class Panel>
CatchKit::Panel<Panel> AddPanel(const Ui& canvas, const CatchKit::PanelLook& look) {
  auto panel = CatchKit::AddStatePanel<Panel>(canvas, look);
  panel.component.title = panel.content.Object().FindChild("Head")->template GetInChildren<Label>(true);
  return panel;
}

// Shown in one of the panel's own states.
template <class Mark, class State>
Ui AddPart(const Ui& content, State state) {
  const Ui part = content.AddColumn().Spacing(10);
  part.Object().template AddComponent<Mark>().state = state;
  return part;
}

Label& AddCentred(const Ui& parent, bool isLarge = false) {
  Label& text = isLarge ? parent.AddTitle("") : parent.AddText("");
  text.SetAlign(Engine::TextAlign::Center);
  return text;
}

LevelToLevel& AddLevelToLevel(const Ui& parent) {
  const Ui row = parent.AddRow().Spacing(6).Aligned(Engine::Align::Center).Height(26);
  auto& levels = row.Get<LevelToLevel>();
  Engine::Icon& lock = row.AddIcon("lock");
  lock.size = 18;
  levels.locked = &lock.Object();
  const Ui first = row.AddRow().FitContents(true, true);
  levels.levelOne = &first.Object();
  levels.levelOneText = &first.AddText("0");
  Engine::Icon& arrow = row.AddIcon("forward");
  arrow.size = 16;
  levels.levelTwoText = &row.AddText("1");
  levels.levelTwoText->SetBold(true);
  levels.levelTwoText->color = Theme::Get().gold;
  return levels;
}

// "Until it is done: 1m 5s" and what ends that.
void AddWait(const Ui& part, const char* text, Engine::Ref<Label>& time, Engine::Ref<CurrencyButton>& skip) {
  const Ui row = part.AddRow().Padding(12).Background(Theme::Get().surface, Theme::Get().radius);
  row.AddIcon("clock").color = Theme::Get().gold;
  const Ui words = row.AddColumn().Spacing(0).Grow();
  words.AddSmallText(text);
  time = &words.AddText("");
  time->SetBold(true);
  // Waiting costs nothing, so this is not the next step.
  row.AddSmallText("Skip it:");
  skip = &CatchKit::AddPriceButton(row);
  skip->availableColor = skip->unavailableColor;
  Ui(*skip).Named("Skip").Width(84);
}

// A price with what it is for.
CurrencyButton& AddPricedStep(const Ui& parent, const char* word) {
  CurrencyButton& price = CatchKit::AddPriceButton(parent);
  Label& text = Ui(price).Named(word).Height(Theme::Get().largeControlHeight).AddText(word);
  text.SetBold(true);
  text.Object().SetSiblingIndex(0);
  return price;
}

// At the end of a row.
Engine::SceneObject& AddSmallClaim(const Ui& row, const char* text, Ui::Action onClick,
                                   const char* icon = "gift") {
  const Ui button(CatchKit::AddClaimButton(row, text, std::move(onClick)));
  button.Object().GetInChildren<Engine::Icon>(true)->Show(icon);
  return button.Padding({10, 0}).Width(126).Named(text);
}

// ---- Generators

GenerationComponent& AddValue(const Ui& part, const char* icon, const char* word, const char* format) {
  const Ui row = part.AddRow().Padding({12, 8}).Background(Theme::Get().surface, Theme::Get().radius);
  auto& value = row.Get<GenerationComponent>();
  value.format = format;
  row.AddIcon(icon).color = Theme::Get().gold;
  value.title = &row.AddText(word);
  Ui(*value.title).Grow();
  value.current = &row.AddText("");
  value.current->SetBold(true);
  const Ui next = row.AddRow().Spacing(4).FitContents(true, true);
  value.inProgress = &next.Object();
  next.AddIcon("forward").size = 14;
  value.next = &next.AddText("");
  value.next->color = Theme::Get().success;
  Label& max = row.AddSmallText("max");
  max.color = Theme::Get().gold;
  value.max = &max.Object();
  return value;
}

// Before it stands there is nothing to take.
class ShownOnceBuilt final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> part;

  void OnEnabled() override { OnUpdate(); }
  void OnUpdate() override {
    const auto& slot = StateOf<CurrentBuilding>()->slot;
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

  const Ui store = content.AddRow().Padding(12).Background(Theme::Get().surface, Theme::Get().radius);
  panel.currencyIcons = {&CatchKit::AddPicture(store)};
  const Ui made = store.AddColumn().Spacing(6).Grow();
  panel.collectText = &made.AddText("");
  panel.collectText->SetBold(true);
  panel.collectFill = &CatchKit::AddBar(made);
  AddSmallClaim(store, "Collect", [&panel] { panel.Collect(); });
  panel.Object().AddComponent<ShownOnceBuilt>().part = &store.Object();

  const Ui building = AddPart<Mark>(content, State::Constructing);
  panel.initialProduction = &AddValue(building, "bolt", "Made each minute", "{0}");
  panel.initialCapacity = &AddValue(building, "basket", "Holds at most", "{0}");

  const Ui working = AddPart<Mark>(content, State::Generating);
  CatchKit::AddLevelRow(working, "Tier", panel.tierIndicator, panel.levelBarFill, panel.progressText);
  panel.production = &AddValue(working, "bolt", "Made each minute", "{0}");
  panel.capacity = &AddValue(working, "basket", "Holds at most", "{0}");
  panel.upgradeButton = &AddPricedStep(working, "Upgrade");
  const Ui next = working.AddRow();
  panel.nextTierRow = &next.Object();
  panel.nextTierLevels = &next.AddSmallText("");
  Ui(*panel.nextTierLevels).Grow();
  next.AddIcon("clock").size = 16;
  panel.nextTierTime = &next.AddSmallText("");
  panel.nextTierButton = &AddPricedStep(working, "Next tier");

  const Ui upgrading = AddPart<Mark>(content, State::Upgrading);
  panel.levelToLevel = &AddLevelToLevel(upgrading);
  // Both waits share one place.
  const Ui wait = content.AddColumn();
  panel.wait = &wait.Object();
  AddWait(wait, "Ready in", panel.timeRemaining, panel.skipButton);
}

// ---- Converters

void AddAmount(const Ui& row, Engine::Ref<Engine::Image>& icon, Engine::Ref<Label>& text) {
  icon = &row.AddImage(nullptr, {28, 28});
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
  trade.AddIcon("forward").color = Theme::Get().gold;
  AddAmount(trade, panel.producedIcon, panel.producedQuantity);
  panel.slider = &content.AddSlider(1, 2, 1);
  panel.slider->wholeNumbers = true;
  Label& help = AddCentred(content);
  help.SetText("Drag to choose how many");
  panel.sliderHelperText = &help.Object();
  panel.noResources = &AddCentred(content);
  panel.noResources->color = Theme::Get().warning;
  panel.convertButton = &Kit::AddNextStep(content, "refresh", "Convert", [&panel] { panel.Convert(); });
  const Ui ready = content.AddRow().Padding(12).Background(Theme::Get().surface, Theme::Get().radius);
  panel.collectButton = &ready.Object();
  const Ui made = ready.AddColumn().Spacing(6).Grow();
  panel.collectText = &made.AddText("");
  panel.collectFill = &CatchKit::AddBar(made);
  AddSmallClaim(ready, "Collect", [&panel] { panel.Collect(); });
}

// ---- Bridges and nodes

void AddSmallPanels(const Ui& canvas) {
  const auto bank = StateOf<Bank>();
  const auto bridge =
      AddPanel<BridgePanel>(canvas, {CatchState::Bridge, "flag", "Bridge", {bank->hardCurrency}});
  AddWait(bridge.content, "You can cross it in", bridge.component.timeRemaining, bridge.component.skipButton);

  const auto node =
      AddPanel<InWorldRewardedAdPanel>(canvas, {CatchState::InWorldRewardedAd, "play", "A present", {}});
  InWorldRewardedAdPanel& panel = node.component;
  panel.rewardUI =
      &CatchKit::AddCost(CatchKit::AddItem(node.content, "gift", "This is inside", "It is yours for an ad."));
  CatchKit::AddClaimButton(node.content, "Watch and get it", [&panel] { panel.Claim(); });
}

}  // namespace

void AddBuildingPanels(const Ui& canvas) {
  AddGeneratorPanel(canvas);
  AddConverterPanel(canvas);
  AddSmallPanels(canvas);
}

// ---- Machines

static void AddLevelChoice(const Ui& part, GameSummary& panel) {
  const Ui row = part.AddRow().Spacing(16).Aligned(Engine::Align::Center);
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
    sign->SetActive(features && features->IsFeatureUnlocked(Feature::MinigameAds));
  }
};

void AddMachinePanel(const Ui& canvas) {
  using State = GameSummary::Substate;
  using Mark = GameSummaryStateObject;
  const auto bank = StateOf<Bank>();
  const auto frame = AddPanel<GameSummary>(canvas, {CatchState::GameSummary,
                                                    "controller",
                                                    "Machine",
                                                    {bank->softCurrency, bank->hardCurrency},
                                                    true,
                                                    true});
  GameSummary& panel = frame.component;
  const Ui content = frame.content.AddScrollColumn().Spacing(10).Padding({0, 0, 10, 0});
  const Ui head = content.AddRow();
  panel.art = &CatchKit::AddPicture(head, 52);
  const Ui bar = head.AddColumn().Grow();
  CatchKit::AddLevelRow(bar, "Tier", panel.tierIndicator, panel.levelBarFill, panel.progressText);

  const Ui play = AddPart<Mark>(content, State::Decoded);
  AddLevelChoice(play, panel);
  panel.levelRewardRoot = AddRewards(play, "You win");
  const Ui start(Kit::AddNextStep(
      play, "play", "Play", [&panel] { panel.Play(); }, Engine::ButtonLook::Play));
  start.Get<AdSign>().sign = &start.AddIcon("video").Object();

  const Ui locked = AddPart<Mark>(content, State::NeedsDecode);
  panel.unlockLevelsText = &AddCentred(locked, true);
  panel.levelToLevels = {&AddLevelToLevel(locked)};
  panel.tierRewardRoot = AddRewards(locked, "To be won");
  panel.decodeButton = &AddPricedStep(locked, "Unlock");
  panel.totalDecodeTime = &AddCentred(locked);

  const Ui decoding = AddPart<Mark>(content, State::Decoding);
  panel.decodingLevelsText = &AddCentred(decoding, true);
  AddWait(decoding, "Ready in", panel.remainingDecodeTime, panel.decodeSkipButton);

  const Ui end = AddPart<Mark>(content, State::Max);
  Kit::AddEmpty(end, "trophy", "You have won all its levels!", "Play them again",
                [&panel] { panel.DecrementLevel(); });
}

// ---- The ship

static void BuildShipCost(Engine::SceneObject& object) {
  const Ui row = Ui(object).Height(44);
  row.Get<Engine::RowLayout>();
  row.Spacing(8).Background(Engine::Color::Clear);
  auto& cost = object.AddComponent<ShipComponentCostPanel>();
  row.Get<ClickableElement>().onClick.Add([&cost] { cost.Explain(); });
  cost.icon = &row.AddImage(nullptr, {24, 24});
  cost.icon->catchesPointers = false;
  cost.quantity = &row.AddText("");
  cost.quantity->SetBold(true);
  Ui(*cost.quantity).Grow();
  Engine::Icon& done = row.AddIcon("check");
  done.color = Theme::Get().success;
  cost.complete = &done.Object();
  cost.fixButton = &AddSmallClaim(
      row, "Repair", [&cost] { cost.Buy(); }, "settings");
  Engine::Button& missing = row.AddButton("Not enough", [&cost] { cost.Explain(); });
  missing.Object().GetInChildren<Label>(true)->color = Theme::Get().mutedText;
  cost.fixLockedButton = &Ui(missing).Padding({6, 0}).Width(126).Object();
}

static void BuildShipPart(Engine::SceneObject& object) {
  const Ui card = Ui(object).Background(Theme::Get().surface, Theme::Get().radius);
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
  star.color = Theme::Get().gold;
  part.upgradedObject = &star.Object();

  const Ui known = card.AddColumn().Spacing(2);
  part.unlocked = &known.Object();
  part.level = &AddLevelToLevel(head);
  Label& max = known.AddSmallText("As good as it gets");
  part.max = &max.Object();
  part.unlocksText = &known.AddRichText("");

  const Ui wanted = card.AddRow();
  part.locked = &wanted.Object();
  part.lockedIcon = &wanted.AddImage(nullptr, {24, 24});
  part.lockedIcon->catchesPointers = false;
  part.lockedText = &wanted.AddText("");
  Ui(*part.lockedText).Grow();
  part.lockedQuantity = &wanted.AddText("");
  part.installButton = &AddSmallClaim(
      wanted, "Install", [&part] { part.Install(); }, "settings");

  part.costs = &card.AddColumn().Spacing(8).Named("Costs").Object();
  const Ui ahead = card.AddRow();
  part.upgradeShip = &ahead.Object();
  part.upgradeToLevel = &ahead.AddSmallText("");
}

void DeclareShipPanel(Engine::AssetStore& assets) {
  assets.Declare<Engine::Template>("Catch ship cost",
                                   [](Engine::Template& made) { made.builder = BuildShipCost; });
  assets.Declare<Engine::Template>("Catch ship part",
                                   [](Engine::Template& made) { made.builder = BuildShipPart; });
}

static Engine::Image* AddShipPicture(const Ui& row, float size) {
  Engine::Image& picture = row.AddImage(nullptr, {size, size});
  picture.keepsAspect = true;
  picture.catchesPointers = false;
  return &picture;
}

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
  const Ui row =
      content.AddRow().Padding({12, 4}).Spacing(8).Background(Theme::Get().surface, Theme::Get().radius);
  row.Aligned(Engine::Align::Center);
  panel.currentShip = AddShipPicture(row, 56);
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
  for (const auto& ship : Assets().All<ShipConfig>()) levels = std::max(levels, ship->buffs.size());
  for (int i = 1; i <= int(levels); ++i) {
    const Ui row = content.AddRow().Padding({12, 4}).Spacing(8).Background(Theme::Get().surface, 12);
    auto& preview = row.Get<ShipBuffPreview>();
    preview.index = i;
    preview.shipIcon = AddShipPicture(row, 36);
    row.AddSmallText("Level");
    preview.levelText = &row.AddText("");
    preview.buff = &AddShipBuff(row);
    Ui(*preview.buff).Grow();
    preview.buff->bg = &row.Get<Engine::Image>();
    preview.buff->unselectedColor = Theme::Get().surface;
    preview.buff->selectedColor = Theme::Get().paleAccent;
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
  panel.trophy = crown;
  CatchKit::AddLevelRow(content, "Level", panel.currentShipLevel, panel.levelBarFill,
                        panel.levelProgressText);
  AddNextShip(content, panel);
  Engine::Button& worlds =
      content.AddButton("world", "Other worlds", [] { CatchFSM::ChangeState(CatchState::WorldSelect); });
  panel.worldsButton = &Ui(worlds).Named("Other worlds").Object();
  panel.componentPanelPrefab = Assets().Get<Engine::Template>("Catch ship part");
  const Ui list = content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  const Ui parts = list.AddColumn().Spacing(8);
  panel.componentList = panel.componentRoot = &parts.Object();

  const Ui end = list.AddColumn().Spacing(12);
  panel.complete = &end.Object();
  AddCentred(end).SetText("She is as good as new! With a star key she finds other worlds.");
  panel.completeCurrency = Assets().Get<Currency>("starKey");
  const Ui key = end.AddRow().Spacing(6).Aligned(Engine::Align::Center);
  key.AddImage(panel.completeCurrency->icon, {24, 24}).color = panel.completeCurrency->color;
  panel.keyText = &key.AddText("0/1");
  Engine::Button& go = Kit::AddNextStep(end, "world", "Set sail", [&panel] { panel.DoComplete(); });
  panel.completeButton = &Ui(go).Named("Set sail").Object();
  AddShipBuffs(list);
}

void AddWorldPanel(const Ui& canvas) {
  const auto panel = CatchKit::AddStatePanel(canvas, {CatchState::WorldSelect, "world", "Worlds", {}});
  const Ui list = panel.content.AddScrollColumn().Spacing(8).Padding({0, 0, 10, 0});
  for (const auto& data : Assets().All<CatchWorldData>()) {
    const int index = int(data->index);
    const Ui row = list.AddRowButton([index] { WorldItem::ChangeWorld(index); });
    row.Padding({12, 8}).Height(60).Background(Theme::Get().surface, Theme::Get().radius).Named(data->title);
    row.Object().AddComponentWith<WorldItem>([&](WorldItem& world) {
      world.data = data;
      world.icon = &CatchKit::AddPicture(row);
      world.title = &row.AddText("");
      Ui(*world.title).Grow();
      world.here = &row.AddSmallText("You are here").Object();
      world.locked = &row.AddIcon("lock").Object();
    });
  }
  Label& more = list.AddSmallText("Further worlds are still being explored.");
  more.SetAlign(Engine::TextAlign::Center);
}

}  // namespace Kelbo::Scenes
