#include <benchmark/benchmark.h>

#include "Builders/SideScrolling/SideScrollingLevelBuilder.h"
#include "Builders/TopDown/DefaultThemes.h"
#include "Builders/TopDown/TopDownLevelBuilder.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CurrentGame.h"
#include "Runtime/Levels.h"
#include "Runtime/NavigationRebuilder.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/GameData.h"

namespace Kelbo {
namespace {

// A level of 100,000 cells with all that looks for ways.
template <class Builder, class Level>
struct LargeLevel {
  Engine::App app;
  Engine::PhysicsWorld& physics = app.AddSystem<Engine::PhysicsWorld>(app);
  Engine::NavigationWorld& ways = app.AddSystem<Engine::NavigationWorld>();
  Builder* builder;

  template <class Fill>
  LargeLevel(const char* type, Fill fill) {
    RegisterLevelTypes(app.assets);
    TopDownLevelEditor::RegisterThemes(app.assets);
    VoxelLevelEditor::RegisterPieceSets(app.assets);
    app.assets.Get<CurrentGame>()->SetGameData(std::make_shared<GameData>(), {});
    const auto library = app.assets.Get<RuntimeLibrary>();
    auto level = std::make_shared<Level>();
    level->guid = "level";
    level->type = app.assets.Get<LevelType>(type);
    fill(*level);
    library->AddCustomRuntime(level);
    auto& scene = app.scenes.Active();
    auto& rooms = scene.Create("Rooms").template AddComponent<RoomManager>();
    builder = &scene.Create("Builder").template AddComponent<Builder>();
    rooms.levelBuilders = {builder};
    auto& rebuilder = scene.Create("Ways").template AddComponent<NavigationRebuilder>();
    rebuilder.surface = &rebuilder.Object().template AddComponent<Engine::NavigationSurface>();
    rebuilder.roomManager = &rooms;
    builder->onRebuild.Add([&] { rebuilder.RequestNavigationRebuild(); });
    WorldData world;
    world.guid = "world";
    world.levelGuid = "level";
    rooms.CreateWorlds({world});
    rooms.ReadFrom({world}, *library, "");
    rooms.RebuildLevel();
    app.RunFrame();
  }

  // Frames in which one cell changes, or none.
  void Edit(benchmark::State& state, Engine::Vector3 place) {
    int type = 1;
    for (auto _ : state) {
      if (state.range(0)) builder->SetPiece(place, type = 3 - type);
      app.RunFrame();
    }
  }
};

void EditVoxels(benchmark::State& state) {
  LargeLevel<VoxelLevelEditor::VoxelLevelBuilder, VoxelLevel> large("Voxel", [](VoxelLevel& level) {
    for (const Vector3Int& cell : Vector3IntUtils::Range({-80, -4, -80}, {79, -1, 79}))
      level.voxels.Set(cell, 1);
  });
  large.Edit(state, {5.5f, -0.5f, 5.5f});
}
BENCHMARK(EditVoxels)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void EditTopDown(benchmark::State& state) {
  LargeLevel<TopDownLevelEditor::TopDownLevelBuilder, TopDownLevel> large("TopDown", [](TopDownLevel& level) {
    for (const Vector2Int& cell : Vector2IntUtils::Range({-158, -158}, {158, 158})) level.tiles.Set(cell, 1);
  });
  large.Edit(state, {5, 0, 5});
}
BENCHMARK(EditTopDown)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void EditSideScrolling(benchmark::State& state) {
  LargeLevel<SideScrollingLevelEditor::SideScrollingLevelBuilder, SideScrollingLevel> large(
      "SideScrolling", [](SideScrollingLevel& level) {
        for (const Vector2Int& cell : Vector2IntUtils::Range({-500, -50}, {500, 50}))
          level.tiles.Set(cell, 1);
      });
  large.Edit(state, {5, 5.5f, 0});
}
BENCHMARK(EditSideScrolling)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo
