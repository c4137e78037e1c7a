#pragma once

#include <memory>

#include "Behaviours/InstanceTimer.h"
#include "Engine/Core/Routine.h"
#include "Runtime/Entity.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"

namespace Kelbo {

class EntityParameterType;
class NumberParameterType;

// Shoots all the time. What it shoots grows as it flies.
class InstancePropertyTurret final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyTurret>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _rate;
  InstanceParameter<Number> _projectileSize;
  InstanceParameter<Engine::Ref<Entity>> _projectile;
  Engine::Vector3 _spawnOffset;
  float _scaleSpeed = 0;
  InstanceTimer _timer;
};
class PropertyTurret final : public PropertyOf<PropertyTurret, InstancePropertyTurret> {
 public:
  static void Describe(Engine::Fields<PropertyTurret>& f);
  PropertyTurret();

  Engine::Vector3 spawnOffset{0, 0.5f, 0.8f};
  float scaleSpeed = 4;

 private:
  std::shared_ptr<NumberParameterType> _rate;
  std::shared_ptr<NumberParameterType> _projectileSize;
  std::shared_ptr<EntityParameterType> _projectile;
  std::shared_ptr<NumberParameterType> _timer;
};

}  // namespace Kelbo
