#include <gmock/gmock.h>

#include <set>

#include "Builders/Voxel/PieceSet.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Database/CurrentGame.h"
#include "Database/CurrentUser.h"
#include "Database/GameDataLoader.h"
#include "Database/PlayedGame.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Scenes.h"
#include "Main/StartRuntime.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/GameDataDownloader.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/Model.h"
#include "Runtime/ModelFactory.h"
#include "Runtime/PlayMode.h"
#include "Runtime/SaveManager.h"
#include "Runtime/TestGamesLoadable.h"
#include "Services/FileStore.h"
#include "Storage/GameData.h"
#include "Storage/GameValues.h"
#include "Tables/ColorLibrary.h"
#include "tests/Runtime/PlayGame.h"
#include "tests/Services/TestHost.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr const char* GameGuid = "11111111-0000-4000-8000-000000000001";

// Keeps what it is given.
class PaintLoader final : public Engine::Component, public ICustomBlockLoader, public ICustomSpriteLoader {
 public:
  Engine::Task<> LoadBlocks() override { return Take("blocks from the cloud"); }
  Engine::Task<> LoadSprites() override { return Take("sprites from the cloud"); }
  void LoadLocalBlocks(PackedGame::Textures textures) override {
    for (const auto& texture : textures) taken.push_back("block " + texture->name);
  }
  void LoadLocalSprites(const std::vector<CustomSpriteData>& sprites,
                        PackedGame::Textures textures) override {
    for (const auto& sprite : sprites) taken.push_back("sprite " + sprite.title);
    for (const auto& texture : textures) taken.push_back("sheet " + texture->name);
  }
  std::vector<std::string> taken;

 private:
  Engine::Task<> Take(const char* what) {
    taken.push_back(what);
    return Engine::FinishedTask();
  }
};

// A program whose playing scene loads the current game and starts it.
class LoadingTest : public Services::ServiceTest {
 protected:
  LoadingTest() : host(Services::ServiceHost::AddTo(app, {folder.string()})) {
    behaviours = {};
    app.AddSystem<Engine::Input>(app);
    app.AddSystem<Engine::Audio>(app, Engine::Audio::Output::None);
    app.AddSystem<Engine::PhysicsWorld>(app);
    app.AddSystem<Engine::NavigationWorld>();
    StartRuntime(app);
    script = app.assets.Declare<PropertyScript>("Script");
    prototype = Declare("Thing", "thing");
    library.defaultWorldPrototypes = {Declare("Weather", "weather")};
    library.Initialize();
    app.assets.Get<GameLibrary>()->folder = (folder / "library").string();
    app.scenes.Declare(Scenes::PlayLevel, [this](Engine::Scene& scene) { Build(scene); });

    UserData user;
    user.guid = player = Wait(host.accounts.SignInAnonymously()).id;
    app.assets.Get<CurrentUser>()->Initialize(user, true);
  }

  std::shared_ptr<Entity> Declare(const char* name, const char* guid) {
    return app.assets.Declare<Entity>(name, [&](Entity& entity) {
      entity.guid = guid;
      entity.entityName = name;
      entity.AddProperty(script);
    });
  }

  void Build(Engine::Scene& scene) {
    play = PlayObjects::Add(scene);
    play.AddLevelBuilder(scene.Create("Builder").AddComponent<BlankBuilder>());
    auto& bootstrapper = scene.Create("Bootstrapper").AddComponent<Bootstrapper>();
    paint = &bootstrapper.Object().AddComponent<PaintLoader>();
    bootstrapper.loadStrategies = {app.assets.Get<LocalLoadStrategy>(), app.assets.Get<RemoteLoadStrategy>()};
    bootstrapper.helpers = {nullptr, paint, paint};
    bootstrapper.onDataLoaded.Add([this] { isLoaded = true; });
    bootstrapper.onLoadFailed.Add([this](const auto&) { hasFailed = true; });
    bootstrapper.onDataProcessed.Add([this] {
      if (isLoaded && playsAtOnce) play.controller->Play();
    });
  }

