#include <gmock/gmock.h>

#include "Database/GameDataLoader.h"
#include "Engine/Core/Json.h"
#include "Engine/Rendering/Texture.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/CurrentUser.h"
#include "Foundation/PlayedGame.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/StartRuntime.h"
#include "Storage/GameData.h"
#include "Storage/GameLibrary.h"
#include "Storage/GameValues.h"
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

// A program whose scene "Play" loads the current game and starts it.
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
    app.scenes.Declare("Play", [this](Engine::Scene& scene) { Build(scene); });

    UserData player;
    player.guid = Wait(host.accounts.SignInAnonymously()).id;
    app.assets.Get<CurrentUser>()->Initialize(player, true);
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
    bootstrapper.onDataProcessed.Add([this] {
      if (isLoaded) play.controller->Play();
    });
  }

  void Open(const std::string& guid, const std::string& collection = "public") {
    currentGame.SetGuid(guid, collection);
    isLoaded = false;
    app.scenes.Load("Play").Detach();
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

  std::vector<std::string> EntityNames() const {
    std::vector<std::string> names;
    for (const auto& [guid, entity] : library.entities) names.push_back(entity->entityName);
    return names;
  }
  std::vector<std::string> TakeLog() { return std::exchange(_log, {}); }

  Services::ServiceHost& host;
  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();
  CurrentGame& currentGame = *app.assets.Get<CurrentGame>();
  std::shared_ptr<PropertyScript> script;
  std::shared_ptr<Entity> prototype;
  PlayObjects play;
  Engine::Ref<PaintLoader> paint;
  bool isLoaded = false;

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
  currentGame.isStartingFromFirstLevel = true;
  Open(GameGuid);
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

}  // namespace
}  // namespace Kelbo
