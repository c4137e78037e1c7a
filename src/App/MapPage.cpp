#include "App/Cards/Plome.h"
#include "App/Home/Home.h"
#include "App/Home/HomeWidgets.h"
#include "App/HomePages.h"
#include "App/Map/LockedMapUI.h"
#include "App/Map/MapRoad.h"
#include "App/MapParts.h"
#include "App/MapScenes.h"
#include "App/QuestGoalPanel.h"
#include "Database/PlayedGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Paths.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Events/Events.h"
#include "Foundation/OpenPanels.h"
#include "Widgets/FallingPieces.h"
#include "Widgets/FitText.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/SmallWidgets.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Align;
using Engine::ButtonLook;
using Engine::Color;
using Engine::InterfaceTheme;
using Engine::Ui;

constexpr float cardWidth = 100, captionHeight = 22;
// How much larger the one to play now is. All of it shows on a phone that is held sideways.
float ScaleOfNext(ScreenShape shape) { return shape == ScreenShape::Sideways ? 1.3f : 1.6f; }
constexpr int mostNodes = 8;  // of a group

Ui AddBadge(const Ui& parent, const Color& color, const Engine::Vector2& corner) {
  const Ui badge = parent.AddPanel("Badge").Background(color, 14).Size(28, 28).At(corner);
  badge.Get<Engine::Image>().catchesPointers = false;
  return badge;
}

// ---- A group

// What stands between a player and the next group.
void AddGate(const Ui& card, LockedGroupUI& group) {
  const Ui gate = card.AddColumn().Spacing(8);
  group.buttons = {&gate.Object()};
  const auto price = [&](Engine::Button& button) {
    Engine::Label& number = Ui(button).AddText("");
    number.SetBold(true);
    number.color = button.Object().GetInChildren<Engine::Label>(true)->color;
    group.costTexts.push_back(&number);
    return &button.Object();
  };
  group.linkMissingCurrency =
      price(gate.AddButton("coin", "Open for", [&group] { group.OnLinkMissingCurrencyTapped(); }));
  group.linkLocked =
      price(Kit::AddNextStep(gate, "coin", "Open for", [&group] { group.OnLinkLockedTapped(); }));
  const Ui waiting = gate.AddRow().Spacing(8).Aligned(Align::Center).Height(44);
  waiting.AddIcon("clock").color = InterfaceTheme::Get().waiting;
  waiting.AddText("Opens in");
  group.remainingTimeText = &waiting.AddTitle("");
  group.linkUnlocking = &waiting.Object();
  group.linkUnlocked =
      &Kit::AddNextStep(
           gate, "unlock", "Open it", [&group] { group.OnLinkUnlockedTapped(); }, ButtonLook::Play)
           .Object();
  const Ui missing = gate.AddRow().Aligned(Align::Center).Hidden();
  group.missingCurrencyText = &missing.AddText("");
  group.missingCurrencyPanel = &missing.Object();
  missing.Get<ScrollsIntoView>();
}

// The next one stands out, with the sign that starts it.
NodeUI& AddStop(const Ui& road) {
  constexpr float height = cardWidth * 1.5f + captionHeight;
  const Ui stop = road.AddPanel("Stop");
  auto& node = stop.Get<NodeUI>();
  const Ui place = stop.AddPanel("Place").Size(cardWidth, height).At({0.5f, 0.5f});
  AddNodeCard(place, node, cardWidth, captionHeight);
  const Ui sign =
      place.AddPanel("Next").Background(InterfaceTheme::Get().play, 20).Size(40, 40).At({0.5f, 0.5f});
  sign.Floating(6).Hidden().Get<Engine::Image>().catchesPointers = false;
  Engine::Icon& play = sign.AddIcon("play");
  play.color = InterfaceTheme::Get().onAccent;
  Ui(play).At({0.5f, 0.5f}, {1, 0});
  const auto resize = [road, stop, place, sign](ScreenShape shape) {
    const float scale = sign.Object().IsActive() ? ScaleOfNext(shape) : 1;
    place.Object().transform.SetLocalScale(Engine::Vector3::One * scale);
    stop.Size(cardWidth * scale, height * scale);
    road.Get<MapRoad>().MarkChanged();
  };
  resize(ScreenShape::Upright);
  Kit::OnShape(stop, resize);
  node.onNext.Add([stop, sign, resize](bool isNext) {
    sign.Hidden(!isNext);
    const Engine::Canvas& screen = stop.Element().GetCanvas()->Root();
    resize(Kit::ShapeOf(Engine::RectTransform::Of(screen.Object())->Size()));
  });
  return node;
}

