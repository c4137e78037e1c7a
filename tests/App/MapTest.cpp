#include <gmock/gmock.h>

#include "App/Cards/Plome.h"
#include "App/Map/LockedMapUI.h"
#include "App/Map/NodeEditor.h"
#include "App/MapScenes.h"
#include "App/QuestNews.h"
#include "Database/CurrentGame.h"
#include "Database/PlayedGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Interface/Dropdown.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/TextField.h"
#include "Foundation/Events/Events.h"
#include "RuleSystem/Test/RuleSystemExperiment.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Storage/GameData.h"
#include "Storage/GameValues.h"
#include "Widgets/Thumbnail.h"
#include "tests/App/HomeApp.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using State = INode::State;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr const char* SkyRoad = "a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803";

// ---- The model

class MapModelTest : public testing::Test {
 protected:
  MapModelTest() {
    auto list = app.assets.Declare<NodeDataCollectionCohortValue>("list");
    list->defaultValue = nodes;
    map->nodeCollection = list;
    map->nodeStateManager = app.assets.Declare<NodeStateManagerGlobal>("Global");
  }
  void Fill(const std::string& games) {
    for (char game : games) nodes->AddNode(std::make_shared<NodeData>(std::string(1, game), ""));
  }
  std::vector<State> States() {
    std::vector<State> states;
    for (const auto& group : map->Groups())
      for (const auto& node : group->Nodes()) states.push_back(node->GetState());
    return states;
  }
  Engine::Preferences& Device() { return app.preferences; }

  Engine::App app;
  std::shared_ptr<NodeDataCollection> nodes = app.assets.Declare<NodeDataCollection>("Nodes");
  std::shared_ptr<NodeProvider> map = app.assets.Get<NodeProvider>();
};

TEST_F(MapModelTest, NeighboursOfOneGameAreAGroup) {
  EXPECT_THAT(map->Groups(), IsEmpty());
  Fill("AABA");
  std::vector<std::string> captions;
  std::vector<size_t> sizes;
  for (const auto& group : map->Groups()) {
    captions.push_back(group->Caption());
    sizes.push_back(group->Nodes().size());
  }
  EXPECT_THAT(captions, ElementsAre("Game 1", "Game 2", "Game 3"));
  EXPECT_THAT(sizes, ElementsAre(2, 1, 1));
  for (int i = -1; i <= 4; ++i) EXPECT_EQ(map->IsLastInGroup(i), i >= 1 && i <= 3) << i;
  EXPECT_EQ(map->GetGroupIndex(3), 2);
  EXPECT_EQ(map->GetNode(4), nullptr);
  EXPECT_EQ(map->GetSelectedNode(), nullptr);

  auto adapter = app.assets.Declare<NodeDataCollectionAdapter>("Adapter");
  adapter->prodCollection = nodes;
  EXPECT_THAT(adapter->GetGameGuids(), ElementsAre("A", "B"));
  adapter->SetCollectionType(NodeDataCollectionAdapter::NodeCollectionType::Unknown);
  EXPECT_THROW(adapter->GetNodes(), Engine::Error);
}

TEST_F(MapModelTest, AWinLeadsOn) {
  Fill("ABCDEF");
  const std::string place = app.assets.Get<PlayedGames>()->currentNodeIndexKey;
  struct Case {
    int position, selected, newSelected, newPosition;
  };
  for (const Case& test : {Case{3, 1, 2, 3}, Case{3, 3, 4, 4}, Case{5, 5, 5, 6}}) {
    Device().SetInt(place, test.position);
    map->SelectNode(test.selected);
    map->Advance();
    EXPECT_EQ(map->SelectedNodeIndex(), test.newSelected);
    EXPECT_EQ(map->CurrentNodeIndex(), test.newPosition);
  }
  EXPECT_EQ(map->PendingGameReward(), "F");

  // One that is won out of order counts once, however often it is won and left.
  const auto individual = app.assets.Declare<NodeStateManagerIndividual>("Individual");
  for (const auto& policy :
       std::initializer_list<std::shared_ptr<NodeStateManager>>{map->nodeStateManager, individual}) {
    map->SetStateManager(policy);
    Device().SetInt(place, 0);
    map->SelectNode(policy == individual ? 3 : 0);
    for (int i = 0; i < 2; ++i) map->CompleteNode();
    EXPECT_NE(map->PendingGameReward(), "");
    map->ClearPendingReward();
    map->Advance();
    EXPECT_EQ(map->CurrentNodeIndex(), 1);
    EXPECT_EQ(map->PendingGameReward(), "") << "the coins were taken";
  }
  map->SelectNode(-1);
  map->ClearPendingReward();
  map->CompleteNode();
  EXPECT_EQ(map->PendingGameReward(), "") << "nothing was selected";
}

