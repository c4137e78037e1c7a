#pragma once

#include <optional>

#include "Behaviours/ParameterSetup.h"
#include "Runtime/PropertyFor.h"

namespace Engine {
class AssetStore;
class RigidBody;
}  // namespace Engine

// What moves without legs: nothing stops it, and it pushes others.
namespace Kelbo {

class InstanceCollisions;

// Declares the kinds of this file.
void RegisterMovableProperties(Engine::AssetStore& assets);

class InstancePropertyMovable final : public InstanceProperty {
 public:
  // Holds until the next frame's update, and for one physics step at least: who keeps
  // moving sets it in every frame, and is as fast at any frame rate.
  Engine::Vector3 velocity;
  Engine::Vector3 angularVelocity;  // degrees in the next physics step, as seen from itself

  void Move(Engine::Vector3 newVelocity);
  void Rotate(Engine::Vector3 degrees) { angularVelocity = degrees; }

  void OnInitialized() override;
  void FixedUpdateProperty(Game& game) override;

 private:
  Engine::Ref<Engine::RigidBody> _rigidbody;
  int64_t _movedInFrame = 0;
  bool _hasMoved = false;  // by the present velocity
};
class PropertyMovable final : public PropertyFor<InstancePropertyMovable> {
 public:
  PropertyMovable();
};

// ---- Keeps going where it looks

struct MoveForwardSettings {
  Setting<Number> speed{"speed", "Speed", NumberBetween(0, 20, 3)};
};
class InstancePropertyMoveForward final : public InstanceProperty, public MoveForwardSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyMoveForward>& f);
  void UpdateProperty(Game& game) override;

 private:
  Engine::Ref<InstancePropertyMovable> _movable;
};
class PropertyMoveForward final : public PropertyFor<InstancePropertyMoveForward, MoveForwardSettings> {
 public:
  PropertyMoveForward();
};

// ---- A lift: up and down around the height at which it starts, but not into the ground

struct YoyoSettings {
  static constexpr float notStarted = -1e6f;  // no level is that deep

  Setting<Number> speed{"speed", "Speed", NumberBetween(0, 10, 2)};
  Setting<Number> range{"range", "How far", NumberBetween(0, 20, 2)};
  SharedSetting<Number> delayAtEnds{"delayAtEnds", "Seconds to wait at the ends", NumberBetween(0, 10, 1)};
  SharedSetting<bool> pushPlayer{"pushPlayer", "Carries others", Switch(true)};
  // Kept with the instance: it must not drift with each checkpoint.
  Setting<Number> middle{"middle", "Started at", Memory(notStarted)};
  Setting<bool> isSinking{"isSinking", "Goes down", Memory(false)};
};
class InstancePropertyYoyo final : public InstanceProperty, public YoyoSettings {
 public:
  // How fast its speed may change, as a multiple of that speed for each second.
  static constexpr float speedFactor = 50;
  static void Describe(Engine::Fields<InstancePropertyYoyo>& f);

  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  float FindLowest() const;

  Engine::Ref<InstancePropertyMovable> _movable;
  Engine::Ref<InstanceCollisions> _collisions;
  std::optional<float> _lowest;  // known once all of the level is there
  double _pauseUntil = 0;
};
class PropertyYoyo final : public PropertyFor<InstancePropertyYoyo, YoyoSettings> {
 public:
  PropertyYoyo();
};

// ---- Spins about the vertical axis

struct RotateSettings {
  Setting<Number> speed{"speed", "Degrees per second", NumberBetween(-720, 720, 90)};
};
class InstancePropertyRotate final : public InstanceProperty, public RotateSettings {
 public:
  void UpdateProperty(Game& game) override;
};
class PropertyRotate final : public PropertyFor<InstancePropertyRotate, RotateSettings> {
 public:
  PropertyRotate();
};

}  // namespace Kelbo