  void Open(const std::string& guid, const std::string& collection = "public") {
    Open(GameToOpen{guid, collection});
  }
  void Open(const GameToOpen& game) {
    currentGame.Open(game);
    isLoaded = false;
    app.scenes.Load(Scenes::PlayLevel).Detach();
    RunUntil([&] { return isLoaded; });
  }

  // Things whose records name what stands behind them in the lists.
  PackedGame MakeGame() const {
    auto game = std::make_shared<GameData>();
    game->guid = GameGuid;
    game->title = "Hill";
    game->createdAt = Engine::DateTime::UtcNow();
    auto content = std::make_shared<GameDataStore>();
    EntityData coin{{}, prototype->guid, "coin", "Coin"};
    coin.properties = {{{}, script->guid, {}}, {{}, "jump", {}}};
    EntityData hero{{}, prototype->guid, "hero", "Hero"};
    hero.properties = {{{}, app.assets.Get<PropertyTagPlayer>()->guid, {}}};
    EntityData rules{{}, prototype->guid, "game", "Game"};
    rules.properties = {{{}, app.assets.Get<PropertyTagGame>()->guid, {}}};
    content->entities = {coin, hero, rules};
    RuleData rule;
    rule.guid = "jump";
    rule.name = "Jump";
    rule.parameterTypes = {"strength"};
    content->rules = {rule};
    ParameterTypeData type;
    type.guid = "strength";
    type.displayName = "Strength";
    type.prototypeGuid = library.parameterTypePrototypes[0]->guid;
    content->paramTypes = {type};
    for (const char* name : {"cave", "meadow"}) {
      auto level = std::make_shared<VoxelLevelData>();
      level->guid = std::string("level of ") + name;
      level->typeGuid = VoxelConversionStatics::VoxelLevelTypeGuid;
      level->voxels.voxels = {{Engine::Vector3Int(1, 2, 3), 7}};
      level->horizon.guid = VoxelConversionStatics::NoHorizonGuid;
      content->levels.push_back(level);
      WorldData& world = content->worlds.emplace_back();
      world.guid = name;
      world.levelGuid = level->guid;
      world.position = Engine::Vector2Int(name == std::string("cave"), 0);
      for (const char* entity : {"coin", "hero"}) {
        InstanceData& placed = world.instances.emplace_back();
        placed.guid = placed.name = std::string(entity) + " in " + name;
        placed.entityGuid = entity;
        placed.scale = Engine::Vector3::One;
        placed.isVisible = true;
      }
    }
    content->view.emplace();
    return {game, content};
  }

  void Publish(const std::shared_ptr<GameData>& draft) {
    const auto content = std::make_shared<GameDataStore>(SaveManager::CopyContent(library, *play.rooms));
    Wait(SaveManager::PublishGame(draft, content));
  }

  std::vector<std::string> EntityNames() const {
    std::vector<std::string> names;
    for (const auto& [guid, entity] : library.entities) names.push_back(entity->entityName);
    return names;
  }
  std::vector<std::string> TakeLog() { return std::exchange(_log, {}); }

  static std::shared_ptr<Quest> MakeQuest(const char* guid, const char* name) {
    auto quest = std::make_shared<Quest>(guid);
    quest->name = name;
    return quest;
  }

  Services::ServiceHost& host;
  std::string player;
  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();
  CurrentGame& currentGame = *app.assets.Get<CurrentGame>();
  std::shared_ptr<PropertyScript> script;
  std::shared_ptr<Entity> prototype;
  PlayObjects play;
  Engine::Ref<PaintLoader> paint;
  bool isLoaded = false;
  bool hasFailed = false;
  bool playsAtOnce = true;

 private:
  std::vector<std::string> _log;
  std::shared_ptr<void> _listener = Engine::Log::Listen([this](const Engine::LogLine& line) {
    if (line.level != Engine::LogLevel::Info) _log.push_back(line.text);
  });
};