TEST_F(MapModelTest, PoliciesOpenNodesInTheirOwnWays) {
  Fill("AAABB");
  Device().SetInt(app.assets.Get<PlayedGames>()->currentNodeIndexKey, 1);
  constexpr State done = State::Completed, next = State::Default, locked = State::Locked;
  EXPECT_THAT(States(), ElementsAre(done, next, locked, locked, locked));

  const auto grouped = app.assets.Declare<NodeStateManagerGrouped>("Grouped");
  map->SetStateManager(grouped);
  EXPECT_THAT(States(), ElementsAre(next, locked, locked, next, locked));
  EXPECT_EQ(map->GetNode(3)->Label(), "1");
  map->SelectNode(1);
  map->CompleteNode();
  map->SelectNode(3);
  map->CompleteNode();
  EXPECT_THAT(States(), ElementsAre(done, done, next, done, next));
  EXPECT_EQ(Device().GetText(grouped->gameProgressKey), "A:2,B:4");
  map->SelectNode(0);
  map->CompleteNode();
  EXPECT_THAT(States(), ElementsAre(done, done, next, done, next)) << "what was won stays";
  Device().SetText(grouped->gameProgressKey, "A:2,A:3");
  EXPECT_THROW(map->Groups(), Engine::FormatError);

  const auto individual = app.assets.Declare<NodeStateManagerIndividual>("Individual");
  map->SetStateManager(individual);
  Device().SetText(individual->nodeListKey, "4,,1");
  EXPECT_THAT(States(), ElementsAre(next, done, next, next, done));
  map->SelectNode(2);
  map->CompleteNode();
  EXPECT_EQ(Device().GetText(individual->nodeListKey), "1,2,4");
  map->ClearPendingReward();
  map->CompleteNode();
  EXPECT_EQ(map->PendingGameReward(), "") << "only the first win pays";
}

TEST_F(MapModelTest, GroupsOpenOneAfterTheOther) {
  using GroupState = LockedNodeGroupsCollection::GroupState;
  const auto gate = app.assets.Declare<GroupUnlockManager>("Gate");
  gate->unlockStateUpdatedEvent = app.assets.Get<VoidEvent>();
  int events = 0;
  gate->unlockStateUpdatedEvent->AddListener(*gate, [&] { ++events; });
  EXPECT_EQ(gate->GetGroupState(0), GroupState::Active);
  EXPECT_EQ(gate->GetGroupState(1), GroupState::Locked);
  gate->unlockSecondsDelay = 3600;
  gate->SetUnlocking();
  EXPECT_EQ(gate->GetGroupState(1), GroupState::Unlocking);
  EXPECT_EQ(gate->GetGroupState(2), GroupState::Locked);
  gate->CheckEvents();
  EXPECT_EQ(events, 1);
  gate->unlockSecondsDelay = -5;
  gate->SetUnlocking();
  EXPECT_EQ(gate->GetGroupState(1), GroupState::Unlocked);
  gate->SetActive();
  EXPECT_EQ(gate->GetGroupState(1), GroupState::Active);
  EXPECT_EQ(gate->GetGroupState(2), GroupState::Locked);
  EXPECT_FALSE(gate->IsUnlocking());

  Fill("ABCDEF");
  const auto sizes = [&](std::vector<int> counts) {
    LockedNodeGroupsCollection groups;
    for (int count : counts) groups.groupData.push_back({count, 0});
    std::vector<size_t> found;
    for (const auto& group : groups.GetNodeGroups(map->Nodes())) found.push_back(group.size());
    return found;
  };
  EXPECT_THAT(sizes({3, 2}), ElementsAre(3, 2));
  EXPECT_THAT(sizes({4, 5, 1}), ElementsAre(4, 2, 0));
}

