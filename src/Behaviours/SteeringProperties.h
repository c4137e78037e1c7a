#pragma once

#include <memory>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/NavigationUtility.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Math/Curve.h"
#include "Runtime/PropertyFor.h"
#include "Storage/ParameterEnums.h"

// Characters that move by themselves, without a plan.
namespace Kelbo {

// Declares the kinds of this file.
void RegisterSteeringProperties(Engine::AssetStore& assets);

// ---- Walks about and turns at walls and edges

struct WanderSettings {
  Setting<WanderStyle> style{"style", "How", Choice(WanderStyle::BackForth)};
  Setting<Number> speed{"speed", "Speed", NumberBetween(0, 20, 2)};
  NavigationUtility::NavigationOptions options;
  std::shared_ptr<WorldRaycaster> raycaster;
};
class InstancePropertyWander final : public ControllableAdapter, public WanderSettings {
 public:
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  struct WanderState {
    Engine::Vector3 direction;
    float timer = 0;  // seconds to the next turn of its own
  };
  std::optional<Engine::Vector3> IsBlocked() const;
  void WanderAtRandom();

  WanderState _state;
};
class PropertyWander final : public PropertyFor<InstancePropertyWander, WanderSettings> {
 public:
  PropertyWander();
};

// ---- Runs after the nearest of an entity, or away from it

struct RelativeMovementSettings {
  Setting<RelativeMovementStyle> style{"style", "What it does", Choice(RelativeMovementStyle::Chase)};
  Setting<Entity> entity{"entity", "Whom"};
  Setting<Number> distance{"distance", "When nearer than", NumberBetween(0, 50, 8)};
  Setting<Number> speed{"speed", "Speed", NumberBetween(0, 20, 3)};
  NavigationUtility::NavigationOptions options;
  std::shared_ptr<WorldRaycaster> raycaster;
};
class InstancePropertyRelativeMovement final : public ControllableAdapter, public RelativeMovementSettings {
 public:
  void UpdateProperty(Game& game) override;

 private:
  bool IsEnemyOf(const Instance& target) const;
  bool HasReached(const Instance& target);
  bool Touches(const Instance& target) const;
  void StayBeside(const Instance& target, Engine::Vector3 direction);

  Engine::Ref<const Instance> _reached;
  float _reach = 0;  // as long as it is no further away, there is nowhere to go
  float _pause = 0;  // seconds until who hurts comes again
};
class PropertyRelativeMovement final
    : public PropertyFor<InstancePropertyRelativeMovement, RelativeMovementSettings> {
 public:
  PropertyRelativeMovement();
};

// ---- Lunges at the nearest of an entity when it comes near

struct DashSettings {
  Setting<Entity> targetEntity{"targetEntity", "At whom"};
  Setting<Number> triggerDistanceThreshold{"triggerDistanceThreshold", "When nearer than",
                                           NumberBetween(0, 50, 5)};
  Setting<Number> dashSpeed{"dashSpeed", "Speed", NumberBetween(0, 50, 12)};
  Setting<Number> dashDuration{"dashDuration", "Seconds it lasts", NumberBetween(0, 5, 0.5f)};
  Setting<Number> triggerCooldownDuration{"triggerCooldownDuration", "Seconds to the next one",
                                          NumberBetween(0, 30, 3)};
  // Of its speed, over the dash from 0 to 1.
  Engine::Curve dashSpeedTween = Engine::Curve::EaseInOut(0, 1, 1, 0.2f);
};
class InstancePropertyDash final : public ControllableAdapter, public DashSettings {
 public:
  void UpdateProperty(Game& game) override;

 private:
  void StartDash(const Game& game);
  void Dash(const Game& game);

  bool _isDashing = false;
  float _lastDash = 0;  // when it began, in the game's time
  Engine::Vector3 _dashDirection;
};
class PropertyDash final : public PropertyFor<InstancePropertyDash, DashSettings> {
 public:
  PropertyDash();
};

}  // namespace Kelbo