TEST_F(LoadingTest, AGameOfTheLibraryOpensAndPlays) {
  auto texture = std::make_shared<Engine::Texture>(4, 4, Engine::Color32{1, 2, 3, 255});
  texture->name = "brick";
  PackedGame packed = MakeGame();
  packed.quests = {{{}, "b", "Second"}, {{}, "a", "First"}};
  packed.blocks = packed.spriteTextures = {texture};
  packed.sprites = {{{}, "s", "", "Cat"}};
  auto gameLibrary = app.assets.Get<GameLibrary>();
  gameLibrary->Write(packed);
  gameLibrary->Write(packed);

  host.SetOffline(true);
  GameToOpen choice{GameGuid, "public"};
  choice.startsAtFirstWorld = true;
  Open(choice);
  EXPECT_THAT(TakeLog(), IsEmpty());
  EXPECT_EQ(currentGame.GetGameData()->title, "Hill");
  ASSERT_EQ(currentGame.Quests().size(), 2u);
  EXPECT_EQ(currentGame.Quests()[0]->name, "First");
  EXPECT_THAT(paint->taken, ElementsAre("block brick", "sprite Cat", "sheet brick"));
  EXPECT_EQ(gameLibrary->GetBoxArt(GameGuid), nullptr);
  EXPECT_THAT(EntityNames(), ElementsAre("Coin", "Hero", "Game", "Weather_0"));
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "meadow");
  EXPECT_TRUE(play.controller->IsRunning());
  EXPECT_TRUE(play.stage->GetInstanceByGuid("hero in meadow"));
}

TEST_F(LoadingTest, WhateverIsThePlayerTakesThePlaceOfTheDefaultOne) {
  auto defaultHero = Declare("Default hero", "default hero");
  defaultHero->AddProperty(app.assets.Get<PropertyTagPlayer>());
  library.defaultWorldPrototypes.push_back(defaultHero);
  library.Initialize();
  app.assets.Get<GameLibrary>()->Write(MakeGame());
  Open(GameGuid);
  EXPECT_THAT(EntityNames(), ElementsAre("Coin", "Hero", "Game", "Weather_0"));
  EXPECT_TRUE(play.controller->IsRunning());
}

TEST_F(LoadingTest, AFailedLoadIsTold) {
  host.SetOffline(true);
  currentGame.Open({"elsewhere", "public"});
  app.scenes.Load(Scenes::PlayLevel).Detach();
  RunUntil([&] { return hasFailed; });
  EXPECT_FALSE(isLoaded);
  EXPECT_EQ(play.controller->GetState(), RunState::Idle);
}

// Documents by GUID.
std::map<std::string, std::string> ToTexts(const GameDataStore& content) {
  std::map<std::string, std::string> texts;
  const auto add = [&](const auto& records) {
    for (const auto& record : records)
      texts[record.guid] = Engine::Json::Write(Engine::ToValue(record), true);
  };
  add(content.rules);
  add(content.entities);
  add(content.models);
  add(content.worlds);
  add(content.paramTypes);
  for (const auto& level : content.levels)
    texts[level->guid] = Engine::Json::Write(level->ToDocument(), true);
  texts["View"] = Engine::Json::Write(Engine::ToValue(*content.view));
  return texts;
}

TEST_F(LoadingTest, APublishedGameOpensWithTheSameDocuments) {
  PackedGame packed = MakeGame();
  ModelData model;
  model.guid = "model";
  auto content = std::make_shared<GameDataStore>(*packed.content);
  content->models = {model};
  packed.content = content;
  app.assets.Get<GameLibrary>()->Write(packed);
  Open(GameGuid);
  // What running rules remember is no part of the game.
  auto memory = std::make_shared<NumberParameterType>();
  memory->guid = "memory";
  library.AddCustomRuntime(memory);
  const auto saved = ToTexts(SaveManager::CopyContent(library, *play.rooms));
  EXPECT_EQ(saved.size(), 12u);

  auto draft = currentGame.GetGameData();
  draft->guid = "published";
  draft->userId = player;
  Publish(draft);
  EXPECT_TRUE(draft->isPublished);
  for (const char* collection : {"public", "drafts"}) {
    Open("published", collection);
    EXPECT_EQ(currentGame.GetGameData()->title, "Hill");
    EXPECT_EQ(ToTexts(SaveManager::CopyContent(library, *play.rooms)), saved);
    EXPECT_THAT(paint->taken, ElementsAre("blocks from the cloud", "sprites from the cloud"));
    EXPECT_TRUE(play.stage->GetInstanceByGuid("hero in meadow")) << "the first on the map";
  }
  EXPECT_THAT(TakeLog(), IsEmpty());
}

