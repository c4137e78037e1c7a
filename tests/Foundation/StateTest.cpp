#include <gmock/gmock.h>

#include "Database/AppChecker.h"
#include "Database/CloudInitializer.h"
#include "Database/CohortValue.h"
#include "Database/CurrentApp.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentGameQueue.h"
#include "Database/CurrentUser.h"
#include "Database/Loader.h"
#include "Database/PlayedGame.h"
#include "Database/RegisterDatabase.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"
#include "Foundation/INodeProvider.h"
#include "Foundation/ObjectID.h"
#include "Foundation/RegisterFoundation.h"
#include "Foundation/Scenes.h"
#include "Services/DocumentStore.h"
#include "Storage/GameData.h"

namespace Kelbo {
namespace {

using Engine::Value;
using Services::DocumentSnapshot;
using Services::StorePath;
using testing::ElementsAre;
using testing::IsEmpty;

// Single documents in memory; can be made to fail.
class MemoryDocuments : public Services::DocumentStore {
 public:
  using DocumentStore::Get;
  std::map<std::string, Value> documents;
  bool isOffline = false;

  Engine::Task<DocumentSnapshot> Get(StorePath path) override {
    if (isOffline) throw Engine::Error("offline");
    co_return Snapshot(path);
  }
  Engine::Task<> Commit(Services::WriteBatch batch) override {
    for (const auto& write : batch.Writes()) {
      documents[write.path.Text()] = write.data;
      if (auto listener = _listener.lock()) listener->callback(Snapshot(write.path));
    }
    return Engine::FinishedTask();
  }
  std::shared_ptr<Services::DocumentListener> Listen(StorePath path, DocumentCallback callback) override {
    auto listener = std::make_shared<Listener>();
    listener->callback = callback;
    _listener = listener;
    callback(Snapshot(path));
    return listener;
  }
  Engine::Task<Documents> Get(Services::Query) override { return {}; }
  Engine::Task<bool> Transact(std::function<bool(Services::DocumentTransaction&)>) override { return {}; }
  std::shared_ptr<Services::DocumentListener> Listen(Services::Query, QueryCallback) override { return {}; }

 private:
  struct Listener : Services::DocumentListener {
    DocumentCallback callback;
    void Stop() override {}
  };
  DocumentSnapshot Snapshot(const StorePath& path) const {
    auto found = documents.find(path.Text());
    return {path, found == documents.end() ? nullptr : std::make_shared<Value>(found->second)};
  }
  std::weak_ptr<Listener> _listener;
};

class Tiers : public ITierLibrary {
  std::string GetDefaultTierGuid() const override { return "bronze"; }
  bool HasTier(std::string_view guid) const override { return guid == "bronze"; }
};

class StateTest : public testing::Test {
 protected:
  StateTest() { app.AddSystem(std::shared_ptr<Services::DocumentStore>(store)); }

