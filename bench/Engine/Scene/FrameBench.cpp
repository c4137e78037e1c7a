#include <benchmark/benchmark.h>

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

class Mover : public Component {
 public:
  void OnUpdate() override { GetTransform().SetLocalPosition({_x += 0.1f, 0, 0}); }

 private:
  float _x = 0;
};

class Quiet : public Component {};

void FrameOf10000UpdatingObjects(benchmark::State& state) {
  App app;
  for (int i = 0; i < 10000; ++i) app.scenes.Active().Create("mover").AddComponent<Mover>();
  app.RunFrame();
  for (auto _ : state) app.RunFrame();
}
BENCHMARK(FrameOf10000UpdatingObjects)->Unit(benchmark::kMillisecond);

void CreateAndDestroy10000Objects(benchmark::State& state) {
  App app;
  for (auto _ : state) {
    SceneObject& parent = app.scenes.Active().Create("parent");
    for (int i = 0; i < 10000; ++i) {
      SceneObject& object = parent.AddChild("object");
      object.AddComponent<Mover>();
      object.AddComponent<Quiet>();
      object.AddComponent<Quiet>();
    }
    parent.DestroyChildren();
    app.RunFrame();
    parent.Destroy();
  }
}
BENCHMARK(CreateAndDestroy10000Objects)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
