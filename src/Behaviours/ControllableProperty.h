#pragma once

#include <memory>

#include "Behaviours/CharacterController.h"
#include "Engine/Physics/RigidBody.h"
#include "Runtime/PropertyFor.h"

namespace Engine {
class AssetStore;
}

namespace Kelbo {

class InstanceAnimation;
class LegacyInstancePhysics;

void RegisterControllableProperty(Engine::AssetStore& assets);

// A character: others tell it where to go, it walks, turns, jumps and falls.
struct ControllableSettings {
  Setting<bool> constrainX{"constrainX", "Never moves sideways"};
  Setting<bool> constrainY{"constrainY", "Never moves up or down"};
  Setting<bool> constrainZ{"constrainZ", "Never moves forward or back"};
  Setting<bool> useContinuousPhysics{"useContinuousPhysics", "Never flies through walls"};
  std::shared_ptr<CharacterControllerData> data;
};
class InstancePropertyControllable final : public InstanceProperty, public ControllableSettings {
 public:
  CharacterController* Controller() const { return _controller.Get(); }
  bool IsGrounded() const { return _controller->IsGrounded(); }
  // Where it looks.
  Engine::Vector3 Forward() const { return GetTransform().Forward(); }
  // Where it wants to go.
  Engine::Vector3 Velocity() const { return _controller->Velocity(); }

  // Wishes for the next physics step in which the instance is on; x and z.
  void Move(Engine::Vector2 velocity) { _controller->Move(velocity); }
  void Push(Engine::Vector2 impulse) { _controller->Move(impulse); }
  void SetForward(Engine::Vector2 forward) {
    if (_controller) _controller->SetForward(forward);
  }
  void Jump(float height) { _controller->Jump(height); }

  // In worlds that are seen from the side, whoever is steered stays on his line.
  void KeepOnLine(bool isSeenFromSide);
  // Whoever pushes it.
  void StandStill(bool standsStill);
  Engine::AxisLocks Locks() const {
    return {constrainX.Value() || _standsStill, constrainY.Value(),
            constrainZ.Value() || _isOnLine || _standsStill};
  }

  void OnInitialized() override;
  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void StartProperty(Game& game) override;
  void StopProperty() override;
  void UpdateProperty(Game& game) override;
  void FixedUpdateProperty(Game& game) override;
  void TogglePropertyEnabled(bool enabled) override;
  void OnParameterUpdated() override;

 private:
  void Switch(bool isOn);
  void ApplyConstraints();

  bool _isOnLine = false;
  bool _standsStill = false;
  Engine::Ref<CharacterController> _controller;
  Engine::Ref<Engine::RigidBody> _rigidbody;
  Engine::Ref<InstanceAnimation> _animation;
};
class PropertyControllable final : public PropertyFor<InstancePropertyControllable, ControllableSettings> {
 public:
  PropertyControllable();
};

// Base of what steers a character, or in older games whatever has one of their physics kinds.
class ControllableAdapter : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<ControllableAdapter>& f);

  void OnInstanceReloaded() override;

 protected:
  bool HasOlderPhysics() const { return !_controllable && _physics; }
  bool IsGrounded() const;
  Engine::Vector3 Forward() const;
  void SetForward(const Engine::Vector3& forward);
  void Move(const Engine::Vector3& velocity);
  void Jump(float height);
  void KeepOnLine(bool isSeenFromSide);
  void StandStill(bool standsStill);
  // As long as it was, but along the line on which the settings keep the character.
  Engine::Vector3 FreeWay(const Engine::Vector3& way) const;

 private:
  Engine::Ref<InstancePropertyControllable> _controllable;
  Engine::Ref<LegacyInstancePhysics> _physics;
};

}  // namespace Kelbo