// What is wrong with one record neither keeps the game from opening nor is lost.
TEST_F(LoadingTest, AGameWithBadRecordsOpensAndKeepsThem) {
  const auto games = app.assets.Get<GameLibrary>();
  games->Write(MakeGame());
  const std::string path = games->folder + "/GameDataStore/" + GameGuid + ".txt";
  Engine::Value document = Engine::Json::Parse(Engine::Files::ReadText(path));
  document["entities"].AsList().push_back(Services::Map({{"guid", "odd entity"}, {"properties", 5}}));
  document["entities"].AsList().push_back(
      Services::Map({{"guid", "odd base"}, {"baseGuid", library.parameterTypePrototypes[0]->guid}}));
  document["worlds"].AsList()[1]["instances"].AsList().push_back(Services::Map({{"rotation", "sideways"}}));
  document["levels"].AsList()[0]["voxels"] = "many";  // of the cave, which goes with it
  document["rules"].AsList().push_back("no rule");
  const Engine::Value meadow = document["worlds"].AsList()[1];
  document["worlds"].AsList().push_back(meadow);  // which there is already
  Engine::Files::WriteText(path, Engine::Json::Write(document));
  const std::string gamePath = games->folder + "/GameData/" + GameGuid + ".txt";
  Engine::Value game = Engine::Json::Parse(Engine::Files::ReadText(gamePath));
  game["playCount"] = "3";
  game["teaser"] = nullptr;
  Engine::Files::WriteText(gamePath, Engine::Json::Write(game));
  const std::string quests = games->folder + "/Quests/" + GameGuid;
  Engine::Files::WriteText(quests + "/bad.txt", R"({"guid": "bad", "target": "many"})");
  Engine::Files::WriteText(quests + "/good.txt", R"({"guid": "good", "target": 3})");

  for (int round = 0; round < 2; ++round) {
    Open(GameGuid);
    EXPECT_EQ(currentGame.GetGameData()->title, "Hill");
    EXPECT_EQ(play.rooms->GetWorlds().size(), 1u);
    EXPECT_EQ(currentGame.Quests().size(), round ? 0u : 1u);
    EXPECT_TRUE(play.stage->GetInstanceByGuid("hero in meadow"));
    const auto content = std::make_shared<GameDataStore>(SaveManager::CopyContent(library, *play.rooms));
    std::vector<std::string> kept;
    for (const UnreadRecord& record : content->unread) kept.push_back(record.part + " " + record.guid);
    EXPECT_THAT(kept, testing::UnorderedElementsAre("entities odd entity", "levels level of cave", "rules ",
                                                    "rooms cave"));
    games->Write({currentGame.GetGameData(), content});
    EXPECT_THAT(Engine::Files::ReadText(path), testing::HasSubstr(R"({"rotation":"sideways"})"));
  }
}

