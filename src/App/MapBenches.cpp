#include "App/Cards/Plome.h"
#include "App/Home/GameList.h"
#include "App/Home/GamePageUI.h"
#include "App/Home/Home.h"
#include "App/HomePages.h"
#include "App/Map/LockedMapUI.h"
#include "App/Map/NodeEditor.h"
#include "App/Map/SingleGamePlaytestList.h"
#include "App/MapParts.h"
#include "App/MapScenes.h"
#include "Database/GamesQuery.h"
#include "Database/TestDiagnostics.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Scenes.h"
#include "RuleSystem/Test/RuleSystemExperiment.h"
#include "Widgets/Effects.h"
#include "Widgets/FitText.h"
#include "Widgets/Kit.h"
#include "Widgets/LoadingUI.h"
#include "Widgets/ScreenLayout.h"
#include "Widgets/SmallWidgets.h"
#include "Widgets/Thumbnail.h"
#include "Widgets/TrafficStatsUI.h"

// For those who make the map: its other looks, and the tool that arranges it.
namespace Kelbo::Scenes {
namespace {

using Engine::Align;
using Engine::ButtonLook;
using Engine::InterfaceTheme;
using Engine::Ui;

struct Bench {
  Ui screen, column;
  LoadingUI& loadingUI;
};

Bench AddBench(Engine::Scene& scene, const char* title) {
  scene.Create("Camera").AddComponent<Engine::Camera>().orthographic = true;
  const Ui canvas = Ui::Screen(scene, title);
  canvas.AddPanel("Ground").Background(InterfaceTheme::Get().background);
  const Ui screen = canvas.AddPanel("Screen");
  screen.Get<SafeArea>();
  const Ui column = screen.AddColumn().Spacing(0);
  Kit::AddTopBar(column, title, [] { Engine::App::Current().scenes.Load(Scenes::Title).Detach(); });
  return {screen, column, LoadingUI::AddTo(canvas)};
}

// Its nodes open one after the other.
std::shared_ptr<NodeProvider> GetPlainMap() {
  const auto map = StateOf<NodeProvider>();
  map->SetStateManager(Assets().Get<NodeStateManagerGlobal>());
  return map;
}

StartNodeButton& AddStart(const Bench& bench) {
  const Ui foot = bench.column.AddColumn().Padding({16, 12});
  auto& start = foot.Get<StartNodeButton>();
  start.nodeProvider = StateOf<NodeProvider>();
  start.loadingUI = &bench.loadingUI;
  start.buttonComponent = &Kit::AddNextStep(
      foot, "play", "Play", [&start] { start.OnTapped(); }, ButtonLook::Play);
  start.labelText = start.buttonComponent->Object().GetInChildren<Engine::Label>(true);
  return start;
}

// ---- One game with its nodes

void BuildNode(Engine::SceneObject& object) {
  const InterfaceTheme& look = InterfaceTheme::Get();
  const Ui place(object);
  place.Size(56, 56).Background(look.accent, 28);
  auto& node = place.Get<NodeUI>();
  node.button = &place.Get<Engine::Button>();
  node.buttonImage = &place.Get<Engine::Image>();
  Engine::Label& number = place.AddTitle("");
  number.SetAlign(Engine::TextAlign::Center);
  number.color = look.onAccent;
  node.numberText = &number;
  const auto sign = [&](const char* icon, const Engine::Color& color) {
    const Ui badge = place.AddPanel("Sign").Background(color, 10).Size(20, 20).At({1, 0}, {2, -2}).Hidden();
    badge.Get<Engine::Image>().catchesPointers = false;
    Engine::Icon& shown = badge.AddIcon(icon);
    shown.size = 14;
    shown.color = look.onAccent;
    Ui(shown).At({0.5f, 0.5f});
    return &badge.Object();
  };
  node.lockedIcon = sign("lock", look.waiting);
  node.completedIcon = sign("check", look.play);
}

void BuildGame(Engine::SceneObject& object) {
  const Ui frame(object);
  frame.Get<Engine::RowLayout>();
  frame.Padding(16).Spacing(16).Background(InterfaceTheme::Get().surface, 16).Floating(4);
  frame.Get<Engine::Image>().catchesPointers = false;
  auto& group = frame.Get<NodeGroupUI>();
  group.plome = &Plome::AddTo(frame, 100);
  const Ui card = frame.AddColumn().Spacing(12);
  group.titleText = &card.AddTitle("");
  group.nodePrefab = std::make_shared<Engine::Template>("Node", BuildNode);
  group.nodeContainer = &card.AddRow().Spacing(10).Object();
  group.plomeProgress = &FillProgressBar::AddTo(card);
  Ui(*group.plomeProgress).Width(180);
  const Ui price = card.AddColumn().Hidden();
  auto& unlock = price.Get<UnlockGameButton>();
  unlock.currencyData = Assets().Get<GameCurrencyDataCollection>();
  unlock.lockManager = Assets().Get<GameLockManager>();
  unlock.button = &price.AddButton(
      "coin", "x0", [&unlock] { unlock.OnClicked(); }, ButtonLook::Primary);
  unlock.text = unlock.button->Object().GetInChildren<Engine::Label>(true);
  unlock.onUnlocked.Add([&group] {
    group.SetContentsVisible(true);
    group.plome->messageOverlay->SetActive(false);
  });
}

Engine::RectTransform& AddPointer(const Ui& parent) {
  const Ui pointer = parent.AddPanel("Here").Size(28, 28).At({0.5f, 1}, {0, 22});
  pointer.Get<Engine::LayoutElement>().SetIgnored(true);
  Engine::Icon& arrow = pointer.AddIcon("down");
  arrow.color = InterfaceTheme::Get().danger;
  return pointer.Element();
}

}  // namespace

void BuildMapList(Engine::Scene& scene) {
  const Bench bench = AddBench(scene, "Games side by side");
  const Ui row = bench.column.AddScrollRow().Padding(16).Spacing(16).Aligned(Align::Start, Align::Start);
  row.Get<Engine::RowLayout>().stretches = false;
  Ui(row.GetScrollView()).Get<Engine::LayoutElement>().flexible = {1, 1};
  auto& list = bench.screen.Get<NodeListUI>();
  list.groupPrefab = std::make_shared<Engine::Template>("Game", BuildGame);
  list.groupContainer = &row.Object();
  list.scrollRect = &row.GetScrollView();
  list.pointer = &AddPointer(bench.screen);
  list.nodePointer = list.pointer->Object().GetInChildren<Engine::Graphic>(true);
  list.background = &bench.screen.Object().Parent()->Children().front()->Require<Engine::Image>();
  list.startNodeButton = &AddStart(bench);
  list.flashText = &FlashText::AddTo(bench.screen);
  list.loadingUI = &bench.loadingUI;
  list.onCreatedWithGroupSelected.Add([&list](int group) { list.SetColor(group); });
  auto& shown = bench.screen.Object().AddComponent<NodeListMockup>();
  shown.dataMockup = GetPlainMap();
  shown.nodeList = &list;
}

void BuildMapGames(Engine::Scene& scene) {
  const Bench bench = AddBench(scene, "Games with prices");
  const Ui column = bench.column.AddScrollColumn().Padding(16).Spacing(16);
  auto& list = bench.screen.Get<LockedGameListUI>();
  list.nodeProvider = StateOf<NodeProvider>();
  list.nodeStateManager = Assets().Get<NodeStateManagerGrouped>();
  list.lockManager = Assets().Get<GameLockManager>();
  list.groupPrefab = std::make_shared<Engine::Template>("Game", BuildGame);
  list.groupContainer = &column.Object();
  list.scrollRect = &column.GetScrollView();
  list.startNodeButton = &AddStart(bench);
  list.flashText = &FlashText::AddTo(bench.screen);
  list.loadingUI = &bench.loadingUI;
}

void BuildMapPath(Engine::Scene& scene) {
  const Bench bench = AddBench(scene, "One path");
  const Ui column = bench.column.AddScrollColumn().Padding({16, 40}).Spacing(28);
  auto& map = bench.screen.Get<NodeMapUI>();
  const auto item = [](Align side) {
    return std::make_shared<Engine::Template>("Stop", [side](Engine::SceneObject& object) {
      const Ui row(object);
      row.Get<Engine::RowLayout>();
      row.Padding({40, 0}).Aligned(side);
      AddNodeCard(row, row.Get<NodeUI>(), 96);
    });
  };
  map.itemPrefabs = {item(Align::Start), item(Align::End)};
  map.container = &column.Object();
  map.scrollRect = &column.GetScrollView();
  map.pointer = &AddPointer(bench.screen);
  map.pointerOffset = {0, 26};
  map.nodeProvider = GetPlainMap();
  map.startNodeButton = &AddStart(bench);
  map.flashText = &FlashText::AddTo(bench.screen);

  const Ui foot(*map.startNodeButton);
  auto& skip = foot.Get<SkipNodeButton>();
  skip.nodeProvider = map.nodeProvider;
  skip.button = &foot.AddButton(
      "coin", "Skip it for 1 coin", [&skip] { skip.SkipNode(); }, ButtonLook::Quiet);
  auto& offer = foot.Get<SkipButtonVisibilityController>();
  offer.nodeProvider = map.nodeProvider;
  offer.skipButton = &skip.button->Object();
  map.onNodeSelected.Add([&offer] { offer.OnEnabled(); });
}

// ---- Playtests

void BuildPlaytests(Engine::Scene& scene) {
  const Bench bench = AddBench(scene, "Games to try out");
  auto& home = bench.screen.Get<Home>();
  home.loadingUI = &bench.loadingUI;
  home.message = &FlashText::AddTo(bench.screen);
  const Ui list = bench.column.AddPanel("List");
  list.Get<Engine::LayoutElement>().flexible = {1, 1};
  AddGameList(list, Assets().Get<PlaytestQuery>());
  AddProfile(bench.screen);
  AddComments(bench.screen);
}

void BuildPlaytestNodes(Engine::Scene& scene) {
  const Bench bench = AddBench(scene, "Stops to try out");
  auto& list = bench.screen.Get<SingleGamePlaytestList>();
  list.nodeProvider = StateOf<NodeProvider>();
  list.nodeStateManager = Assets().Get<NodeStateManagerGrouped>();
  list.groupPrefab = std::make_shared<Engine::Template>("Game", BuildGame);
  list.content = &bench.column.AddScrollColumn().Padding(16).Spacing(16).Object();
  list.flashText = &FlashText::AddTo(bench.screen);
  list.loadingUI = &bench.loadingUI;
}

template <class T>
static T& AddGamePage(const Bench& bench, const Ui& row) {
  const Ui card = row.AddColumn().Spacing(8).Padding(12).Background(InterfaceTheme::Get().surface, 16).Grow();
  auto& page = card.Get<T>();
  card.Get<Engine::Button>().onClick.Add([&page] { page.OnTapped(); });
  page.thumbnail = &Thumbnail::AddTo(card, {0, 120});
  Ui(*page.thumbnail).Get<Engine::LayoutElement>().preferred.x = -1;  // as wide as the card
  page.description = &card.AddSmallText("");
  SetLines(*page.description, 2);
  page.onGameSelected.Add([home = &bench.screen.Get<Home>()](const GameData& game, const auto& collection) {
    home->PlayGame(game, collection);
  });
  return page;
}

void BuildDiagnostics(Engine::Scene& scene) {
  const Bench bench = AddBench(scene, "Cloud and errors");
  bench.screen.Get<Home>().loadingUI = &bench.loadingUI;
  const Ui column = bench.column.AddScrollColumn().Padding(16).Spacing(12);
  const Ui games = column.AddRow().Spacing(12).Aligned(Align::Start, Align::Start);
  AddGamePage<LatestGamePageUI>(bench, games);
  AddGamePage<SingleGamePageUI>(bench, games).gameGuid = Assets().Get<PlaytestQuery>()->guids.front();

  // Stays through other scenes, above them.
  const Ui traffic = Ui::Screen(scene, "Traffic", 90).AddRow().Spacing(16).Padding({12, 4});
  traffic.Background(InterfaceTheme::Get().glass, 12).At({0.5f, 0}).FitContents(true, true);
  traffic.Get<Engine::Image>().catchesPointers = false;
  const auto add = [&](const char* icon) {
    traffic.AddIcon(icon).color = InterfaceTheme::Get().onGlass;
    Engine::Label& text = traffic.AddSmallText("");
    text.color = InterfaceTheme::Get().onGlass;
    return &text;
  };
  Ui(*traffic.Object().Parent()).Object().AddComponentWith<TrafficStatsUI>([&](TrafficStatsUI& stats) {
    stats.format = "{d} + {i}, {b}";
    stats.readsText = add("download");
    stats.writesText = add("send");
  });

  const Ui errors = column.AddColumn().Spacing(8);
  auto& tests = errors.Get<TestDiagnostics>();
  errors.AddButton("Log an error", [] { TestDiagnostics::LogException(); });
  errors.AddButton("Fail now", [] { TestDiagnostics::ThrowException(); });
  errors.AddButton("Fail in a task", [] { TestDiagnostics::ThrowExceptionDetached(); });
  errors.AddButton("Fail in a routine", [&tests] { tests.ThrowExceptionNoTask(); });
}

void BuildRuleBench(Engine::Scene& scene) {
  const Bench bench = AddBench(scene, "The parser of rules");
  const Ui column = bench.column.AddScrollColumn().Padding(16).Spacing(12);
  auto& experiment = column.Get<RuleSystem::Test::RuleSystemExperiment>();
  experiment.input = &column.AddTextArea("return ( 1 + 2 ) * 3", 96);
  experiment.autoCompleteText = &column.AddSmallText("");
  experiment.errorText = &column.AddTitle("");
  experiment.tokensText = &column.AddText("");
  Kit::AddNextStep(bench.column.AddColumn().Padding({16, 12}), "play", "Evaluate",
                   [&experiment] { experiment.Evaluate(); });
}

// ---- The tool

static void BuildEditorRow(Engine::SceneObject& object) {
  const Ui card(object);
  card.Get<Engine::ColumnLayout>();
  card.Padding(12).Spacing(8).Background(InterfaceTheme::Get().surface, 16).Floating(4);
  card.Get<Engine::Image>().catchesPointers = false;
  auto& row = card.Get<NamedEditorNodeUI>();
  row.data = StateOf<NodeEditorData>();
  const Ui first = card.AddRow().Spacing(8);
  row.gamesDropdown = &first.AddDropdown({}, -1, [&row](int value) { row.SetGame(value); });
  first.AddIconButton("play", [&row] { row.Play(); });
  first.AddIconButton("trash", [&row] { row.Delete(); });
  const Ui second = card.AddRow().Spacing(8);
  row.worldsDropdown = &second.AddDropdown({}, -1, [&row](int value) { row.SetWorld(value); });
  row.questsDropdown = &second.AddDropdown({}, -1, [&row](int value) { row.SetQuest(value); });
  for (const auto* dropdown : {row.gamesDropdown.Get(), row.worldsDropdown.Get(), row.questsDropdown.Get()})
    Ui(*dropdown).Grow();
  const Ui third = card.AddRow().Spacing(8);
  row.iconInput = &third.AddInput("Icon");
  row.flavorInput = &third.AddInput("Text");
  row.colorInput = &third.AddInput("Colour");
  for (const auto* input : {row.iconInput.Get(), row.flavorInput.Get(), row.colorInput.Get()})
    Ui(*input).Grow();
}

void BuildMapEditor(Engine::Scene& scene) {
  const Bench bench = AddBench(scene, "Nodes of the map");
  const Ui rows = bench.column.AddScrollColumn().Padding(16).Spacing(12);
  auto& editor = bench.screen.Get<NodeEditorUI>();
  editor.nodeCollection = Assets().Get<NodeDataCollectionAdapter>();
  editor.nodeUIPrefab = std::make_shared<Engine::Template>("Node", BuildEditorRow);
  editor.content = &rows.Object();
  editor.loadingUI = &bench.loadingUI;
  const Ui foot = bench.column.AddColumn().Padding({16, 12});
  Kit::AddNextStep(foot, "plus", "Add a node", [&editor] { editor.AddNewNode(); });
}

}  // namespace Kelbo::Scenes
