#include <benchmark/benchmark.h>

#include "Engine/Core/App.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

class Ear : public Component, public ContactListener {};

// 1,000 boxes that lie on the floor and 200 that are thrown about among them.
void StepBodies(benchmark::State& state) {
  App app;
  app.AddSystem<PhysicsWorld>(app);
  Scene& scene = app.scenes.Active();
  SceneObject& floor = scene.Create("floor");
  for (int x = 0; x < 20; ++x)
    for (int z = 0; z < 20; ++z) {
      BoxCollider& box = floor.AddComponent<BoxCollider>();
      box.SetCenter({float(x) * 5 - 50, -0.5f, float(z) * 5 - 50});
      box.SetSize({5, 1, 5});
    }
  auto makeBody = [&](const Vector3& position) -> RigidBody& {
    SceneObject& object = scene.Create("body");
    object.transform.SetPosition(position);
    object.AddComponent<BoxCollider>();
    object.AddComponent<Ear>();
    return object.AddComponent<RigidBody>();
  };
  for (int i = 0; i < 1000; ++i) makeBody({float(i % 40) * 2 - 48, 0.5f, float(i / 40) * 2 - 48});
  app.RunFrames(250, 0.02f);
  std::vector<RigidBody*> moving;
  for (int i = 0; i < 200; ++i)
    moving.push_back(&makeBody({float(i % 20) * 2 - 48, 0.6f, float(i / 20) * 2 + 10}));
  int frame = 0;
  for (auto _ : state) {
    state.PauseTiming();
    if (++frame % 50 == 0)
      for (size_t i = 0; i < moving.size(); ++i) moving[i]->SetVelocity({i % 2 ? 2.0f : -2.0f, 4, 0});
    state.ResumeTiming();
    app.RunFrame(0.02f);
  }
}
BENCHMARK(StepBodies)->Unit(benchmark::kMillisecond);

void BuildAndHitColliders(benchmark::State& state) {
  App app;
  PhysicsWorld& world = app.AddSystem<PhysicsWorld>(app);
  SceneObject& level = app.scenes.Active().Create("level");
  for (auto _ : state) {
    for (int i = 0; i < 1000; ++i)
      level.AddComponent<BoxCollider>().SetCenter({float(i % 32), 0, float(i / 32)});
    benchmark::DoNotOptimize(world.Raycast({{5, 5, 5}, Vector3::Down}));
    state.PauseTiming();
    for (Collider* collider : level.GetComponents<Collider>()) collider->Destroy();
    app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(BuildAndHitColliders)->Unit(benchmark::kMillisecond);

void CastRay(benchmark::State& state) {
  App app;
  PhysicsWorld& world = app.AddSystem<PhysicsWorld>(app);
  for (int i = 0; i < 1000; ++i) {
    SceneObject& object = app.scenes.Active().Create("box");
    object.transform.SetPosition({float(i % 32) * 2, 0, float(i / 32) * 2});
    object.AddComponent<BoxCollider>();
  }
  for (auto _ : state) benchmark::DoNotOptimize(world.Raycast({{0, 5, 0}, {1, -0.1f, 1}}));
}
BENCHMARK(CastRay)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