// Each instance has copies of the values of its kind, which would fill the memory.
TEST_F(LoadingTest, AThousandOfAHugeKindDoNotAllAppear) {
  PackedGame packed = MakeGame();
  GameDataStore content = *packed.content;
  content.entities[0].name = std::string(100'000, 'x');
  for (WorldData& world : content.worlds) {
    const InstanceData coin = world.instances[0];
    for (int i = 0; i < 1000; ++i) {
      world.instances.push_back(coin);
      world.instances.back().guid += std::to_string(i);
    }
  }
  packed.content = std::make_shared<GameDataStore>(content);
  app.assets.Get<GameLibrary>()->Write(packed);
  Open(GameGuid);
  const auto& instances = play.stage->Instances();
  const auto coins =
      std::ranges::count_if(instances, [](const auto& each) { return each->GetEntity().guid == "coin"; });
  EXPECT_GT(coins, 5);
  EXPECT_LT(coins, 400);
  EXPECT_TRUE(play.controller->IsRunning());
  // The game itself stays as it is.
  EXPECT_EQ(SaveManager::CopyContent(library, *play.rooms).worlds[0].instances.size(), 1002u);
}

TEST_F(LoadingTest, ASaveThatFailsLeavesTheOldGameWhole) {
  app.assets.Get<GameLibrary>()->Write(MakeGame());
  Open(GameGuid);
  const auto game = currentGame.GetGameData();
  game->guid = "draft";
  game->userId = player;
  const auto save = [&] {
    return SaveManager::SaveEverything(game, SaveManager::CopyContent(library, *play.rooms), "drafts");
  };
  Wait(save());
  game->title = "New";
  library.entities.GetByGuid("coin")->entityName = std::string(20u << 20, 'x');  // more than a document holds
  EXPECT_THROW(Wait(save()), Services::ServiceError);
  EXPECT_EQ(Wait(GameDataLoader::RetrieveGameData("draft", "drafts"))->title, "Hill");
}

// From the library over a win, a restart, a checkpoint and a portal to the public.
TEST_F(LoadingTest, AGameGoesAllTheWay) {
  RuleWriter rules(app.assets);
  library.Initialize();
  PackedGame packed = MakeGame();
  app.assets.Get<GameLibrary>()->Write(packed);
  Open(GameGuid);
  const auto addRule = [&](const char* entity, const char* page) {
    const auto rule = rules.NewRule(page);
    library.AddCustomRuntime(rule);
    library.entities.GetByGuid(entity)->AddProperty(rule);
  };
  addRule("coin", R"(
    if true once
      report game time
    end
    if ( game number_of object:coin ) < 4
      game create_at vector:5,0,0 object:coin
    end)");
  addRule("hero", R"(
    if true once
      report 'born'
    end
    report 'a'
    wait 1
    report 'b')");
  addRule("hero", R"(
    if ( ( game game_value 'goal' ) = 1 ) once
      game win
    end)");
  const auto link = std::make_shared<PortalLinkData>();
  *link = {"link", "meadow", "coin in meadow", "cave", "coin in cave", true};
  const auto coins = library.entities.GetByGuid("coin");
  script->links.In(*coins->GetPropertyState<PropertyScript>()).Get()->Add(link);
  packed.content = std::make_shared<GameDataStore>(SaveManager::CopyContent(library, *play.rooms));
  app.assets.Get<GameLibrary>()->Write(packed);

  const auto run = [&](int frames) {
    rules.reported.clear();
    app.RunFrames(frames);
    return rules.reported;
  };
  rules.reported.clear();
  Open(GameGuid);
  GameController& controller = *play.controller;
  if (controller.GetGame().elapsedTime == 0) app.RunFrame();
  // A chain of new instances runs in the first frame.
  const std::string start = "0.01666667 born a 0.01666667 0.01666667 0.01666667 ";
  EXPECT_EQ(rules.reported, start);

  int wins = 0;
  controller.onGameWon.Add([&] { ++wins; });
  app.assets.Get<GameValues>()->SetValue("goal", 1);
  run(3);
  EXPECT_EQ(wins, 1);
  controller.SetEndOfFrameAction(EndOfFrameAction::Restart);
  app.RunFrame();
  EXPECT_EQ(run(1), start);
  EXPECT_EQ(controller.GetResult(), Result::InProgress);

  run(30);
  controller.SetEndOfFrameAction(EndOfFrameAction::SaveCheckpoint);
  EXPECT_EQ(run(45), "b a ");
  controller.LoseGameOrLoadCheckpoint();
  app.RunFrame();
  EXPECT_EQ(run(20), "");
  EXPECT_EQ(run(20), "b a ");

  const Entity& coin = *library.entities.GetByGuid("coin");
  controller.EnterPortal("coin in meadow", coin);
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "cave");
  run(70);
  controller.EnterPortal("coin in cave", coin);
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "meadow");
  run(1);
  EXPECT_EQ(play.stage->GetInstanceCount(coin), 4);
  EXPECT_EQ(wins, 1);

  // Editors publish what nobody played yet.
  playsAtOnce = false;
  Open(GameGuid);
  const auto saved = ToTexts(SaveManager::CopyContent(library, *play.rooms));
  const auto draft = currentGame.GetGameData();
  draft->guid = "published";
  draft->userId = player;
  Publish(draft);
  Open("published");
  EXPECT_EQ(ToTexts(SaveManager::CopyContent(library, *play.rooms)), saved);
  play.controller->Play();
  EXPECT_EQ(run(1), start);
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(LoadingTest, PublishedGamesGoIntoTheLibraryWithTheirPictures) {
  Open("mine", "drafts");
  auto draft = currentGame.GetGameData();
  draft->title = "Hill";
  draft->blocks = {"brick", "unpainted", app.assets.All<VoxelLevelEditor::PieceSet>()[0]->guid};
  Publish(draft);
  auto server = ServiceTest::Open("server", true);
  Services::WriteBatch blocks;
  for (const char* guid : {"brick", "unpainted"})
    blocks.Set({"blocks", guid}, Services::Map({{"guid", guid}}));
  Wait(server->documents.Commit(std::move(blocks)));
  const Engine::Texture red(2, 2, Engine::Color32{255, 0, 0, 255});
  Wait(server->files.Upload("blocktextures/brick.png", Engine::ImageFile::EncodePng(red)));

  const PackedGame packed = Wait(GameDataDownloader::Download("mine"));
  const auto gameLibrary = app.assets.Get<GameLibrary>();
  gameLibrary->Write(packed);
  EXPECT_EQ(gameLibrary->GetGameData("mine")->title, "Hill");
  const auto textures = gameLibrary->GetBlocks("mine");
  ASSERT_EQ(textures.size(), 1u);
  EXPECT_EQ(textures[0]->name, "brick");
  EXPECT_EQ(textures[0]->GetPixel(1, 1), red.GetPixel(1, 1));
  EXPECT_THROW(Wait(GameDataDownloader::Download("unknown")), Engine::MissingKeyError);
}

