#pragma once

#include <memory>

#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Storage/Number.h"

namespace Engine {
class AssetStore;
class RigidBody;
}  // namespace Engine

// What moves without legs: nothing stops it, and it pushes others.
namespace Kelbo {

class BoolParameterType;
class InstanceCollisions;
class NumberParameterType;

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
class PropertyMovable final : public PropertyOf<PropertyMovable, InstancePropertyMovable> {
 public:
  PropertyMovable();
};

class InstancePropertyMoveForward final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyMoveForward>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _speed;
  Engine::Ref<InstancePropertyMovable> _movable;
};
class PropertyMoveForward final : public PropertyOf<PropertyMoveForward, InstancePropertyMoveForward> {
 public:
  static void Describe(Engine::Fields<PropertyMoveForward>& f);
  PropertyMoveForward();

 private:
  std::shared_ptr<NumberParameterType> _speed;
};

// A lift: up and down around the height at which it starts.
class InstancePropertyYoyo final : public InstanceProperty {
 public:
  // How fast its speed may change, as a multiple of that speed for each second.
  static constexpr float speedFactor = 50;
  static void Describe(Engine::Fields<InstancePropertyYoyo>& f);

  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  float FindMiddle() const;

  InstanceParameter<Number> _speed;
  InstanceParameter<Number> _range;
  Number _delayAtEnds;
  bool _pushPlayer = false;
  Engine::Ref<InstancePropertyMovable> _movable;
  Engine::Ref<InstanceCollisions> _collisions;
  double _pauseUntil = 0;
  InstanceParameter<Number> _middle;
  InstanceParameter<bool> _isSinking;
};
class PropertyYoyo final : public PropertyOf<PropertyYoyo, InstancePropertyYoyo> {
 public:
  static void Describe(Engine::Fields<PropertyYoyo>& f);
  PropertyYoyo();

 private:
  std::shared_ptr<NumberParameterType> _speed, _range, _delayAtEnds;
  std::shared_ptr<BoolParameterType> _pushPlayer;
  // Kept with the instance: it must not drift with each checkpoint.
  std::shared_ptr<NumberParameterType> _middle;
  std::shared_ptr<BoolParameterType> _isSinking;
};

// Spins about the vertical axis.
class InstancePropertyRotate final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyRotate>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _speed;
};
class PropertyRotate final : public PropertyOf<PropertyRotate, InstancePropertyRotate> {
 public:
  static void Describe(Engine::Fields<PropertyRotate>& f);
  PropertyRotate();

 private:
  std::shared_ptr<NumberParameterType> _speed;
};

}  // namespace Kelbo
