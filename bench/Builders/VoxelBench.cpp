#include <benchmark/benchmark.h>

#include <cmath>

#include "Builders/Voxel/DefaultPieceSets.h"
#include "Builders/Voxel/VoxelLevel.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/World.h"
#include "Storage/GameData.h"

namespace Kelbo::VoxelLevelEditor {
namespace {

// 64 x 64 x 8 cells, full but for some hills that rise from them.
struct Hills {
  Engine::App app;
  Engine::PhysicsWorld& physics = app.AddSystem<Engine::PhysicsWorld>(app);
  World world;
  VoxelLevelBuilder* builder;

  Hills() {
    RegisterPieceSets(app.assets);
    app.assets.Get<CurrentGame>()->SetGameData(std::make_shared<GameData>(), {});
    auto level = std::make_shared<VoxelLevel>();
    level->guid = "hills";
    level->wallsEnabled = true;
    for (int x = 0; x < 64; ++x)
      for (int z = 0; z < 64; ++z) {
        const int top = 4 + int(1.9f * std::sin(float(x) * 0.2f) + 1.9f * std::cos(float(z) * 0.17f));
        for (int y = 0; y <= top; ++y) level->voxels.Set({x, y, z}, y == top ? 1 : 3);
      }
    auto library = app.assets.Get<RuntimeLibrary>();
    library->AddCustomRuntime(level);
    WorldData data;
    data.levelGuid = level->guid;
    world.ReadFrom(data, *library);
    builder = &app.scenes.Active().Create("Builder").AddComponent<VoxelLevelBuilder>();
    Show();
  }
  void Show() {
    builder->Initialize(world);
    builder->Rebuild();
  }
};

void BuildLevel(benchmark::State& state) {
  Hills hills;
  for (auto _ : state) {
    hills.Show();
    state.PauseTiming();
    hills.app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(BuildLevel)->Unit(benchmark::kMillisecond);

// A frame in which one block comes or goes, and one without.
void EditLevel(benchmark::State& state) {
  Hills hills;
  int type = 0;
  for (auto _ : state) {
    if (state.range(0)) hills.builder->SetCell({30, 7, 30}, type = 1 - type);
    hills.app.RunFrame();
  }
}
BENCHMARK(EditLevel)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void DrawLevel(benchmark::State& state) {
  Hills hills;
  Engine::SceneObject& eye = hills.app.scenes.Active().Create("Camera");
  eye.transform.SetPosition({32, 20, 8});
  eye.transform.SetEuler({35, 0, 0});
  eye.AddComponent<Engine::Camera>();
  Engine::SceneObject& sun = hills.app.scenes.Active().Create("Sun");
  sun.transform.SetEuler({50, -35, 0});
  sun.AddComponent<Engine::Light>();
  Engine::Renderer& renderer = hills.app.AddSystem<Engine::Renderer>();
  if (!renderer.CanDraw()) return state.SkipWithError("OpenGL ES 3 is missing");
  for (auto _ : state) benchmark::DoNotOptimize(renderer.Capture());
}
BENCHMARK(DrawLevel)->Unit(benchmark::kMillisecond)->UseRealTime();

void RegisterBlocks(benchmark::State& state) {
  for (auto _ : state) {
    Engine::App app;
    RegisterPieceSets(app.assets);
  }
}
BENCHMARK(RegisterBlocks)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo::VoxelLevelEditor
