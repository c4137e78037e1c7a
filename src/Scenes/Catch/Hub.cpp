/*
 * Builds the interface that lies over the catching game's world. The steps have an order: names of
 * templates and ids are declared first, then the look and the cloud save are set up, and last the
 * canvas is built, which looks those names up. The buttons of the hub come from one table, and
 * each leads to a CatchState instead of opening a panel itself. Until the first tutorial stands in
 * the player's metadata, two small components hold back most of the buttons and the building pads.
 * Both ask again on each update and switch themselves off once it is done.
 */
#include "Scenes/Catch/Hub.h"

#include "Catch/Ads/AdScreens.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/CatchScreens.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Interface/CatchKit.h"
#include "Catch/Interface/HubButtons.h"
#include "Catch/Player/SkillPanels.h"
#include "Catch/Quests/CatchQuestUI.h"
#include "Catch/Quests/CountingConditions.h"
#include "Catch/Quests/MeasuringConditions.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/HostedPlayerSave.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/ShipConfig.h"
#include "Catch/Start/InitialSave.h"
#include "Catch/Tutorial/Tutorial.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"
#include "Foundation/ObjectID.h"
#include "Scenes/Catch/Arenas.h"
#include "Scenes/Catch/Buildings.h"
#include "Scenes/Catch/Hud.h"
#include "Scenes/Catch/Onboarding.h"
#include "Scenes/Catch/Weather.h"
#include "Services/DocumentStore.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/ParticleAttractor.h"

namespace Kelbo::Scenes {
namespace {

using Engine::InterfaceTheme;
using Engine::Ui;

// Two things are news: the bank can pay for mending the ship, or the world can be left by sailing
// on. Needs a current world.
bool HasShipNews() {
  const CatchWorldData& world = *StateOf<CurrentCatchWorld>()->current();
  return world.ship->CanBeMended(*StateOf<Bank>()) || world.CanSailOn();
}

// A way out of the hub.
struct Way {
  CatchState state;
  // None has a second meaning here: AddHud leaves such a button visible to a beginner.
  Feature feature;
  const char* icon;
  const char* title;
  const char* word;  // below its picture
  // Null where the table names no check; AddWay hands it on as it is.
  bool (*hasNews)() = nullptr;
};
// The order of the rows is the order of the buttons in the column. Skills and settings have
// Feature::None, so they are the two a beginner sees; a new row with None would join them.
constexpr Way ways[] = {
    {CatchState::PlayerSkills, Feature::None, "up", "Get stronger", "Stronger"},
    {CatchState::ShipUpgrade, Feature::ShipUpgrade, "flag", "Your ship", "Ship", HasShipNews},
    {CatchState::Heroes, Feature::Heroes, "user", "Heroes", "Heroes"},
    {CatchState::DailyQuests, Feature::DailyQuests, "star", "Today", "Today", HasTaskNews},
    {CatchState::Shop, Feature::Shop, "gift", "Shop", "Shop"},
    {CatchState::Settings, Feature::None, "settings", "Settings", "Settings"}};

template <class... Conditions>
std::vector<std::shared_ptr<CatchQuestConditionBase>> AllOf() {
  // Filled type by type, in the order of the template arguments. It is a snapshot: a condition
  // that enters the asset store later is not in it.
  std::vector<std::shared_ptr<CatchQuestConditionBase>> all;
  const auto add = [&all](const auto& conditions) {
    all.insert(all.end(), conditions.begin(), conditions.end());
  };
  (add(Engine::App::Current().assets.All<Conditions>()), ...);
  return all;
}

// What quests point at when they are about that screen.
std::vector<std::shared_ptr<CatchQuestConditionBase>> QuestsOf(CatchState screen) {
  if (screen == CatchState::PlayerSkills) return AllOf<DoUpgradeQuestCondition, HaveUpgradesQuestCondition>();
  if (screen == CatchState::ShipUpgrade)
    return AllOf<UpgradeShipQuestCondition, HaveShipLevelQuestCondition>();
  if (screen == CatchState::Heroes)
    return AllOf<EquipHeroQuestCondition, LevelUpHeroQuestCondition, SummonHeroQuestCondition>();
  // An empty list for the other screens lets AddWay treat all ways alike.
  return {};
}

void AddQuestTarget(const Ui& holder, CatchState screen) {
  auto& target = holder.Get<CatchQuestUITarget>();
  target.conditions = QuestsOf(screen);
  // DeclareCatchScreens must have declared this name before a hub is built.
  target.pointerPrefab = Engine::App::Current().assets.Get<Engine::Template>("Catch pointer");
}

void BuildPointer(Engine::SceneObject& object) {
  // Hangs to the left of its target's left edge, halfway up, because the buttons stand at the
  // right edge of the screen.
  const Ui pointer = Ui(object).Size(44, 44).At({0, 0.5f}, {-50, 0});
  Engine::Icon& arrow = pointer.AddIcon("arrow");
  arrow.size = 40;
  arrow.color = InterfaceTheme::Get().gold;
}

bool AreFirstStepsDone() {
  // Just the tutorial that InitialSave names counts; having completed another opens nothing.
  const auto first = Engine::App::Current().assets.Get<InitialSave>()->initialTutorialGuid;
  return Contains(SaveLoadController::Get<PlayerMetaData>()->completedTutorials, first);
}

// Where a beginner finds but two buttons, without words, until the first steps are done.
class LaterWays final : public Engine::Component {
 public:
  std::vector<Engine::Ref<Engine::SceneObject>> ways;