void BuildGroup(Engine::SceneObject& object, const char* title, const Color& ground, bool hasGate) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui card(object);
  card.Get<Engine::ColumnLayout>();
  card.Padding(14).Spacing(12).Background(ground, look.surfaceRadius);
  card.Get<Engine::Image>().catchesPointers = false;
  auto& group = card.Get<LockedGroupUI>();
  group.unlockManager = Assets().Get<GroupUnlockManager>();
  const Ui bar = card.AddRow().Spacing(8);
  Ui(bar.AddTitle(title)).Grow();
  Engine::Icon& lock = bar.AddIcon("lock");
  lock.color = look.waiting;
  group.lockedState = &lock.Object();
  const Ui road = card.AddPanel("Road");
  road.Get<MapRoad>();
  road.Get<RoadStones>().color = look.surface;
  for (int i = 0; i < mostNodes; ++i) group.nodes.push_back(&AddStop(road));
  if (hasGate) AddGate(card, group);
}

std::shared_ptr<Engine::Template> Group(const char* title, const Color& ground, bool hasGate) {
  return std::make_shared<Engine::Template>(
      title, [=](Engine::SceneObject& object) { BuildGroup(object, title, ground, hasGate); });
}

// ---- The page

// The way is known once it is known who plays.
class MapLoader final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> map;
  void OnStart() override { Show().Detach(); }

 private:
  Engine::Task<> Show() {
    // Without a connection the map has its cards all the same.
    constexpr double patience = 4;
    const Engine::Clock& clock = Engine::App::Current().clock;
    const Engine::Task<> loading = StateOf<PlayedGames>()->Load();
    const auto known = Engine::Wait::Until([loading, &clock, start = clock.UnscaledTime()] {
      return loading.IsDone() || clock.UnscaledTime() > start + patience;
    });
    co_await known;
    map->AllInChildren<LockedGroupsMapUI>(true).front()->loadingUI = Home::Of(*this).loadingUI;
    map->SetActive(true);
  }
};

// How far the player is, and what there is to spend.
void AddPlace(const Ui& bar) {
  const Ui way = bar.AddRow().Spacing(6).Padding({8, 0});
  way.AddIcon("flag").color = InterfaceTheme::Get().play;
  Engine::Label& number = way.AddTitle("0");
  way.Get<LevelNumberUI>().levelNumber = &number;
  const Ui place = bar.AddRow().Spacing(6).Padding({8, 0});
  place.AddIcon("coin").color = InterfaceTheme::Get().gold;
  Engine::Label& count = place.AddTitle("0");
  place.Get<CurrencyCountUI>().countText = &count;
}

}  // namespace

void AddNodeCard(const Ui& parent, NodeUI& node, float width, float titleHeight) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui place = parent.AddPanel("Card").Background(Color::Clear, 20);
  // Elsewhere it fills what holds it.
  if (parent.Object().GetComponent<Engine::LayoutGroup>()) place.Size(width, width * 1.5f);
  place.Get<Engine::PressEffect>();
  node.button = &place.Get<Engine::Button>();
  node.plome = &Plome::AddTo(place, width);
  Ui(*node.plome).At({0.5f, 1});
  if (titleHeight > 0) {
    Engine::Label& title = place.AddSmallText("");
    title.SetBold(true);
    title.SetAlign(Engine::TextAlign::Center);
    title.color = look.text;
    SetLines(title, 1);
    Ui(title).Size(width + 12, titleHeight - 4).At({0.5f, 0});
    node.titleText = &title;
  }
  const Ui cover = place.AddPanel("Locked").Fill({0, titleHeight, 0, 0});
  cover.Background(Color(look.text).WithAlpha(0.55f), 20).Hidden();
  cover.Get<Engine::Image>().catchesPointers = false;
  Engine::Icon& lock = cover.AddIcon("lock");
  lock.size = 36;
  lock.color = look.onGlass;
  Ui(lock).Size(36, 36).At({0.5f, 0.5f});
  node.lockedIcon = &cover.Object();
  Engine::Label& number = AddBadge(place, look.accent, {0, 1}).AddSmallText("");
  number.SetAlign(Engine::TextAlign::Center);
  number.SetBold(true);
  number.color = look.onAccent;
  node.numberText = &number;
  const Ui done = AddBadge(place, look.play, {1, 1}).Hidden();
  Engine::Icon& check = done.AddIcon("check");
  check.size = 18;
  check.color = look.onAccent;
  Ui(check).At({0.5f, 0.5f});
  node.completedIcon = &done.Object();
}

