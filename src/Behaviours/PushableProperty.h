#pragma once

#include "Behaviours/ParameterSetup.h"
#include "Runtime/PropertyFor.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class AssetStore;
class RigidBody;
}  // namespace Engine

namespace Kelbo {

void RegisterPushableProperty(Engine::AssetStore& assets);

struct PushableSettings {
  Setting<PushDirection> direction{"direction", "Moves", Choice(PushDirection::Free)};
  Setting<Number> mass{"mass", "Weight", NumberBetween(0.1f, 100, 1)};
  Setting<Number> bounciness{"bounciness", "Bounce", NumberBetween(0, 1, 0)};
  Setting<Number> friction{"friction", "Grip", NumberBetween(0, 1, 0.6f)};
  Setting<bool> useGravity{"useGravity", "Falls down", Switch(true)};
  Setting<bool> useContinuousPhysics{"useContinuousPhysics", "Never flies through walls", Switch(false)};
};
// A loose thing: it falls, rolls, and others push it around.
class InstancePropertyPushable final : public InstanceProperty, public PushableSettings {
 public:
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

  Engine::Ref<Engine::RigidBody> _rigidBody;
  Engine::Vector3 _constantForce;
  bool _isConstantForceClearPending = false;
};
class PropertyPushable final : public PropertyFor<InstancePropertyPushable, PushableSettings> {
 public:
  PropertyPushable();
};

}  // namespace Kelbo
