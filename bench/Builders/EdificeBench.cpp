#include <benchmark/benchmark.h>

#include "Builders/Edifice/BuildingSet.h"
#include "Builders/Edifice/EdificeLevel.h"
#include "Builders/Edifice/EdificeLevelBuilder.h"
#include "Builders/RegisterLevels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/World.h"

namespace Kelbo::EdificeLevelEditor {
namespace {

// 12 x 12 x 6 blocks of all kinds, and the free ones around them.
struct Town {
  Engine::App app;
  Engine::PhysicsWorld& physics = app.AddSystem<Engine::PhysicsWorld>(app);
  std::shared_ptr<EdificeLevel> level = std::make_shared<EdificeLevel>();
  World world;
  EdificeLevelBuilder* builder;

  Town() {
    RegisterLevelTypes(app.assets);
    RegisterBuildingSet(app.assets);
    level->guid = "town";
    level->size = {14, 14};
    for (Vector3Int cell : Vector3IntUtils::Range({1, 0, 1}, {12, 5, 12}))
      level->blocks.Set(cell, 1 + (cell.x / 3 + cell.z / 4) % 3);
    auto library = app.assets.Get<RuntimeLibrary>();
    library->AddCustomRuntime(level);
    WorldData data;
    data.levelGuid = level->guid;
    world.ReadFrom(data, *library);
    builder = &app.scenes.Active().Create("Builder").AddComponent<EdificeLevelBuilder>();
    builder->Initialize(world);
    builder->Rebuild();
  }
};

void ChangeBlock(benchmark::State& state) {
  Town town;
  int type = 0;
  for (auto _ : state) {
    town.builder->SetCell({6, 5, 6}, type = (type + 1) % 4);
    town.app.RunFrame();
  }
}
BENCHMARK(ChangeBlock)->Unit(benchmark::kMillisecond);

void GrowAnew(benchmark::State& state) {
  Town town;
  for (auto _ : state) {
    ++town.level->seed;
    town.builder->Rebuild();
  }
}
BENCHMARK(GrowAnew)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo::EdificeLevelEditor