TEST_F(LoadingTest, PublishingAgainKeepsWhatPlayersGaveTheGame) {
  Open("mine", "drafts");
  auto draft = currentGame.GetGameData();
  EXPECT_EQ(draft->userId, player);
  draft->title = "Hill";
  const auto rule = library.rulePrototype->Clone();
  library.AddCustomRuntime(rule);
  Publish(draft);
  Wait(SaveManager::PublishQuests("mine", {MakeQuest("a", "Old"), MakeQuest("b", "Gone")}));
  auto server = ServiceTest::Open("server", true);
  Services::WriteBatch counted;
  counted.Merge({"public", "mine"}, Services::Map({{"playCount", 5}}));
  Wait(server->documents.Commit(std::move(counted)));

  draft->title = "Mountain";
  library.RemoveCustomRuntime(rule->guid);
  Publish(draft);
  Wait(SaveManager::PublishQuests("mine", {MakeQuest("a", "New")}));
  Open("mine", "public");
  EXPECT_EQ(currentGame.GetGameData()->title, "Mountain");
  EXPECT_EQ(currentGame.GetGameData()->playCount, 5);
  EXPECT_FALSE(library.ContainsRuntime(rule->guid));
  ASSERT_EQ(currentGame.Quests().size(), 1u);
  EXPECT_EQ(currentGame.Quests()[0]->name, "New");
}

TEST_F(LoadingTest, AGameThatCannotBeReadIsNoNewGame) {
  app.assets.Get<GameValues>()->SetValue("lives", 3);
  Open("mine", "drafts");
  EXPECT_EQ(app.assets.Get<GameValues>()->GetValue("lives"), 0);
  TakeLog();
  host.SetOffline(true);
  currentGame.Open({"mine", "drafts"});
  isLoaded = false;
  app.scenes.Load(Scenes::PlayLevel).Detach();
  std::vector<std::string> log;
  RunUntil([&] { return !(log = TakeLog()).empty(); });
  app.RunFrames(3);
  EXPECT_FALSE(isLoaded);
  EXPECT_FALSE(currentGame.IsLoaded());
}

TEST_F(LoadingTest, CopiedWorldsShareNoGuids) {
  PackedGame packed = MakeGame();
  auto content = std::make_shared<GameDataStore>(*packed.content);
  packed.content = content;
  auto side = std::make_shared<SideScrollingLevelData>();
  side->guid = "side";
  side->typeGuid = app.assets.Get<LevelType>("SideScrolling")->guid;
  side->tiles.tiles = {{Engine::Vector2Int(4, 5), 1}};
  content->levels.push_back(side);
  content->entities.push_back({{}, prototype->guid, "sky", "Sky", {{{}, script->guid, {}}}});
  content->worlds[1].entityGuid = "sky";
  content->worlds[1].levelGuid = "side";
  content->worlds[1].instances[1].entityGuid = "sky";
  // A damaged one has no thing of its own.
  content->worlds.push_back(content->worlds[1]);
  content->worlds.back().guid = "bare";
  content->worlds.back().entityGuid = "";
  content->worlds.back().position = Engine::Vector2Int(7, 7);
  app.assets.Get<GameLibrary>()->Write(packed);
  GameToOpen choice{GameGuid, "public"};
  choice.world = "cave";
  Open(choice);

  const World& hill = *play.rooms->GetWorld("meadow");
  const auto plain = SaveManager::CloneWorld(hill, *play.rooms, library);
  const auto blocks = SaveManager::CloneWorldToVoxelWorld(hill, *play.rooms, library);
  std::set<std::string> guids;
  for (const World* world : std::vector<const World*>{&hill, plain.get(), blocks.get()})
    for (const auto& guid : {world->Guid(), world->Level()->guid, world->WorldEntity()->guid,
                             world->Descriptors().front().Guid()})
      EXPECT_TRUE(guids.insert(guid).second) << guid;
  ASSERT_EQ(plain->Descriptors().size(), 1u);
  EXPECT_EQ(plain->Level()->type, hill.Level()->type);
  EXPECT_EQ(plain->CameraEntity(), nullptr);
  EXPECT_EQ(blocks->Descriptors().front().info.position, Engine::Vector3(0.5f, 0, 0.5f));
  EXPECT_EQ(dynamic_cast<VoxelLevel&>(*blocks->Level()).voxels.Get({4, 5, 0}), 1);
  EXPECT_EQ(blocks->WorldEntity()->Prototype()->guid, SaveManager::VoxelWorldEntityGuid);
  const World& bare = *play.rooms->GetWorld("bare");
  EXPECT_FALSE(SaveManager::CloneWorldToVoxelWorld(bare, *play.rooms, library)->WorldEntity());
}

// Counts its blocks, and is where players get home from.
class Shell final : public Engine::Component, public ILoadingOverlay, public IGamePlayUI {
 public:
  std::shared_ptr<void> CreateLoadingBlock(const std::string& text) override {
    shown = text;
    return std::shared_ptr<void>(nullptr, [this](void*) { shown.clear(); });
  }
  void OnExitClicked() override { exits += onExit(); }
  std::string shown;
  std::function<bool()> onExit;
  int exits = 0;
};

TEST_F(LoadingTest, PlayersComeAndGo) {
  PackedGame packed = MakeGame();
  packed.quests = {{{}, "a", "First"}};
  app.assets.Get<GameLibrary>()->Write(packed);
  Engine::SceneObject& object = app.scenes.Active().Create("Shell");
  object.SurviveLoads();
  auto& shell = object.AddComponent<Shell>();
  const auto opening = PlaymodeController::PlayGame({GameGuid, "public"}, &shell);
  EXPECT_EQ(shell.shown, "Loading");
  Wait(opening);
  EXPECT_EQ(shell.shown, "");
  RunUntil([&] { return isLoaded; });

  play.controller->GetGame().SetTimeScale(3);
  play.controller->SetPaused(true);
  shell.onExit = [&] { return play.controller->IsRunning() && app.clock.timeScale == 1; };
  auto& exit = object.AddComponent<ExitGame>();
  exit.gamePlayUI = &shell;
  exit.Exit(ExitGameContext::Pause);
  EXPECT_EQ(shell.exits, 1);
}

TEST_F(LoadingTest, WithoutAFirstWorldTheChosenOneOpens) {
  PackedGame game = MakeGame();
  const auto content = std::make_shared<GameDataStore>(*game.content);
  for (WorldData& world : content->worlds) world.position.y = 2;
  game.content = content;
  app.assets.Get<GameLibrary>()->Write(game);
  Open({.guid = GameGuid, .collection = "public", .world = "cave", .startsAtFirstWorld = true});
  EXPECT_THAT(TakeLog(), ElementsAre("Could not find (0,0) world!"));
  EXPECT_EQ(play.rooms->CurrentWorld()->Guid(), "cave");
}