// ---- The screens

class MapTest : public HomeTest {
 protected:
  HomeApp home{folder.string()};

  std::shared_ptr<NodeProvider> Map() { return home.app.assets.Get<NodeProvider>(); }
  std::shared_ptr<PlayedGames> Player() { return home.app.assets.Get<PlayedGames>(); }
  GameController& Controller() { return *home.app.scenes.FindFirst<GameController>(); }
  void Upright() {
    Engine::RenderWorld::Get().screenSize = {390, 844};
    home.Run(0.5f);
  }
  void Check(const std::string& name) {
    EXPECT_THAT(ScreenCheck(home.app, name).InAllShapes(), IsEmpty());
    Upright();
  }
  void Scroll(float position) {
    home.app.scenes.FindFirst<LockedGroupsMapUI>()->scrollRect->SetVerticalPosition(position);
    home.Run(0.1f);
  }
  // Within the next third of a second.
  bool Hears(const char* clip) {
    auto& audio = Engine::Audio::Current();
    for (int frame = 0; frame < 20; ++frame) {
      for (uint32_t id = 1; id < 1000; ++id)
        if (const auto* voice = audio.Find(id); voice && voice->clip->name == clip) return true;
      home.app.RunFrame();
    }
    return false;
  }
  void TapNode(int index) {
    const auto nodes = home.app.scenes.FindAll<NodeUI>();
    const auto node = std::ranges::find_if(
        nodes, [&](const NodeUI* each) { return each->Data()->Label() == std::to_string(index + 1); });
    home.player->Tap(Engine::RectTransform::Of((*node)->button->Object())->ScreenCenter()).Finish();
    home.Run(1);
  }
};

