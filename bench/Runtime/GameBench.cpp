#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdint>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/WorldData.h"
#include "bench/Runtime/Movers.h"

// Counted in a file of its own, so that no call to it is inlined.
extern std::atomic<int64_t> allocations;

namespace Kelbo {
namespace {

struct Model {
  Model() {
    prototype->guid = "prototype";
    AddMovers<0, 1, 2, 3, 4, 5, 6, 7>(app.assets, *prototype);
    library.prototypes = {prototype};
    library.Initialize();
  }
  Instance& Place(const std::shared_ptr<Entity>& entity, size_t properties) {
    Engine::SceneObject& object = app.scenes.Active().Create("instance");
    Instance& instance = object.AddComponent<Instance>();
    instance.Initialize({"guid", entity->guid, "instance", {}, {}, Engine::Vector3::One, true}, entity);
    for (size_t i = 0; i < properties; ++i) {
      const PropertyState& state = *entity->Properties()[i];
      state.GetProperty()->Apply(instance, state);
    }
    instance.ReloadInstance();
    return instance;
  }

  Engine::App app;
  RuntimeLibrary& library = *app.assets.Get<RuntimeLibrary>();
  std::shared_ptr<Entity> prototype = Entity::Create();
};

// 200 entities with eight properties, 20 worlds with 100 instances, each of which
// has three values of its own.
void ReadAndWriteAGame(benchmark::State& state) {
  Model model;
  std::vector<Engine::Value> entityDocuments, worldDocuments;
  std::vector<std::shared_ptr<Entity>> copies;
  for (int i = 0; i < 200; ++i) {
    copies.push_back(model.prototype->Clone("entity"));
    EntityData data;
    copies.back()->WriteTo(data);
    entityDocuments.push_back(Engine::ToValue(data));
  }
  for (int i = 0; i < 20; ++i) {
    WorldData world;
    for (int j = 0; j < 100; ++j)
      model.Place(copies[size_t(i * 10 + j % 10)], 1)
          .ToRuntimeDescriptor()
          .WriteTo(world.instances.emplace_back());
    worldDocuments.push_back(Engine::ToValue(world));
  }
  for (auto _ : state) {
    std::vector<EntityData> records(entityDocuments.size());
    for (size_t i = 0; i < records.size(); ++i) Engine::FromValue(records[i], entityDocuments[i]);
    std::vector<std::shared_ptr<Entity>> entities;
    StorageHelper::Initialize(entities, records, Entity::Create);
    model.library.entities.Initialize(entities);
    StorageHelper::ReadFromData(entities, records, model.library);
    model.library.entities.RebuildCache();
    StorageHelper::WriteToData(entities, records);
    for (const EntityData& record : records) benchmark::DoNotOptimize(Engine::ToValue(record));
    for (const Engine::Value& document : worldDocuments) {
      WorldData world;
      Engine::FromValue(world, document);
      std::vector<InstanceDescriptor> instances;
      StorageHelper::Initialize(instances, world.instances);
      StorageHelper::ReadFromData(instances, world.instances, model.library);
      StorageHelper::WriteToData(instances, world.instances);
      benchmark::DoNotOptimize(Engine::ToValue(world));
    }
  }
}
BENCHMARK(ReadAndWriteAGame)->Unit(benchmark::kMillisecond);

void Create2000Instances(benchmark::State& state) {
  Model model;
  auto entity = model.prototype->Clone();
  for (auto _ : state) {
    for (int i = 0; i < 2000; ++i) model.Place(entity, 4);
    state.PauseTiming();
    for (Engine::SceneObject* root : std::vector(model.app.scenes.Active().Roots())) root->Destroy();
    model.app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(Create2000Instances)->Unit(benchmark::kMillisecond);

void FrameOf2000Instances(benchmark::State& state) {
  Model model;
  auto entity = model.prototype->Clone();
  std::vector<Instance*> instances;
  for (int i = 0; i < 2000; ++i) instances.push_back(&model.Place(entity, 4));
  Game& noGame = *reinterpret_cast<Game*>(&model);  // these kinds never look at it
  for (Instance* instance : instances) instance->UpdateInstance(noGame);
  int64_t before = allocations;
  for (auto _ : state)
    for (Instance* instance : instances) instance->UpdateInstance(noGame);
  state.counters["allocations"] = double(allocations - before);
}
BENCHMARK(FrameOf2000Instances)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kelbo
