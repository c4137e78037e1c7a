#include "Behaviours/SteeringProperties.h"

#include <algorithm>

#include "Behaviours/ParameterSetup.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Runtime/WorldRaycaster.h"
#include "Storage/ParameterKinds.h"
#include "Storage/PropertyState.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

namespace {

Vector3 RandomDirection() {
  const Vector2 point = Engine::App::Current().random.InsideUnitCircle();
  return Vector3(point.x, 0, point.y).Normalized();
}

// Within one unit of distance, the first on the stage. Null if there is none.
Instance* FindNearest(const Game& game, const Instance& self, const Entity* entity) {
  if (!entity) return nullptr;
  const Stage& stage = *game.GetStage();
  const Vector3 position = self.GetTransform().Position();
  Instance* nearest = nullptr;
  int least = 0;
  for (const auto& each : stage.GetInstances(*entity)) {
    if (!each || each == &self || stage.IsDestroyed(each.Get())) continue;
    const int distance = Engine::TruncateToInt(Vector3::Distance(each->GetTransform().Position(), position));
    if (nearest && distance >= least) continue;
    nearest = each.Get();
    least = distance;
  }
  return nearest;
}

// Sets up a number that placed instances can have for themselves.
auto NumberUpTo(float most, float usual) {
  return [=](NumberParameterType& type) {
    type.defaultValue = usual;
    type.maxValue = most;
    type.isPerInstance = true;
  };
}

}  // namespace

// ---- Wander

void PropertyWander::Describe(Engine::Fields<PropertyWander>& f) {
  f.Base<Property>()
      .Bind("options", &PropertyWander::options)
      .Bind("raycaster", &PropertyWander::raycaster)
      .Bind("style", &PropertyWander::_style)
      .Bind("speed", &PropertyWander::_speed);
}
void InstancePropertyWander::Describe(Engine::Fields<InstancePropertyWander>& f) {
  f.Base<ControllableAdapter>()
      .Bind("options", &InstancePropertyWander::_options)
      .Bind("raycaster", &InstancePropertyWander::_raycaster)
      .Bind("style", &InstancePropertyWander::_style)
      .Bind("speed", &InstancePropertyWander::_speed);
}

PropertyWander::PropertyWander() {
  guid = "352cff1a-72fd-4caa-ad9d-e43c1b85d1f0";
  handlerName = "Wander";
  description = "Walks about and turns round at walls and steps.";
  _style = AddParameter<TypedEnumParameterType<WanderStyle>>("style", "How", Choice(WanderStyle::BackForth));
  _speed = AddParameter<NumberParameterType>("speed", "Speed", NumberUpTo(20, 2));
}

void InstancePropertyWander::StartProperty(Game&) {
  _state = {};
  const bool isRandom = _style.Value() == WanderStyle::Random;
  _state.direction = FreeWay(isRandom ? RandomDirection() : GetTransform().Forward());
}

std::optional<Vector3> InstancePropertyWander::IsBlocked() const {
  return NavigationUtility::IsPathBlocked(GetTransform().Position(), _state.direction,
                                          _options.ForSize(GetTransform().WorldScale()), *_raycaster);
}

void InstancePropertyWander::UpdateProperty(Game&) {
  Vector3& direction = _state.direction;
  switch (_style.Value()) {
    case WanderStyle::BackForth:
      if (IsBlocked()) direction = -direction;
      break;
    case WanderStyle::ZigZag:
      if (const auto normal = IsBlocked()) direction -= *normal * (2 * Vector3::Dot(direction, *normal));
      break;
    case WanderStyle::Random:
      WanderAtRandom();
      break;
    default:
      direction = {};
  }
  Move(direction * _speed.Value());
  SetForward(direction);
}

void InstancePropertyWander::WanderAtRandom() {
  _state.timer -= Engine::App::Current().clock.DeltaTime();
  const auto normal = IsBlocked();
  if (!normal && _state.timer >= 0) return;
  _state.direction = FreeWay(RandomDirection());
  if (_state.timer >= 0 && Vector3::Dot(_state.direction, *normal) < 0) _state.direction = -_state.direction;
  _state.timer = Engine::App::Current().random.Range(_options.randomTimerMin, _options.randomTimerMax);
}

// ---- RelativeMovement

void PropertyRelativeMovement::Describe(Engine::Fields<PropertyRelativeMovement>& f) {
  f.Base<Property>()
      .Bind("options", &PropertyRelativeMovement::options)
      .Bind("raycaster", &PropertyRelativeMovement::raycaster)
      .Bind("style", &PropertyRelativeMovement::_style)
      .Bind("speed", &PropertyRelativeMovement::_speed)
      .Bind("distance", &PropertyRelativeMovement::_distance)
      .Bind("entity", &PropertyRelativeMovement::_entity);
}
void InstancePropertyRelativeMovement::Describe(Engine::Fields<InstancePropertyRelativeMovement>& f) {
  f.Base<ControllableAdapter>()
      .Bind("options", &InstancePropertyRelativeMovement::_options)
      .Bind("raycaster", &InstancePropertyRelativeMovement::_raycaster)
      .Bind("style", &InstancePropertyRelativeMovement::_style)
      .Bind("speed", &InstancePropertyRelativeMovement::_speed)
      .Bind("distance", &InstancePropertyRelativeMovement::_distance)
      .Bind("entity", &InstancePropertyRelativeMovement::_entity);
}