  Engine::App app;
  std::shared_ptr<MemoryDocuments> store = std::make_shared<MemoryDocuments>();
  std::vector<std::string> log;
  std::shared_ptr<void> _logging =
      Engine::Log::Listen([this](const Engine::LogLine& line) { log.push_back(line.text); });
};

TEST_F(StateTest, NothingIsLeftOfTheGameBefore) {
  auto game = app.assets.Get<CurrentGame>();
  EXPECT_TRUE(game->IsEmpty());
  game->Open({"one", "drafts", "world", "quest"});
  auto quest = std::make_shared<Quest>("quest");
  game->SetGameData(std::make_shared<GameData>(), {quest, std::make_shared<Quest>("other")});
  EXPECT_EQ(game->GetSelectedQuest(), quest);
  EXPECT_FALSE(game->IsQuestSelected(*game->Quests()[1]));
  game->SetCompletedTutorial(true);
  EXPECT_TRUE(game->HasCompletedTutorial());

  game->Open({"two", "public"});
  EXPECT_FALSE(game->IsLoaded());
  EXPECT_EQ(game->Opened().world, "");
  EXPECT_THAT(game->Quests(), IsEmpty());
  EXPECT_TRUE(game->IsQuestSelected(*quest)) << "where none is chosen, all count";
  EXPECT_FALSE(game->HasCompletedTutorial()) << "each game has its own";
}

TEST_F(StateTest, TheOverrideIsOpenedWhateverIsAskedFor) {
  auto game = app.assets.Get<CurrentGame>();
  Engine::FromValue(*game, Value::Map{{"useOverride", true},
                                      {"overrideGuid", "test"},
                                      {"overrideCollection", "public"},
                                      {"overrideWorld", "cave"},
                                      {"overrideQuest", "other"}});
  game->Open({.guid = "one", .world = "meadow", .quest = "quest", .startsAtFirstWorld = true});
  game->AddQuest(std::make_shared<Quest>("quest"));
  game->AddQuest(std::make_shared<Quest>("other"));
  const auto opened = [&] {
    return game->Guid() + " " + game->Collection() + " " + game->Opened().world + " " +
           game->GetSelectedQuest()->guid;
  };
  EXPECT_EQ(opened(), "test public cave other");
  EXPECT_FALSE(game->Opened().startsAtFirstWorld);
  EXPECT_FALSE(game->IsQuestSelected(*game->Quests()[0]));
  game->useOverride = false;
  EXPECT_EQ(opened(), "one drafts meadow quest");

  game->AddQuest(std::make_shared<Quest>("quest"));
  game->DeleteQuest("quest");
  ASSERT_EQ(game->Quests().size(), 1u);
  EXPECT_EQ(game->Quests()[0]->guid, "other");
}

TEST_F(StateTest, ATutorialCanBeForcedOnce) {
  auto game = app.assets.Get<CurrentGame>();
  game->Open({"one"});
  game->SetCompletedTutorial(true);
  game->SetForceTutorial(true);
  EXPECT_FALSE(game->HasCompletedTutorial());
  game->SetGameData(std::make_shared<GameData>(), {});
  EXPECT_TRUE(game->HasCompletedTutorial());
}

TEST_F(StateTest, TheFirstSignInResumesAllWhoWait) {
  auto user = app.assets.Get<CurrentUser>();
  std::vector<std::string> resumed;
  auto wait = [](std::shared_ptr<CurrentUser> awaited, std::vector<std::string>& names) -> Engine::Task<> {
    auto signedIn = awaited->SignedIn();
    co_await signedIn;
    names.push_back(awaited->user.username);
  };
  wait(user, resumed);
  wait(user, resumed);
  EXPECT_THAT(resumed, IsEmpty());
  UserData data;
  data.username = "ann";
  user->Initialize(data, true);
  data.username = "bob";
  user->Initialize(data, false);
  EXPECT_THAT(resumed, ElementsAre("ann", "ann"));
  EXPECT_EQ(user->user.username, "bob");
}

TEST_F(StateTest, GamesMoveToTheirPlaceInTheQueue) {
  struct Case {
    int from, to;
    const char* order;
  };
  const Case cases[] = {{0, 2, "BCAD"}, {3, 0, "DABC"}, {0, 1, "BACD"},  {1, 1, "ABCD"},
                        {0, 4, "BCDA"}, {0, 5, "ABCD"}, {0, -1, "ABCD"}, {4, 0, "ABCD"}};
  for (const Case& c : cases) {
    store->documents["app/gameQueue"]["list"] = Value::List{"A", "B", "C", "D"};
    auto queue = std::make_shared<CurrentGameQueue>();
    std::string seen;
    Engine::Trackable owner;
    queue->gameQueueChangedEvent->AddListener(owner, [&] { seen = queue->Queue().front(); });
    EXPECT_THROW(queue->Queue(), Engine::MissingObjectError);
    queue->Loaded().Result();
    queue->MoveGame(c.from, c.to);
    std::string order, stored;
    for (const auto& guid : queue->Queue()) order += guid;
    for (const Value& guid : store->documents["app/gameQueue"]["list"].AsList()) stored += guid.AsText();
    EXPECT_EQ(order, c.order) << c.from << " to " << c.to;
    EXPECT_EQ(stored, c.order);
    EXPECT_EQ(seen, order == "ABCD" && c.from != c.to ? "" : order.substr(0, 1)) << "as listeners see it";
  }
}

TEST_F(StateTest, AMissingQueueIsEmptyButAFailedReadIsAFailure) {
  auto queue = std::make_shared<CurrentGameQueue>();
  queue->Loaded().Result();
  EXPECT_THAT(queue->Queue(), IsEmpty());
  queue->EnqueueGame("A");
  queue->EnqueueGame("A");
  queue->RemoveGame("A");
  EXPECT_THAT(queue->Queue(), ElementsAre("A"));

  store->isOffline = true;
  auto offline = std::make_shared<CurrentGameQueue>();
  EXPECT_TRUE(offline->Loaded().HasFailed());
  store->isOffline = false;
  EXPECT_FALSE(offline->Loaded().HasFailed());
}

TEST_F(StateTest, TheGateFollowsTheStatusOfTheApp) {
  auto current = app.assets.Get<CurrentApp>();
  current->version = 3;
  Engine::Scene& scene = app.scenes.Active();
  Engine::SceneObject& block = scene.Create("block");
  Engine::SceneObject& update = scene.Create("update");
  block.SetActive(false);
  update.SetActive(false);
  auto& checker = scene.Create("gate").AddComponentWith<AppChecker>([&](AppChecker& gate) {
    gate.app = current;
    gate.blockCanvas = &block;
    gate.updateCanvas = &update;
  });
  app.RunFrame();
  EXPECT_EQ(log.size(), 1u) << "a missing document is logged, and shuts nobody out";
  EXPECT_FALSE(block.IsActive());
  log.clear();

  auto publish = [&](int version, Value isBlocked) {
    Value data;
    data["version"] = version;
    data["isBlocked"] = isBlocked;
    data["androidLink"] = "link" + std::to_string(version);
    store->Set(StorePath{"app", "app"}, data);
  };
  publish(3, true);
  EXPECT_TRUE(block.IsActive());
  EXPECT_FALSE(update.IsActive());
  EXPECT_EQ(current->androidLink, "link3");
  publish(4, false);
  EXPECT_FALSE(block.IsActive());
  EXPECT_TRUE(update.IsActive());
  EXPECT_THAT(log, ElementsAre("The app is blocked", "Version mismatch: you are on 3. App is on 4"));
  publish(3, false);
  EXPECT_TRUE(update.IsActive());
  publish(9, "malformed");
  EXPECT_EQ(current->androidLink, "link3");
  checker.SetEnabled(false);
  publish(3, true);
  EXPECT_FALSE(block.IsActive());
}

TEST_F(StateTest, DataFilesSetTheState) {
  const Engine::TemporaryFolder folder;
  Engine::Files::WriteText(folder.path / "state.json", R"({
    "SelectedBuildTarget/SelectedBuildTarget": {"target": "Single"},
    "SingleGameGuid/SingleGameGuid": {"guid": "only"},
    "CurrentApp/CurrentApp": {"version": 7},
    "VoidEvent/QueueChanged": {},
    "CurrentGameQueue/CurrentGameQueue": {"gameQueueChangedEvent": "VoidEvent/QueueChanged"},
    "AdvancedLoaderStrategy/AdvancedLoaderStrategy": {"hasPlayedKey": "played"},
    "LibraryCategoryID/Nature": {"displayName": "Nature"}})");
  RegisterFoundation(app.assets);
  RegisterDatabase(app.assets);
  app.assets.LoadFolder(folder.path);
  app.assets.Link();
  EXPECT_EQ(app.assets.Get<SelectedBuildTarget>()->target, KelboBuildTarget::Single);
  EXPECT_EQ(app.assets.Get<SingleGameGuid>()->guid, "only");
  EXPECT_EQ(app.assets.Get<CurrentApp>()->version, 7);
  EXPECT_EQ(app.assets.Get<CurrentGameQueue>()->gameQueueChangedEvent,
            app.assets.Get<VoidEvent>("QueueChanged"));
}

struct FirstNode : INode {
  std::string Label() const override { return "1"; }
  std::string Icon() const override { return ""; }
  std::string Flavor() const override { return ""; }
  State GetState() const override { return State::Default; }
  std::string GameGuid() const override { return "first game"; }
  std::string WorldGuid() const override { return "first world"; }
  std::string QuestGuid() const override { return ""; }
};

struct OneNode : INodeProvider {
  int selected = -1;
  std::vector<std::shared_ptr<INodeGroup>> Groups() override { return {}; }
  int NodeCount() const override { return 1; }
  int CurrentNodeIndex() const override { return 0; }
  int SelectedNodeIndex() const override { return selected; }
  void SelectNode(int index) override { selected = index; }
  void Advance() override {}
  std::shared_ptr<INode> GetSelectedNode() override { return GetNode(selected); }
  std::shared_ptr<INode> GetNode(int index) override {
    return index == 0 ? std::make_shared<FirstNode>() : nullptr;
  }
  int GetGroupIndex(int) override { return 0; }
  GameToOpen GameOf(const INode& node) override {
    return {node.GameGuid(), "public", node.WorldGuid(), node.QuestGuid()};
  }
};

class BootTest : public StateTest {
 protected:
  BootTest() {
    for (const char* path : {Scenes::Title, Scenes::Play}) app.scenes.Declare(path, [](Engine::Scene&) {});
    app.scenes.Declare(Scenes::Loader, [this](Engine::Scene& scene) {
      auto& loader = scene.Create("Loader").AddComponent<Loader>();
      loader.selectedTarget = target;
      loader.loaders = {{KelboBuildTarget::Player, app.assets.Get<SimpleLoaderStrategy>()},
                        {KelboBuildTarget::Single, single},
                        {KelboBuildTarget::Currency, advanced}};
      loader.sceneIndex = Scenes::TitleSceneIndex;
    });
    app.scenes.SetBuildIndices({Scenes::Loader, Scenes::Title});
    single->currentGame = advanced->currentGame = game;
    single->singleGameGuid = app.assets.Get<SingleGameGuid>();
    single->singleGameGuid->guid = "only game";
    single->singleGameGuid->worldGuid = "only world";
    advanced->provider = std::make_shared<OneNode>();
  }
  // Where the app is after a launch.
  std::string Launch(KelboBuildTarget kind) {
    target->target = kind;
    game->Open({"", "", "", "old quest"});
    app.scenes.Load(0);
    app.RunFrames(4);
    return app.scenes.Active().Path();
  }

