#pragma once

#include <memory>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/InstanceTimer.h"
#include "Behaviours/NavigationUtility.h"
#include "Engine/Math/Curve.h"
#include "Storage/Number.h"
#include "Storage/ParameterEnums.h"

// Characters that move by themselves, without a plan.
namespace Kelbo {

class EntityParameterType;
class EnumParameterType;
class NumberParameterType;

// Declares the kinds of this file.
void RegisterSteeringProperties(Engine::AssetStore& assets);

// Walks about and turns at walls and edges.
class InstancePropertyWander final : public ControllableAdapter {
 public:
  static void Describe(Engine::Fields<InstancePropertyWander>& f);
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  struct WanderState {
    Engine::Vector3 direction;
    float timer = 0;  // seconds to the next turn of its own
  };
  std::optional<Engine::Vector3> IsBlocked() const;
  void WanderAtRandom();

  NavigationUtility::NavigationOptions _options;
  InstanceParameterEnum<WanderStyle> _style;
  InstanceParameter<Number> _speed;
  WanderState _state;
  std::shared_ptr<WorldRaycaster> _raycaster;
};
class PropertyWander final : public PropertyOf<PropertyWander, InstancePropertyWander> {
 public:
  static void Describe(Engine::Fields<PropertyWander>& f);
  PropertyWander();

  NavigationUtility::NavigationOptions options;
  std::shared_ptr<WorldRaycaster> raycaster;

 private:
  std::shared_ptr<EnumParameterType> _style;
  std::shared_ptr<NumberParameterType> _speed;
};

// Runs after the nearest of an entity, or away from it.
class InstancePropertyRelativeMovement final : public ControllableAdapter {
 public:
  static void Describe(Engine::Fields<InstancePropertyRelativeMovement>& f);
  void UpdateProperty(Game& game) override;

 private:
  NavigationUtility::NavigationOptions _options;
  InstanceParameterEnum<RelativeMovementStyle> _style;
  InstanceParameter<Number> _speed, _distance;
  InstanceParameter<Engine::Ref<Entity>> _entity;
  std::shared_ptr<WorldRaycaster> _raycaster;
};
class PropertyRelativeMovement final
    : public PropertyOf<PropertyRelativeMovement, InstancePropertyRelativeMovement> {
 public:
  static void Describe(Engine::Fields<PropertyRelativeMovement>& f);
  PropertyRelativeMovement();

  NavigationUtility::NavigationOptions options;
  std::shared_ptr<WorldRaycaster> raycaster;
  Number GetChaseDistance(const PropertyState& state) const;

 private:
  std::shared_ptr<EnumParameterType> _style;
  std::shared_ptr<NumberParameterType> _speed, _distance;
  std::shared_ptr<EntityParameterType> _entity;
};

// Lunges at the nearest of an entity when it comes near.
class InstancePropertyDash final : public ControllableAdapter {
 public:
  static void Describe(Engine::Fields<InstancePropertyDash>& f);
  void UpdateProperty(Game& game) override;

 private:
  void StartDash(const Game& game);
  void Dash();

  Engine::Curve _dashSpeedTween;
  InstanceParameter<Number> _triggerDistanceThreshold, _triggerCooldownDuration;
  InstanceParameter<Number> _dashDuration, _dashSpeed;
  InstanceParameter<Engine::Ref<Entity>> _targetEntity;
  bool _isDashing = false;
  InstanceTimer _timer;  // since the last one began
  Engine::Vector3 _dashDirection;
};
class PropertyDash final : public PropertyOf<PropertyDash, InstancePropertyDash> {
 public:
  static void Describe(Engine::Fields<PropertyDash>& f);
  PropertyDash();

  // Of its speed, over the dash from 0 to 1.
  Engine::Curve dashSpeedTween = Engine::Curve::EaseInOut(0, 1, 1, 0.2f);
  Number GetTriggerDistanceThreshold(const PropertyState& state) const;

 private:
  std::shared_ptr<NumberParameterType> _triggerDistanceThreshold, _triggerCooldownDuration;
  std::shared_ptr<NumberParameterType> _dashDuration, _dashSpeed;
  std::shared_ptr<EntityParameterType> _targetEntity;
  std::shared_ptr<NumberParameterType> _timer;
};

}  // namespace Kelbo
