#include <benchmark/benchmark.h>

#include "Engine/Core/App.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/DrawList.h"
#include "Engine/Rendering/Light.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

// 2,000 boxes of 50 materials, most of them in view.
struct ManyBoxes {
  ManyBoxes() {
    const auto mesh = Mesh::Box();
    std::vector<std::shared_ptr<Material>> materials;
    for (int i = 0; i < 50; ++i)
      materials.push_back(std::make_shared<Material>(Color::FromHsv({i / 50.0f, 0.6f, 0.9f})));
    for (int i = 0; i < 2000; ++i) {
      SceneObject& object = app.scenes.Active().Create("Box");
      object.transform.SetPosition({(i % 50 - 25) * 2.0f, 0, i / 50 * 2.0f});
      auto& shown = object.AddComponent<MeshRenderer>();
      shown.mesh = mesh;
      shown.materials = {materials[i * 7 % 50]};
      boxes.push_back(&object);
    }
    SceneObject& eye = app.scenes.Active().Create("Camera");
    eye.transform.SetPosition({0, 12, -14});
    eye.transform.SetEuler({25, 0, 0});
    camera = &eye.AddComponent<Camera>();
    SceneObject& sun = app.scenes.Active().Create("Sun");
    sun.transform.SetEuler({50, -35, 0});
    sun.AddComponent<Light>();
  }
  App app;
  std::vector<SceneObject*> boxes;
  Camera* camera;
};

// Everything up to the draw calls; the moving share makes poses and bounds stale.
void CollectBoxes(benchmark::State& state) {
  ManyBoxes world;
  DrawList list;
  const RenderWorld& drawn = RenderWorld::Get();
  for (auto _ : state) {
    for (int i = 0; i < state.range(0); ++i) world.boxes[i]->transform.SetLocalRotation(Quaternion::Identity);
    list.Collect(drawn, RenderView(*world.camera), drawn.Visuals());
    benchmark::DoNotOptimize(list.Instances().data());
  }
  state.counters["shown"] = double(list.Instances().size());
  state.counters["drawCalls"] = double(list.Opaque().size());
}
BENCHMARK(CollectBoxes)->Arg(0)->Arg(2000)->Unit(benchmark::kMillisecond);

// A whole frame with shadows, by whatever draws here.
void DrawBoxes(benchmark::State& state) {
  ManyBoxes world;
  Renderer& renderer = world.app.AddSystem<Renderer>();
  if (!renderer.CanDraw()) return state.SkipWithError("OpenGL ES 3 is missing");
  for (auto _ : state) benchmark::DoNotOptimize(renderer.Capture());
}
BENCHMARK(DrawBoxes)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace Engine