  // Checks at once, so that ways already listed need not wait for the first update.
  void OnEnabled() override { OnUpdate(); }
  void OnUpdate() override {
    const bool isOpen = AreFirstStepsDone();
    for (const auto& way : ways) way->SetActive(isOpen);
    if (isOpen) SetEnabled(false);
  }
};

// Nor should a beginner pay on a pad without knowing it, or end up on that of the ship.
class LaterPads final : public Engine::Component {
 public:
  void OnUpdate() override {
    const bool isOpen = AreFirstStepsDone();
    // While closed, the slots are searched on each update, so one that appears later is hidden
    // too. The update that finds the steps done makes one last pass to show them again. For a
    // player who had finished before, _wasClosed is still false and the search is skipped
    // altogether.
    if (!isOpen || _wasClosed)
      for (auto* slot : Engine::App::Current().scenes.FindAll<CatchBuildingSlot>()) slot->hideEntry = !isOpen;
    _wasClosed = !isOpen;
    if (isOpen) SetEnabled(false);
  }

 private:
  bool _wasClosed = false;
};

// A part of the button.
Engine::SceneObject& AddWordBelow(const Ui& holder, const Ui& button, const char* word) {
  const Ui area = button.AddPanel("Word").Fill();
  CatchKit::AddWord(area, word);
  // Sideways the holder is as tall as the picture, 46. In the other shapes it is 64, which leaves
  // 18 for the word.
  Kit::OnShape(holder,
               [holder](ScreenShape shape) { holder.Size(46, shape == ScreenShape::Sideways ? 46 : 64); });
  return area;
}

Engine::SceneObject& AddWay(const Ui& rail, const Way& way, LaterWays& later) {
  const Ui holder = rail.AddPanel("Way").Size(46, 46);
  Engine::Button& button = Kit::AddGlassButton(holder, way.icon, {});
  CatchKit::LeadTo(button, way.state);
  // A radius of 23, half of 46, makes the face round. It is held at the top, so that the extra
  // height of the holder opens below it.
  const Ui face =
      Ui(button).Size(46, 46).Background(InterfaceTheme::Get().glass, 23).At({0.5f, 1}).Named(way.title);
  // The word is listed for every way, even for the two buttons that stay.
  later.ways.push_back(&AddWordBelow(holder, face, way.word));
  button.Object().GetInChildren<Engine::Icon>(true)->color = InterfaceTheme::Get().gold;

  // The skills get a container of their own type and a tutorial tag. What follows is set through
  // the base type, the same for all.
  const bool isOfSkills = way.state == CatchState::PlayerSkills;
  HubButtonContainer& container = isOfSkills ? holder.Object().AddComponent<UpgradesButtonContainer>()
                                             : holder.Object().AddComponent<HubButtonContainer>();
  if (isOfSkills) holder.Object().AddComponent<TutorialTag>().tag = "upgrades";
  AddQuestTarget(holder, way.state);
  container.requiredFeature = way.feature;
  container.hasNews = way.hasNews;
  container.button = &button.Object();
  container.notification = &CatchKit::AddDot(face).Object();
  return holder;
}

void AddHud(const Ui& canvas) {
  const Ui hud = canvas.AddPanel("Hub");
  CatchKit::ShowIn(hud, CatchState::Hub);
  const auto bank = StateOf<Bank>();
  const Ui balances =
      hud.AddRow().Spacing(4).FitContents(true, true).At({1, 1}, {-12, -10}).Named("Balances");
  CatchKit::AddCurrencyBar(balances, bank->softCurrency);
  CatchKit::AddCurrencyBar(balances, bank->hardCurrency);
  AddPlayerBar(hud);
  AddQuestCard(hud);
  // Hangs on the canvas and not on the hub's panel, so it is not part of what ShowIn ties to the
  // hub's state.
  AddAdsBanner(canvas);
  const Ui lower = AddAboveBanner(hud);
  AddAdOffers(lower);
  AddBuffButton(lower);
  AddWeatherHud(lower);
  const Ui rail = hud.AddColumn().Spacing(8).FitContents(true, true).At({1, 0}, {-12, 16}).Named("Screens");
  // Sits on the rail, which is not in its own list: on a way it would be switched off along with
  // it and could not open it again.
  auto& later = rail.Get<LaterWays>();
  for (const Way& way : ways) {
    Engine::SceneObject& button = AddWay(rail, way, later);
    // AddWay has listed the word; here the whole button is added, for four of the six ways.
    if (way.feature != Feature::None) later.ways.push_back(&button);
  }
}

}  // namespace

// What flies between places and balances, each with the sign of its bar.
static void DeclareFlyingCurrencies(Engine::AssetStore& assets) {
  // The lambdas run long after this loop, so they copy the name. The pointer stays valid because
  // it leads to a literal. "coin" gives "Flying coin".
  for (const char* name :
       {"coin", "gem", "xp", "wood", "shipPart", "stone", "crystal", "rainDrop", "snowflake"})
    assets.Declare<Engine::Template>(std::string("Flying ") + name, [name](Engine::Template& made) {
      made.builder = [name](Engine::SceneObject& object) {
        // Looked up when an instance is built, as the declaration runs before the data is loaded.
        const auto currency = Assets().Get<Currency>(name);
        auto& particles = ParticleAttractor::AddTo(object, currency->icon, currency->color);
        particles.sortingOrder = 110;  // above the hub
        auto& flight = object.Require<ParticleAttractor>();
        CatchFSM::onChangeState().Add(flight, [&flight](CatchState) { flight.OnChangeState(); });
      };
    });
}

void DeclareCatchScreens(Engine::App& app) {
  DeclareCatchPopups(app.assets);
  DeclareShopPopups(app.assets);
  DeclareSaveChoice(app.assets);
  DeclareCatchChest(app.assets);
  DeclareShipPanel(app.assets);
  DeclareSpeakers(app.assets);
  DeclareFlyingCurrencies(app.assets);
  DeclareAdCard(app.assets);
  app.assets.Declare<ObjectID>("Quest card");  // which the first steps hide
  app.assets.Declare<Engine::Template>("Catch pointer",
                                       [](Engine::Template& made) { made.builder = BuildPointer; });
  DeclareSkillLooks(app.assets);
  DeclareTaskLooks(app.assets);
  DeclareHeroLooks(app.assets);
  DeclareWeatherLooks(app.assets);
}

void PrepareCatchScreens(Engine::App& app) {
  CatchKit::UseLook(app);
  PrepareCatchServices();
  // Without a document store no cloud save is added. The cast hands it over as a PlayerCloudSave,
  // not as the hosted kind.
  if (auto* documents = app.FindSystem<Services::DocumentStore>())
    app.AddSystem(std::shared_ptr<PlayerCloudSave>(std::make_shared<HostedPlayerSave>(*documents)));
}

void AddCatchLayers(Engine::Scene& scene) {
  AddCatchPopupLayer(scene);
  AddDialogueBox(scene);
}

// The canvas has order 100, which is below the 110 of the flying currencies.
LoadingUI& AddCatchHub(Engine::Scene& scene) {
  // Above all that stands in the world, and on its plane: currency flies between them.
  const Ui canvas = Ui::Screen(scene, "Catch screens", 100);
  canvas.Get<Engine::Canvas>().mode = Engine::CanvasMode::Camera;
  AddHud(canvas);
  scene.Create("Pads").AddComponent<LaterPads>();
  const Ui panels = AddBesideBanner(canvas);
  AddSkillsPanel(panels);
  AddTaskPanels(panels);
  AddBoostPanels(panels);
  AddHeroPanels(panels);
  AddShipPanel(panels);
  AddWorldPanel(panels);
  AddBuildingPanels(panels);
  AddMachinePanel(panels);
  AddCatchShop(panels);
  AddCatchSettings(panels);
  AddEmailForm(panels);
  AddCatchChest(panels);
  AddSideQuestPanels(AddAboveBanner(canvas));
  AddWeatherPanels(panels);
  AddFirstSteps(canvas);
  // Made before the arena panels, which need it, and given back to the caller as well.
  LoadingUI& loadingUI = LoadingUI::AddTo(canvas);
  AddArenaPanels(AddBesideBanner(canvas), loadingUI);
  // Comes when the panels are on the canvas; add new ones before it.
  CatchKit::AddClickSounds(canvas);
  return loadingUI;
}

}  // namespace Kelbo::Scenes