TEST_F(LoadingTest, TheHarnessRefusesToTryOneGameForAll) {
  currentGame.useOverride = true;
  currentGame.overrideGuid = GameGuid;
  app.scenes.Active().Create("Harness").AddComponent<TestGamesLoadable>().machines = {{"One", GameGuid, ""}};
  app.RunFrames(3);
  EXPECT_THAT(TakeLog(), ElementsAre("Please disable CurrentaGame.UseOverride!"));
  EXPECT_NE(app.scenes.Active().Path(), Scenes::PlayLevel);
}

TEST_F(LoadingTest, TheHarnessStopsAtTheFirstGameWithErrors) {
  app.assets.Get<GameLibrary>()->Write(MakeGame());
  behaviours.onStart["Coin"] = [](Instance&, Game&) { Engine::Log::Error("harmless: no wind"); };
  std::vector<std::string> lines;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) { lines.push_back(line.text); });
  auto& harness = app.scenes.Active().Create("Harness").AddComponent<TestGamesLoadable>();
  harness.machines = {{"One", GameGuid, "cave"}, {"Two", "unknown", ""}, {"Three", GameGuid, ""}};
  harness.allowedErrors = {"harmless"};
  harness.playDuration = 1;
  RunUntil([&] { return !lines.empty() && lines.back().starts_with("All tests finished"); });
  EXPECT_THAT(lines,
              testing::IsSupersetOf({"Machines: 3 One,Two,Three", "Test machine: One", "Hill test finished.",
                                     "Test machine: Two", "All tests finished: ERROR"}));
  EXPECT_THAT(lines, testing::Not(testing::Contains("Test machine: Three")));
}

class Block final : public Engine::Component, public IResizable {
 public:
  void SetSize(Engine::Vector3 newSize, Engine::Vector3, const std::string&) override { size = newSize; }
  Engine::Vector3 size;
};

TEST_F(LoadingTest, PublicModelsAreRendered) {
  const auto cube = app.assets.Declare<ShapeType>("Cube", [](ShapeType& type) {
    type.guid = "cube";
    type.model = std::make_shared<Engine::Template>("Cube", [](Engine::SceneObject& object) {
      object.AddChild("Body").AddComponent<Block>();
      object.AddComponent<Engine::MeshRenderer>();
    });
  });
  library.Initialize();
  Model model;
  model.guid = "tower";
  for (float height : {1.0f, 2.0f}) {
    auto shape = std::make_shared<Shape>();
    shape->guid = std::to_string(height);
    shape->shapeType = cube;
    shape->color = std::make_shared<ColorData>(Engine::Color(1, 0.5f, 0));
    shape->position = {0, height, 0};
    shape->size = {1, height, 1};
    model.AddShape(shape);
  }
  Wait(ModelSaveLoadManager::Save(model));
  EXPECT_EQ(Wait(ModelSaveLoadManager::GetLibrary()).size(), 1u);
  const auto loaded = Wait(ModelSaveLoadManager::Load("tower"));
  EXPECT_THROW(Wait(ModelSaveLoadManager::Load("unknown")), Engine::MissingKeyError);

  Engine::SceneObject& container = app.scenes.Active().Create("Container");
  ModelFactory::Render(*loaded, container);
  const auto objects = ModelFactory::Render(*loaded, container);
  app.RunFrame();
  ASSERT_EQ(container.Children().size(), 2u);
  EXPECT_EQ(objects[1]->transform.LocalPosition().y, 2);
  EXPECT_EQ(objects[1]->GetInChildren<Block>()->size.y, 2);
  ModelFactory::SetTint({0.5f, 0.5f, 1}, *loaded, objects);
  const Engine::Color shown =
      objects[0]->GetComponent<Engine::MeshRenderer>()->overrides.GetColor("_BaseColor");
  EXPECT_NEAR(shown.r, 0.5f, 0.01f);
  EXPECT_NEAR(shown.g, 0.25f, 0.01f);
}

}  // namespace
}  // namespace Kelbo
