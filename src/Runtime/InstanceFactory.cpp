#include "Runtime/InstanceFactory.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/PropertyUpdateConfig.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

InstanceFactory::InstanceFactory()
    : propertyUpdateConfig(Engine::App::Current().assets.Get<PropertyUpdateConfig>()) {}

// ---- Building

InstanceDescriptor InstanceFactory::CreateInstanceDescriptor(const Entity& entity, Engine::Vector3 position,
                                                             const Engine::SceneObject& container) {
  InstanceInfo info{Engine::NewGuid(), entity.guid, GetNewInstanceName(entity)};
  info.position = container.transform.InverseTransformPoint(position);
  info.rotation = entity.InitialRotation();
  info.scale = Engine::Vector3::One;
  info.isEnabled = true;
  return InstanceDescriptor(std::move(info));
}

std::string InstanceFactory::GetNewInstanceName(const Entity& entity) {
  return entity.entityName + "_" + std::to_string(++_instanceCounter[entity.guid]);
}

Instance& InstanceFactory::CreateInstance(std::shared_ptr<Entity> entity, Engine::Vector3 position,
                                          Engine::SceneObject& container) {
  const InstanceDescriptor descriptor = CreateInstanceDescriptor(*entity, position, container);
  return CreateInstanceFromDescriptor(std::move(entity), descriptor, container);
}

Instance& InstanceFactory::CreateInstanceFromDescriptor(std::shared_ptr<Entity> entity,
                                                        const InstanceDescriptor& descriptor,
                                                        Engine::SceneObject& container) {
  Engine::SceneObject& object = container.AddChild(descriptor.info.name);
  Instance& instance = object.AddComponent<Instance>();
  instance.Initialize(descriptor.info, entity);
  for (const auto& state : propertyUpdateConfig->Sort(entity->Properties())) instance.SetUpProperty(*state);
  instance.SetOverrides(descriptor.overrides);
  instance.CompleteSetUp();
  LayerData::SetLayer(object, GetLayerForEntity(*entity));
  return instance;
}

LayerData::InstanceLayer InstanceFactory::GetLayerForEntity(const Entity& entity) {
  if (entity.HasProperty<PropertyTagPlayer>()) return LayerData::InstanceLayer::Player;
  if (entity.HasProperty<PropertyTagUI>()) return LayerData::InstanceLayer::UI;
  return LayerData::InstanceLayer::Normal;
}

// ---- Destroying

void InstanceFactory::DestroyInstance(Instance* instance) {
  if (!instance || instance->Object().IsDying()) return;
  instance->Object().SetActive(false);
  instance->Object().Destroy();
}

void InstanceFactory::DestroyInstance(Instance& instance, float delay, std::function<void()> callback) {
  if (std::ranges::find(_instancesToDestroy, &instance) != _instancesToDestroy.end()) return;
  _instancesToDestroy.emplace_back(&instance);
  StartRoutine(DestroyLater(&instance, delay, std::move(callback)));
}

Engine::Routine InstanceFactory::DestroyLater(Engine::Ref<Instance> instance, float delay,
                                              std::function<void()> callback) {
  auto wait = Engine::Wait::Seconds(delay);
  co_await wait;
  std::erase(_instancesToDestroy, instance);
  if (callback) callback();
  DestroyInstance(instance.Get());
}

}  // namespace Kelbo