  std::shared_ptr<SelectedBuildTarget> target = app.assets.Get<SelectedBuildTarget>();
  std::shared_ptr<CurrentGame> game = app.assets.Get<CurrentGame>();
  std::shared_ptr<SingleLoaderStrategy> single = app.assets.Get<SingleLoaderStrategy>();
  std::shared_ptr<AdvancedLoaderStrategy> advanced = app.assets.Get<AdvancedLoaderStrategy>();
};

TEST_F(BootTest, EachKindOfAppOpensItsFirstScene) {
  struct Case {
    KelboBuildTarget target;
    const char *firstScene, *firstGame, *secondScene, *secondGame;
  };
  const Case cases[] = {
      {KelboBuildTarget::Player, Scenes::Title, "", Scenes::Title, ""},
      {KelboBuildTarget::Single, Scenes::Title, "only game", Scenes::Title, "only game"},
      {KelboBuildTarget::Currency, Scenes::Play, "first game", Scenes::Title, ""},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(Launch(c.target), c.firstScene);
    EXPECT_EQ(game->Guid(), c.firstGame);
    if (!game->IsEmpty()) {
      EXPECT_EQ(game->Collection(), "public");
      EXPECT_EQ(game->Opened().quest, "");
      EXPECT_THAT(game->Opened().world, testing::EndsWith("world"));
    }
    EXPECT_EQ(Launch(c.target), c.secondScene);
    EXPECT_EQ(game->Guid(), c.secondGame);
  }
  EXPECT_THAT(log, IsEmpty());
}

TEST_F(BootTest, TheAppWaitsForTheCloudAndStaysWithoutIt) {
  Engine::CompletionSource<> ready;
  auto& cloud = app.AddSystem<CloudInitializer>(app, [&] { return ready.GetTask(); });
  EXPECT_EQ(Launch(KelboBuildTarget::Player), Scenes::Loader);
  ready.Set();
  app.RunFrames(2);
  EXPECT_EQ(app.scenes.Active().Path(), Scenes::Title);

  Engine::CompletionSource<> broken;
  broken.Fail(Engine::Error("no cloud"));
  cloud.checkAndFixTask = broken.GetTask();
  EXPECT_EQ(Launch(KelboBuildTarget::Player), Scenes::Loader);
  EXPECT_THAT(log, ElementsAre(testing::HasSubstr("no cloud")));
}

}  // namespace
}  // namespace Kelbo