PropertyRelativeMovement::PropertyRelativeMovement() {
  guid = "75b958cd-91b8-4469-9115-cf9ae51c44fe";
  handlerName = "Chase or Flee";
  description = "Runs after somebody who comes near, or away from them.";
  _style = AddParameter<TypedEnumParameterType<RelativeMovementStyle>>("style", "What it does",
                                                                       Choice(RelativeMovementStyle::Chase));
  _entity = AddParameter<EntityParameterType>("entity", "Whom", PerInstance);
  _distance = AddParameter<NumberParameterType>("distance", "When nearer than", NumberUpTo(50, 8));
  _speed = AddParameter<NumberParameterType>("speed", "Speed", NumberUpTo(20, 3));
}

Number PropertyRelativeMovement::GetChaseDistance(const PropertyState& state) const {
  return state.GetParameter(*_distance)->Get<Number>();
}

void InstancePropertyRelativeMovement::UpdateProperty(Game& game) {
  const Instance* target = FindNearest(game, GetInstance(), _entity.Value().Get());
  if (!target) return;
  const Vector3 position = GetTransform().Position();
  Vector3 offset = target->GetTransform().Position() - position;
  if (_style.Value() == RelativeMovementStyle::Flee) offset = -offset;
  offset.y = 0;
  const Vector3 direction = offset.Normalized();
  if (!(Number(offset.Length()) < _distance.Value())) return;
  if (NavigationUtility::IsPathBlocked(position, direction, _options.ForSize(GetTransform().WorldScale()),
                                       *_raycaster))
    return;
  Move(direction * _speed.Value());
  SetForward(direction * _speed.Value());
}

// ---- Dash

void PropertyDash::Describe(Engine::Fields<PropertyDash>& f) {
  f.Base<Property>()
      .Bind("dashSpeedTween", &PropertyDash::dashSpeedTween)
      .Bind("triggerDistanceThreshold", &PropertyDash::_triggerDistanceThreshold)
      .Bind("triggerCooldownDuration", &PropertyDash::_triggerCooldownDuration)
      .Bind("dashDuration", &PropertyDash::_dashDuration)
      .Bind("dashSpeed", &PropertyDash::_dashSpeed)
      .Bind("timer", &PropertyDash::_timer)
      .Bind("targetEntity", &PropertyDash::_targetEntity);
}
void InstancePropertyDash::Describe(Engine::Fields<InstancePropertyDash>& f) {
  f.Base<ControllableAdapter>()
      .Bind("dashSpeedTween", &InstancePropertyDash::_dashSpeedTween)
      .Bind("triggerDistanceThreshold", &InstancePropertyDash::_triggerDistanceThreshold)
      .Bind("triggerCooldownDuration", &InstancePropertyDash::_triggerCooldownDuration)
      .Bind("dashDuration", &InstancePropertyDash::_dashDuration)
      .Bind("dashSpeed", &InstancePropertyDash::_dashSpeed)
      .Bind("timer", &InstancePropertyDash::_timer)
      .Bind("targetEntity", &InstancePropertyDash::_targetEntity);
}

PropertyDash::PropertyDash() {
  guid = "5070ae43-3e38-469f-8435-145603dc497e";
  handlerName = "Dash";
  description = "Rushes at somebody who comes near.";
  _targetEntity = AddParameter<EntityParameterType>("targetEntity", "At whom", PerInstance);
  _triggerDistanceThreshold =
      AddParameter<NumberParameterType>("triggerDistanceThreshold", "When nearer than", NumberUpTo(50, 5));
  _dashSpeed = AddParameter<NumberParameterType>("dashSpeed", "Speed", NumberUpTo(50, 12));
  _dashDuration = AddParameter<NumberParameterType>("dashDuration", "Seconds it lasts", NumberUpTo(5, 0.5f));
  _triggerCooldownDuration = AddParameter<NumberParameterType>("triggerCooldownDuration",
                                                               "Seconds to the next one", NumberUpTo(30, 3));
  _timer = AddParameter<NumberParameterType>("timer", "Seconds so far", InstanceTimer::SetUp);
}

Number PropertyDash::GetTriggerDistanceThreshold(const PropertyState& state) const {
  return state.GetParameter(*_triggerDistanceThreshold)->Get<Number>();
}

void InstancePropertyDash::UpdateProperty(Game& game) {
  const bool mustWait = _timer.Runs(_triggerCooldownDuration.Value());
  if (_isDashing)
    Dash();
  else if (!mustWait)
    StartDash(game);
}

void InstancePropertyDash::StartDash(const Game& game) {
  const Instance* target = FindNearest(game, GetInstance(), _targetEntity.Value().Get());
  if (!target) return;
  const Vector3 offset = target->GetTransform().Position() - GetTransform().Position();
  if (!(Number(offset.Length()) < _triggerDistanceThreshold.Value())) return;
  _dashDirection = offset.Normalized();
  _dashDirection.y = 0;
  _isDashing = true;
  _timer.Begin();
}

void InstancePropertyDash::Dash() {
  const float duration = std::max(float(_dashDuration.Value()), 1e-5f);
  const Number progress = _timer.Seconds() / duration;
  if (progress > 1) {
    _isDashing = false;
    return;
  }
  Move(_dashDirection * (_dashSpeedTween.Evaluate(progress) * _dashSpeed.Value()));
  SetForward(_dashDirection);
}

void RegisterSteeringProperties(Engine::AssetStore& assets) {
  const auto raycaster = assets.Get<WorldRaycaster>();
  assets.Declare<PropertyWander>("Wander", [&](PropertyWander& kind) { kind.raycaster = raycaster; });
  assets.Declare<PropertyRelativeMovement>(
      "RelativeMovement", [&](PropertyRelativeMovement& kind) { kind.raycaster = raycaster; });
  assets.Declare<PropertyDash>("Dash");
}

}  // namespace Kelbo
