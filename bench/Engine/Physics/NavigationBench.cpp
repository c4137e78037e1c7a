#include <benchmark/benchmark.h>

#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

struct Level {
  Level() {
    app.AddSystem<PhysicsWorld>(app);
    app.AddSystem<NavigationWorld>();
    SceneObject& level = app.scenes.Active().Create("level");
    for (int x = 0; x < 64; ++x)
      for (int z = 0; z < 64; ++z)
        level.AddComponent<BoxCollider>().SetCenter(
            {float(x), (x * 7 + z * 13) % 37 ? -0.5f : 0.5f, float(z)});
    surface = &level.AddComponent<NavigationSurface>();
    surface->center = {32, 0, 32};
    surface->size = {64, 8, 64};
    surface->Rebuild();
  }
  App app;
  NavigationSurface* surface;
};

void BuildNavigationMesh(benchmark::State& state) {
  Level level;
  for (auto _ : state) level.surface->Rebuild();
}
BENCHMARK(BuildNavigationMesh)->Unit(benchmark::kMillisecond);

void PlanAcrossTheLevel(benchmark::State& state) {
  Level level;
  NavigationAgent& agent = level.app.scenes.Active().Create("agent").AddComponent<NavigationAgent>();
  agent.SetPosition({1, 0, 1});
  for (auto _ : state) {
    agent.SetDestination({62, 0, 62});
    benchmark::DoNotOptimize(agent.DesiredVelocity());
  }
}
BENCHMARK(PlanAcrossTheLevel)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
