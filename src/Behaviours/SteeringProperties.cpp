#include "Behaviours/SteeringProperties.h"

#include <algorithm>

#include "Behaviours/DamageProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/ShowWhile.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/Stage.h"
#include "Runtime/WorldRaycaster.h"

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

}  // namespace

// ---- Wander

PropertyWander::PropertyWander()
    : PropertyFor("352cff1a-72fd-4caa-ad9d-e43c1b85d1f0", "Wander",
                  "Walks about and turns round at walls and steps.") {
  ShowWhile(*this, style, {WanderStyle::BackForth, WanderStyle::ZigZag, WanderStyle::Random}, speed);
}

void InstancePropertyWander::StartProperty(Game&) {
  _state = {};
  const bool isRandom = style.Value() == WanderStyle::Random;
  _state.direction = FreeWay(isRandom ? RandomDirection() : GetTransform().Forward());
}

std::optional<Vector3> InstancePropertyWander::IsBlocked() const {
  return NavigationUtility::IsPathBlocked(GetTransform().Position(), _state.direction,
                                          options.ForSize(GetTransform().WorldScale()), *raycaster);
}

void InstancePropertyWander::UpdateProperty(Game&) {
  Vector3& direction = _state.direction;
  switch (style.Value()) {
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
  Move(direction * speed.Value());
  SetForward(direction);
}

void InstancePropertyWander::WanderAtRandom() {
  _state.timer -= Engine::App::Current().clock.DeltaTime();
  const auto normal = IsBlocked();
  if (!normal && _state.timer >= 0) return;
  _state.direction = FreeWay(RandomDirection());
  if (_state.timer >= 0 && Vector3::Dot(_state.direction, *normal) < 0) _state.direction = -_state.direction;
  _state.timer = Engine::App::Current().random.Range(options.randomTimerMin, options.randomTimerMax);
}

// ---- RelativeMovement

PropertyRelativeMovement::PropertyRelativeMovement()
    : PropertyFor("75b958cd-91b8-4469-9115-cf9ae51c44fe", "Chase or Flee",
                  "Runs after somebody who comes near, or away from them.") {}

static float WayTo(const Instance& target, const Instance& self) {
  Vector3 way = target.GetTransform().Position() - self.GetTransform().Position();
  way.y = 0;
  return way.Length();
}

// Itself, or somebody who has come for the same one and stands before it: a crowd would push, too.
// Pets don't keep monsters away.
bool InstancePropertyRelativeMovement::Touches(const Instance& target) const {
  const auto* collisions = GetInstance().GetProperty<InstanceCollisions>();
  const bool isEnemy = IsEnemyOf(target);
  const auto counts = [&](const Instance& other) {
    if (&other == &target) return true;
    const auto* companion = other.GetProperty<InstancePropertyRelativeMovement>();
    return companion && companion->_reached == &target && (!isEnemy || companion->IsEnemyOf(target)) &&
           WayTo(target, other) < WayTo(target, GetInstance());
  };
  using Phase = InstanceCollisions::Phase;
  return collisions &&
         (collisions->FindCollided(counts, Phase::Enter) || collisions->FindCollided(counts, Phase::Stay));
}

bool InstancePropertyRelativeMovement::IsEnemyOf(const Instance& target) const {
  const auto* damager = GetInstance().GetProperty<InstancePropertyDamager>();
  return damager && std::ranges::any_of(damager->canDamage.Value()->items,
                                        [&](const auto& victim) { return victim == &target.GetEntity(); });
}

// Contacts come with the steps of physics, so a little room counts as one that goes on.
bool InstancePropertyRelativeMovement::HasReached(const Instance& target) {
  constexpr float room = 0.2f, pause = 0.5f;
  const float way = WayTo(target, GetInstance());
  _pause -= Engine::App::Current().clock.DeltaTime();
  if (Touches(target)) {
    _reached = &target;
    _reach = way + room;
    _pause = pause;
  }
  const bool isOver = IsEnemyOf(target) ? _pause <= 0 : way > _reach;
  if (_reached != &target || isOver) _reached = nullptr;
  return bool(_reached);
}

// Nobody pushes his target. Only the begin of a touch hurts, so who wants to hurt draws back and
// comes again; others let it push them out of its way.
void InstancePropertyRelativeMovement::StayBeside(const Instance& target, Vector3 direction) {
  constexpr float backwards = 2;
  float push = 0;
  if (IsEnemyOf(target)) {
    const auto size = options.ForSize(GetTransform().WorldScale());
    if (!NavigationUtility::IsPathBlocked(GetTransform().Position(), -direction, size, *raycaster))
      push = -std::min(float(speed.Value()), backwards);
  } else if (const auto* walker = target.GetProperty<InstancePropertyControllable>()) {
    push = std::min(Vector3::Dot(walker->Velocity(), direction), 0.0f);
  }
  Move(direction * push);
  SetForward(direction);
}

void InstancePropertyRelativeMovement::UpdateProperty(Game& game) {
  const Instance* target = FindNearest(game, GetInstance(), entity.Value().Get());
  // A hero whose game is decided can't run away any more.
  const bool isDecided = game.GetResult() == Result::Win || game.GetResult() == Result::Lose;
  if (!target || (isDecided && game.IsLocalPlayer(*target))) return;
  const Vector3 position = GetTransform().Position();
  Vector3 offset = target->GetTransform().Position() - position;
  if (style.Value() == RelativeMovementStyle::Flee) offset = -offset;
  offset.y = 0;
  const Vector3 direction = offset.Normalized();
  if (!(Number(offset.Length()) < distance.Value())) return;
  if (style.Value() == RelativeMovementStyle::Chase && HasReached(*target))
    return StayBeside(*target, direction);
  if (NavigationUtility::IsPathBlocked(position, direction, options.ForSize(GetTransform().WorldScale()),
                                       *raycaster))
    return;
  Move(direction * speed.Value());
  SetForward(direction * speed.Value());
}

// ---- Dash

PropertyDash::PropertyDash()
    : PropertyFor("5070ae43-3e38-469f-8435-145603dc497e", "Dash", "Rushes at somebody who comes near.") {}

void InstancePropertyDash::UpdateProperty(Game& game) {
  if (_isDashing)
    Dash(game);
  else if (Number(game.Now()) > _lastDash + triggerCooldownDuration.Value())
    StartDash(game);
}

void InstancePropertyDash::StartDash(const Game& game) {
  const Instance* target = FindNearest(game, GetInstance(), targetEntity.Value().Get());
  if (!target) return;
  const Vector3 offset = target->GetTransform().Position() - GetTransform().Position();
  if (!(Number(offset.Length()) < triggerDistanceThreshold.Value())) return;
  _dashDirection = offset.Normalized();
  _dashDirection.y = 0;
  _isDashing = true;
  _lastDash = game.Now();
}

void InstancePropertyDash::Dash(const Game& game) {
  const float duration = std::max(float(dashDuration.Value()), 1e-5f);
  const Number progress = (game.Now() - _lastDash) / duration;
  if (progress > 1) {
    _isDashing = false;
    return;
  }
  Move(_dashDirection * (dashSpeedTween.Evaluate(progress) * dashSpeed.Value()));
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