void LoadMapData(Engine::AssetStore& assets) {
  if (assets.Find<NodeDataCollection>("map")) return;
  assets.RegisterKind<NodeDataCollection>("NodeDataCollection");
  assets.RegisterKind<NodeDataCollectionCohortValue>("NodeDataCollectionCohortValue");
  assets.RegisterKind<NodeDataCollectionAdapter>("NodeDataCollectionAdapter");
  assets.RegisterKind<NodeProvider>("NodeProvider");
  assets.RegisterKind<NodeStateManagerGlobal>("NodeStateManagerGlobal");
  assets.RegisterKind<NodeStateManagerGrouped>("NodeStateManagerGrouped");
  assets.RegisterKind<NodeStateManagerIndividual>("NodeStateManagerIndividual");
  assets.RegisterKind<LockedNodeGroupsCollection>("LockedNodeGroupsCollection");
  assets.RegisterKind<GroupUnlockManager>("GroupUnlockManager");
  assets.RegisterKind<GameCurrencyDataCollection>("GameCurrencyDataCollection");
  assets.RegisterKind<GameLockManager>("GameLockManager");
  assets.LoadFolder(Engine::Paths::DataFolder() + "/Map.product");
  assets.Link();
  assets.Get<GroupUnlockManager>()->unlockStateUpdatedEvent = assets.Declare<VoidEvent>("MapGroupUnlocked");
}

void AddMapPage(const Ui& page) {
  const Ui column = page.AddColumn().Spacing(0);
  const Ui bar = Kit::AddTopBar(column, "Map");
  AddPlace(bar);
  const Ui road = column.AddScrollColumn().Padding({16, 12}).Spacing(16);
  KeepColumn(page, bar, road, 760);
  const Ui view(road.GetScrollView());
  auto& map = road.Get<LockedGroupsMapUI>();
  map.groupData = Assets().Get<LockedNodeGroupsCollection>();
  map.nodeStateManager = Assets().Get<NodeStateManagerIndividual>();
  map.unlockManager = Assets().Get<GroupUnlockManager>();
  map.nodeProvider = StateOf<NodeProvider>();
  // Meadow, beach, hills, and the sky behind the last door.
  map.groupStartPrefab = Group("First steps", {0.79f, 0.91f, 0.72f}, false);
  map.groupMidPrefabs = {Group("On the way", {0.97f, 0.9f, 0.73f}, true),
                         Group("Higher up", {0.9f, 0.86f, 0.8f}, true)};
  map.groupEndPrefab = Group("The last door", {0.77f, 0.87f, 0.97f}, true);
  map.scrollRect = &road.GetScrollView();
  map.container = &road.Object();
  map.onCurrencyChanged.Add([&map] { Home::Of(map).onCurrencyChanged(); });
  view.Hidden();
  page.Get<MapLoader>().map = &view.Object();
}

// ---- Coins for a win

void AddReward(const Ui& screen) {
  Home& home = screen.Get<Home>();
  auto& reward = screen.Get<GetRewardUI>();
  reward.nodeProvider = StateOf<NodeProvider>();
  reward.currencyData = Assets().Get<GameCurrencyDataCollection>();
  const Ui card = screen.AddDialog(300);
  const Ui shade(*card.Object().Parent());
  shade.Hidden().Named("Reward");
  Cover::AddTo(shade, [&reward] {
    if (reward.claimButton->IsInteractable()) reward.Claim();
  });
  reward.panel = &shade.Object();
  card.AddHeading("Well played!").SetAlign(Engine::TextAlign::Center);
  const Ui row = card.AddRow().Spacing(8).Aligned(Align::Center);
  Engine::Icon& coin = row.AddIcon("coin");
  coin.size = 44;
  coin.color = InterfaceTheme::Get().gold;
  Ui(coin).Size(44, 44);
  Engine::Label& amount = row.AddHeading("");
  reward.amountText = &amount;
  reward.claimButton = &Kit::AddNextStep(card, "gift", "Take them", [&reward] { reward.Claim(); });
  const Ui rain = shade.AddPanel("Coins").Hidden();
  auto& pieces = rain.Get<FallingPieces>();
  pieces.colors = {InterfaceTheme::Get().gold, Color(1, 0.87f, 0.45f)};
  pieces.pieceSize = {14, 14};
  pieces.speed = 320;
  reward.coinParticles = &rain.Object();
  reward.onClaimed.Add([&home] { home.onCurrencyChanged(); });
  home.onCurrencyChanged.Add([&home] {
    for (auto* count : home.Object().AllInChildren<CurrencyCountUI>(true))
      if (count->Object().IsActiveInHierarchy()) count->UpdateCount();
    for (auto* map : home.Object().AllInChildren<LockedGroupsMapUI>()) map->UpdateGroupsState();
  });
}

}  // namespace Kelbo::Scenes
