#pragma once

#include <memory>

#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Storage/Number.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class AssetStore;
class RigidBody;
}  // namespace Engine

namespace Kelbo {

class BoolParameterType;
class EnumParameterType;
class NumberParameterType;

void RegisterPushableProperty(Engine::AssetStore& assets);

// A loose thing: it falls, rolls, and others push it around.
class InstancePropertyPushable final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyPushable>& f);

  Engine::Vector3 Velocity() const;
  void SetVelocity(Engine::Vector3 velocity);
  // At once, whatever its mass; the torque in radians per second.
  void AddForce(Engine::Vector3 change);
  void AddTorque(Engine::Vector3 change);
  // Until the next frame: whoever adds it in every frame pushes all the time.
  void AddConstantForce(Engine::Vector3 force);

  void OnInitialized() override;
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void StopProperty() override;
  void TogglePropertyEnabled(bool enabled) override;
  void UpdateProperty(Game& game) override;
  void FixedUpdateProperty(Game& game) override;
  void OnParameterUpdated() override;

 private:
  void Apply();
  void ClearConstantForce();

  InstanceParameterEnum<PushDirection> _direction;
  InstanceParameter<Number> _mass, _bounciness, _friction;
  InstanceParameter<bool> _useGravity, _useContinuousPhysics;
  Engine::Ref<Engine::RigidBody> _rigidBody;
  Engine::Vector3 _constantForce;
  bool _isConstantForceClearPending = false;
};

class PropertyPushable final : public PropertyOf<PropertyPushable, InstancePropertyPushable> {
 public:
  static void Describe(Engine::Fields<PropertyPushable>& f);
  PropertyPushable();

  PushDirection GetDirection(const PropertyState& state) const;

 private:
  std::shared_ptr<EnumParameterType> _direction;
  std::shared_ptr<NumberParameterType> _mass, _bounciness, _friction;
  std::shared_ptr<BoolParameterType> _useGravity, _useContinuousPhysics;
};

}  // namespace Kelbo