TEST_F(MapTest, WinsEarnCoinsThatOpenTheNextGroup) {
  home.Tap("Map", 0.2f);
  EXPECT_TRUE(Hears("Tick")) << "the player's number is counted up";
  home.Run(1);
  Check("home-map");
  for (float place = 1; !home.Find("30"); place -= 0.02f) Scroll(place);
  home.Tap("30");
  EXPECT_TRUE(home.IsInSight("30 coins more! Win games to get some."));
  Scroll(1);

  TapNode(0);
  ASSERT_TRUE(home.IsAt(Scenes::Play));
  EXPECT_EQ(Controller().GetState(), RunState::Paused);
  Check("play-map-start");
  home.Tap("Let's go!");
  EXPECT_TRUE(Controller().IsRunning());
  Controller().GetGame().AddScore(35);
  home.Run(0.1f);
  EXPECT_TRUE(home.Shows("Number 1") == false) << "nothing covers the game";
  Controller().WinGame();
  EXPECT_TRUE(Hears("Win"));
  home.Run(1.2f);
  Check("play-map-won");
  home.Run(4);
  home.Tap("skip");
  EXPECT_FALSE(home.Find("skip")) << "each stop asks once";
  EXPECT_THAT(Engine::Files::ReadText((folder / "cloud/forms.log").string()), HasSubstr("nodeFeedbackForm"));
  home.Tap("Next game", 1);
  EXPECT_EQ(home.app.assets.Get<CurrentGame>()->GetGameData()->title, "Hungry Monster");
  EXPECT_EQ(Player()->GetCurrency(), 10);
  home.Tap("Let's go!");
  home.app.assets.Get<GameEndText>()->whyLost = "No hearts left!";
  Controller().EndGame(Result::Lose);
  EXPECT_TRUE(Hears("Lose"));
  home.Run(1);
  EXPECT_TRUE(home.Shows("No hearts left!"));
  Check("play-map-failed");
  home.Tap("Try again");
  EXPECT_TRUE(Controller().IsRunning()) << "without another greeting";
  Controller().WinGame();
  home.Run(1);
  home.Tap("Back to the map", 1.5f);
  ASSERT_TRUE(home.IsAt(Scenes::Title));
  if (home.Find("No, thanks")) home.Tap("No, thanks");
  Check("home-reward");
  home.Tap("Take them", 1.5f);
  EXPECT_EQ(Player()->GetCurrency(), 20);
  EXPECT_TRUE(home.Shows("20"));

  // Bought, waited for, and entered.
  Player()->SetCurrency(30);
  home.app.scenes.FindFirst<LockedGroupsMapUI>()->UpdateGroupsState();
  Scroll(0);
  home.Tap("30");
  EXPECT_EQ(Player()->GetCurrency(), 0);
  EXPECT_TRUE(home.Shows("0")) << "the coins are gone";
  Check("home-map-waiting");
  home.Tap("Play", 1);
  home.Tap("Map", 1);
  const auto groups = home.app.scenes.FindAll<LockedGroupUI>();
  const std::string rest = groups.back()->remainingTimeText->Text();
  usleep(1'100'000);
  home.Run(1.1f);
  EXPECT_NE(groups.back()->remainingTimeText->Text(), rest) << "the time goes on after a visit elsewhere";
  home.app.preferences.SetText("unlock_time", "20200101000000");
  for (int i = 0; i < 12 && !home.Find("Open it"); ++i) {
    usleep(100'000);
    home.Run(0.1f);
  }
  Check("home-map-open");
  Scroll(0);
  home.Tap("Open it");
  TapNode(5);
  ASSERT_TRUE(home.IsAt(Scenes::Play));
  EXPECT_EQ(home.app.assets.Get<CurrentGame>()->GetGameData()->title, "Apple Gardens");
}

TEST_F(MapTest, ItsCardsHavePicturesWithoutAConnection) {
  home.Cloud().SetOffline(true);
  home.Tap("Map", 6);
  for (const auto* node : home.app.scenes.FindAll<NodeUI>())
    EXPECT_TRUE(node->plome->boxArt->Texture()) << node->titleText->Text();
}

// Some apps begin with the first game, before anybody saw the map.
TEST_F(MapTest, AGameThatIsPlayedBeforeTheMapCountsOnIt) {
  Map()->SelectNode(0);
  home.app.assets.Get<CurrentGame>()->Open(Map()->GameOf(*Map()->GetSelectedNode()));
  home.app.scenes.Load(Scenes::Play).Detach();
  home.Run(1);
  home.Tap("Let's go!");
  Controller().WinGame();
  home.Run(1);
  home.Tap("Back to the map", 1.5f);
  if (home.Find("No, thanks")) home.Tap("No, thanks");
  home.Tap("Take them", 1.5f);
  home.Tap("Map", 1);
  EXPECT_EQ(home.app.scenes.FindFirst<NodeUI>()->Data()->GetState(), State::Completed);
}

TEST_F(MapTest, QuestsOpenTheTiersOfACard) {
  home.player->Tap({195, 500}).Finish();
  home.Run(1);
  ASSERT_TRUE(home.IsAt(Scenes::PlayLevel));
  Controller().GetGame().AddScore(100);
  home.Run(0.1f);
  Controller().WinGame();
  home.Run(0.8f);
  Check("play-tier");
  home.Run(1.2f);
  const std::string game = home.app.assets.Get<CurrentGame>()->Guid();
  EXPECT_EQ(Player()->GetOrCreatePlayedGame(game)->tier, "tier-silver");
  home.app.scenes.FindFirst<GameEndNotifications>()->Skip();
  home.Run(0.2f);
  home.Tap("My card", 1);
  EXPECT_TRUE(home.Shows("14 stars")) << "what there is still to do";
  Check("play-card");

  const auto record = Player()->GetOrCreatePlayedGame(game);
  home.player->Drag({195, 100}, {195, 400}).Finish();  // below the quests
  home.Run(0.5f);
  home.Tap("Do the quests again", 0.5f);
  Check("play-quests-again");
  home.Tap("Begin again", 0.5f);
  EXPECT_FALSE(record->progress.front()->completed);
  home.app.scenes.FindFirst<QuestCompletionNotifier>()->CheckGameCollected();
  EXPECT_EQ(record->tier, "tier-silver") << "nobody takes it away again";

  int told = 0;
  home.app.scenes.FindFirst<QuestCompletionNotifier>()->onQuestGuidCompleted.Add(
      [&told](const std::string&) { ++told; });
  home.player->Press(Engine::Key::Escape).Finish();
  home.Run(0.5f);
  home.Tap("Play again", 0.5f);
  Controller().GetGame().AddScore(100);
  home.Run(0.1f);
  EXPECT_GT(told, 0) << "he hears of it as he did the first time";
}

TEST_F(MapTest, AProgramIsTypedIntoTheBenchOfTheParser) {
  home.app.scenes.Load("Scenes/RuleBench").Detach();
  home.Run(1);
  const auto& bench = *home.app.scenes.FindFirst<RuleSystem::Test::RuleSystemExperiment>();
  Engine::ScriptedInput(home.app.System<Engine::Input>())
      .Tap(Engine::RectTransform::Of(bench.input->Object())->ScreenCenter())
      .Wait(0.1f)
      .Type("return 2 ^ 3 ^ 2")
      .Finish();
  home.Run(0.2f);
  EXPECT_THAT(bench.autoCompleteText->Text(), HasSubstr("++"));
  home.Tap("Evaluate");
  EXPECT_EQ(bench.errorText->Text(), "RESULT: 512");
  Check("rule-bench");
}

TEST_F(MapTest, ItsOtherLooksWorkWithTheSameNodes) {
  for (const char* scene : {"Scenes/MapList", "Scenes/MapGames", "Scenes/MapPath", "Scenes/MapEditor",
                            "Scenes/Playtests", "Scenes/PlaytestNodes", "Scenes/Diagnostics"}) {
    home.app.scenes.Load(scene).Detach();
    home.Run(1);
    Check(std::string("map-") + (scene + 10));
  }
  home.app.scenes.Load("Scenes/Playtests").Detach();
  home.Run(1);
  for (auto* toggle : home.app.scenes.FindAll<Engine::Toggle>())
    if (toggle->Object().name == "More") toggle->SetOn(true);
  home.Run(0.2f);
  home.Tap("Talk", 1);
  EXPECT_TRUE(home.Shows("Comments"));
  // Prices are asked for when they are paid.
  Player()->SetCurrency(25);
  home.app.scenes.Load("Scenes/MapGames").Detach();
  home.Run(1);
  auto& price = *home.app.scenes.FindFirst<UnlockGameButton>();
  Player()->SetCurrency(5);
  price.OnClicked();
  EXPECT_EQ(Player()->GetCurrency(), 5);
  Player()->SetCurrency(25);
  price.OnClicked();
  EXPECT_EQ(Player()->GetCurrency(), 5);

  home.app.scenes.Load("Scenes/PlaytestNodes").Detach();
  home.Run(1);
  TapNode(0);
  EXPECT_TRUE(home.IsAt(Scenes::PlayLevel));

  home.app.scenes.Load("Scenes/MapPath").Detach();
  home.Run(1);
  TapNode(1);
  EXPECT_TRUE(home.Shows("Win number 1 first!"));
  EXPECT_EQ(Map()->SelectedNodeIndex(), 0);
}

TEST_F(MapTest, TheToolArrangesNodes) {
  home.app.scenes.Load("Scenes/MapEditor").Detach();
  home.Run(1);
  const auto& nodes = home.app.assets.Get<NodeDataCollectionAdapter>()->GetNodes();
  ASSERT_EQ(nodes.size(), 9u);
  home.Tap("Add a node");
  ASSERT_EQ(nodes.size(), 10u);
  auto& row = *home.app.scenes.FindAll<NamedEditorNodeUI>().back();
  EXPECT_EQ(row.gamesDropdown->Index(), 0);
  const auto& games = row.gamesDropdown->Options();
  row.gamesDropdown->SetIndex(int(std::ranges::find(games, "Sky Road") - games.begin()));
  EXPECT_EQ(nodes.back()->GameGuid(), SkyRoad);
  EXPECT_THAT(row.worldsDropdown->Options(), testing::UnorderedElementsAre("<none>", "[0, 0]", "[1, 0]"));
  row.worldsDropdown->SetIndex(1);
  EXPECT_NE(nodes.back()->WorldGuid(), "");
  row.gamesDropdown->SetIndex(0);
  EXPECT_EQ(nodes.back()->GameGuid(), SkyRoad) << "none changes nothing";
  row.Delete();
  EXPECT_EQ(nodes.size(), 9u);
}

}  // namespace
}  // namespace Kelbo
