#include <benchmark/benchmark.h>

#include "Database/CurrentGame.h"
#include "Database/GameDataLoader.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Main/StartRuntime.h"
#include "Runtime/Bootstrapper.h"
#include "Runtime/GameLibrary.h"
#include "Storage/GameData.h"
#include "tests/Runtime/PlayGame.h"

namespace Kelbo {
namespace {

// A packed game with so many instances.
PackedGame MakeGame(const Property& script, int size) {
  auto game = std::make_shared<GameData>();
  game->guid = "crowd";
  auto content = std::make_shared<GameDataStore>();
  content->entities = {{{}, "thing", "coin", "Coin", {{{}, script.guid, {}}}}};
  auto level = std::make_shared<VoxelLevelData>();
  level->guid = "level";
  level->typeGuid = VoxelConversionStatics::VoxelLevelTypeGuid;
  content->levels = {level};
  WorldData& world = content->worlds.emplace_back();
  world.guid = "world";
  world.levelGuid = level->guid;
  for (int i = 0; i < size; ++i) {
    InstanceData& placed = world.instances.emplace_back();
    placed.guid = std::to_string(i);
    placed.entityGuid = "coin";
    placed.scale = Engine::Vector3::One;
    placed.isVisible = true;
  }
  return {game, content};
}

// From the loaded scene to the running game, the files included.
void StartFromTheLibraryWith1000Instances(benchmark::State& state) {
  Engine::App app;
  app.AddSystem<Engine::Input>(app);
  app.AddSystem<Engine::Audio>(app, Engine::Audio::Output::None);
  app.AddSystem<Engine::PhysicsWorld>(app);
  app.AddSystem<Engine::NavigationWorld>();
  StartRuntime(app);
  const auto script = app.assets.Declare<PropertyScript>("Script");
  app.assets.Declare<Entity>("Thing", [&](Entity& entity) {
    entity.guid = "thing";
    entity.AddProperty(script);
  });
  app.assets.Get<RuntimeLibrary>()->Initialize();
  auto library = app.assets.Get<GameLibrary>();
  const Engine::TemporaryFolder folder;
  library->folder = folder.path;
  library->Write(MakeGame(*script, 1000));
  app.assets.Get<CurrentGame>()->Open({"crowd", "public"});

  PlayObjects play;
  app.scenes.Declare("Play", [&](Engine::Scene& scene) {
    play = PlayObjects::Add(scene);
    play.AddLevelBuilder(scene.Create("Builder").AddComponent<BlankBuilder>());
    auto& bootstrapper = scene.Create("Bootstrapper").AddComponent<Bootstrapper>();
    bootstrapper.loadStrategies = {app.assets.Get<LocalLoadStrategy>()};
    bootstrapper.onDataProcessed.Add([&] { play.controller->Play(); });
  });
  for (auto _ : state) {
    app.scenes.Load("Play").Detach();
    do app.RunFrame();
    while (!play.controller || !play.controller->IsRunning());
  }
  state.counters["instances"] = double(play.stage->Instances().size());
}
BENCHMARK(StartFromTheLibraryWith1000Instances)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo
