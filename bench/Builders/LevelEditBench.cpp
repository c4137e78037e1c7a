#include <benchmark/benchmark.h>

#include <ctime>

#include "Builders/RegisterLevels.h"
#include "Builders/SideScrolling/SideScrollingLevel.h"
#include "Builders/SideScrolling/SideScrollingLevelBuilder.h"
#include "Builders/TopDown/DefaultThemes.h"
#include "Builders/TopDown/TopDownLevel.h"
#include "Builders/TopDown/TopDownLevelBuilder.h"
#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Random.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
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
  // The processor's seconds for the longest frame in which it comes, for its ways, and for leaving it.
  void Renew(benchmark::State& state) {
    const auto secondsOf = [](auto step) {
      const std::clock_t start = std::clock();
      step();
      return double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    bool isComing = true;
    builder->onRebuild.Add([&] { isComing = true; });
    for (auto _ : state) {
      double longest = 0;
      while (std::exchange(isComing, false)) longest = std::max(longest, secondsOf([&] { app.RunFrame(); }));
      state.counters["frame"] = longest;
      state.counters["ways"] = secondsOf([&] { ways.surfaces[0]->Rebuild(); });
      state.counters["leave"] = secondsOf([&] {
        builder->Clear();
        app.RunFrame();
      });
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

// ---- A stranger's levels, in which no two blocks join

enum Pattern { Scattered, ScatteredFlat, Chequered, ChequeredFlat };

std::vector<Vector3Int> CellsOf(int64_t pattern) {
  std::vector<Vector3Int> cells;
  Engine::Random random(1);
  const auto any = [&] { return random.Range(-1000, 1000); };
  if (pattern == Scattered || pattern == ScatteredFlat)
    while (cells.size() < 20'000) cells.push_back({any(), pattern == Scattered ? any() : 0, any()});
  else
    for (const Vector3Int& cell :
         Vector3IntUtils::Range(pattern == Chequered ? Vector3Int(50, 50, 50) : Vector3Int(354, 1, 354)))
      if ((cell.x + cell.y + cell.z) % 2) cells.push_back(cell);
  return cells;
}

void RenewVoxels(benchmark::State& state) {
  LargeLevel<VoxelLevelEditor::VoxelLevelBuilder, VoxelLevel> large("Voxel", [&](VoxelLevel& level) {
    level.wallsEnabled = true;
    for (const Vector3Int& cell : CellsOf(state.range(0))) level.voxels.Set(cell, 1);
  });
  large.Renew(state);
}
BENCHMARK(RenewVoxels)->DenseRange(Scattered, ChequeredFlat)->Iterations(1)->Unit(benchmark::kMillisecond);

void RenewTopDown(benchmark::State& state) {
  LargeLevel<TopDownLevelEditor::TopDownLevelBuilder, TopDownLevel> large(
      "TopDown", [&](TopDownLevel& level) {
        level.wallsEnabled = true;
        for (const Vector3Int& cell : CellsOf(state.range(0))) level.tiles.Set(XZ(cell), 1);
      });
  large.Renew(state);
}
BENCHMARK(RenewTopDown)->Arg(ScatteredFlat)->Arg(ChequeredFlat)->Iterations(1)->Unit(benchmark::kMillisecond);

void RenewSideScrolling(benchmark::State& state) {
  LargeLevel<SideScrollingLevelEditor::SideScrollingLevelBuilder, SideScrollingLevel> large(
      "SideScrolling", [&](SideScrollingLevel& level) {
        for (const Vector3Int& cell : CellsOf(state.range(0))) level.tiles.Set(XZ(cell), 1);
      });
  large.Renew(state);
}
BENCHMARK(RenewSideScrolling)
    ->Arg(ScatteredFlat)
    ->Arg(ChequeredFlat)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo
