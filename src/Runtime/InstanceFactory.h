#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "Engine/Core/Routine.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LayerData.h"

namespace Kelbo {

class Entity;
class InstanceDescriptor;
class PropertyUpdateConfig;

// Builds and destroys the objects of instances. It starts none, and no stage knows them.
class InstanceFactory final : public Engine::Component {
 public:
  InstanceFactory();

  std::shared_ptr<PropertyUpdateConfig> propertyUpdateConfig;

  // Of a new instance at this place in the world.
  InstanceDescriptor CreateInstanceDescriptor(const Entity& entity, Engine::Vector3 position,
                                              const Engine::SceneObject& container);
  // "Coin_3"
  std::string GetNewInstanceName(const Entity& entity);
  Instance& CreateInstance(std::shared_ptr<Entity> entity, Engine::Vector3 position,
                           Engine::SceneObject& container);
  Instance& CreateInstanceFromDescriptor(std::shared_ptr<Entity> entity, const InstanceDescriptor& descriptor,
                                         Engine::SceneObject& container);
  static LayerData::InstanceLayer GetLayerForEntity(const Entity& entity);

  // It takes part in nothing from now on. One that is gone is fine.
  void DestroyInstance(Instance* instance);
  // After so many scaled seconds; the first delay for an instance stands.
  void DestroyInstance(Instance& instance, float delay, std::function<void()> callback = nullptr);

 private:
  Engine::Routine DestroyLater(Engine::Ref<Instance> instance, float delay, std::function<void()> callback);

  std::unordered_map<std::string, int> _instanceCounter;  // by the entity's GUID
  std::vector<Engine::Ref<Instance>> _instancesToDestroy;
};

}  // namespace Kelbo
