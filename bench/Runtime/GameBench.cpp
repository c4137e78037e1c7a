#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdint>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/ParameterKinds.h"
#include "Storage/WorldData.h"

// Counted in a file of its own, so that no call to it is inlined.
extern std::atomic<int64_t> allocations;

namespace Kelbo {
namespace {

// Four kinds that read their values in every frame, and the third writes one.
template <int number>
class InstancePropertyMover : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyMover>& f) {
    f.Bind("speed", &InstancePropertyMover::_speed)
        .Bind("way", &InstancePropertyMover::_way)
        .Bind("isOn", &InstancePropertyMover::_isOn)
        .Bind("title", &InstancePropertyMover::_title);
  }
  void UpdateProperty(Game&) override {
    if (!_isOn.Value()) return;
    _moved += _way.Value() * _speed.Value();
    if (number == 2) _speed.SetValue(_speed.Value() + 1);
    if (number == 3) GetInstance().GetProperty<InstancePropertyMover<0>>()->_moved = _moved;
  }

  Engine::Vector3 _moved;

 private:
  InstanceParameter<Number> _speed;
  InstanceParameter<Engine::Vector3> _way;
  InstanceParameter<bool> _isOn;
  std::string _title;
};

template <int number>
class PropertyMover final : public PropertyOf<PropertyMover<number>, InstancePropertyMover<number>> {
 public:
  static void Describe(Engine::Fields<PropertyMover>& f) {
    f.template Base<Property>()
        .Bind("speed", &PropertyMover::_speed)
        .Bind("way", &PropertyMover::_way)
        .Bind("isOn", &PropertyMover::_isOn)
        .Bind("title", &PropertyMover::_title);
  }
  PropertyMover() {
    this->guid = RuntimeBase::DeriveGuid("mover", std::to_string(number));
    auto perInstance = [](auto& type) { type.isPerInstance = true; };
    _speed = this->template AddParameter<NumberParameterType>("speed", "Speed", perInstance);
    _way = this->template AddParameter<VectorParameterType>("way", "Way", perInstance);
    _isOn = this->template AddParameter<BoolParameterType>("isOn", "On", [](auto& type) {
      type.isPerInstance = true;
      type.defaultValue = true;
    });
    _title = this->template AddParameter<StringParameterType>("title", "Title");
  }

 private:
  std::shared_ptr<NumberParameterType> _speed;
  std::shared_ptr<VectorParameterType> _way;
  std::shared_ptr<BoolParameterType> _isOn;
  std::shared_ptr<StringParameterType> _title;
};

struct Model {
  Model() {
    prototype->guid = "prototype";
    Add<0, 1, 2, 3, 4, 5, 6, 7>();
    library.prototypes = {prototype};
    library.Initialize();
  }
  template <int... numbers>
  void Add() {
    (app.assets.RegisterKind<PropertyMover<numbers>>("Mover" + std::to_string(numbers)), ...);
    (prototype->AddProperty(app.assets.Declare<PropertyMover<numbers>>("mover")), ...);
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
