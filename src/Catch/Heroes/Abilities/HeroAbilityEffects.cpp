/*
 * Carries out what abilities do: damage, healing, statuses, spawned objects, a beam and rewards
 * for movement. The controller calls Activate once with the hero's value, whose meaning depends on
 * the effect, and then UpdateEffect in each frame. Only the beam and the movement reward do work
 * there, and both rely on what Activate stored. LineColor stands apart and passes its colour to a
 * line in each frame.
 */
#include "Catch/Heroes/Abilities/HeroAbilityEffects.h"

#include "Catch/Chests/DropTable.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/FlyToBar.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Player/PlayerData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Scene/Template.h"
#include "Engine/Text/Format.h"

namespace Kelbo {

using Engine::App;
using Engine::Vector3;

void HeroAbilityApplyDamageEffect::Activate(float value, const AIBlackboard& blackboard) {
  // With 50 damage per second and a value of 3, this deals 150 in one go.
  _target->ApplyDamageExternal(blackboard.playerData->damagePerSecond * value);
}

void HeroAbilityHealEffect::Activate(float value, const AIBlackboard& blackboard) {
  _target->Heal(blackboard.playerData->hp * value);
}

void HeroAbilityApplyStatusEffectDynamicDuration::Activate(float value, const AIBlackboard&) {
  // The value goes in as the duration and the strength is 0; the fixed variant below passes its
  // own duration and uses the value as the strength.
  _target->ApplyStatusEffect(effect, value, 0);
}

void HeroAbilityApplyStatusEffectFixedDuration::Activate(float value, const AIBlackboard&) {
  _target->ApplyStatusEffect(effect, duration, value);
}

// ---- What shows on the target

Engine::SceneObject& HeroAbilitySpawnObjectEffect::Spawn() const {
  // The object becomes a child of the target but starts where the ability stands.
  Engine::SceneObject& object = vfx->Instantiate(&_target->transform().Object());
  object.transform.SetPosition(GetTransform().Position());
  return object;
}

void HeroAbilitySpawnObjectEffect::Activate(float, const AIBlackboard&) { Spawn(); }

void HeroAbilitySpawnObjectEffectLifetime::Activate(float value, const AIBlackboard&) {
  Spawn().Destroy(value);
}

// ---- The beam

void HeroAbilitySpawnRayEffect::Activate(float value, const AIBlackboard& blackboard) {
  // Worked out once, so a later change of the player's damage does not alter a beam that already
  // runs.
  _dps = blackboard.playerData->damagePerSecond * value;
  _charge = &rayChargePrefab->Instantiate<Engine::ParticleSystem>(&Object());
  _ray = &rayPrefab->Instantiate<Engine::LineRenderer>(&Object());
  _ends = {&rayBeginPrefab->Instantiate(&Object()), &rayEndPrefab->Instantiate(&Object())};
  // The line and both ends are made now but stay hidden until the charge time has passed.
  _ray->Object().SetActive(false);
  for (const auto& end : _ends) end->SetActive(false);
}

void HeroAbilitySpawnRayEffect::UpdateEffect() {
  const float seconds = App::Current().clock.DeltaTime();
  _aliveTime += seconds;
  if (_aliveTime < rayChargeTime) return;
  // Scaled by frame time: at 100 damage per second, a frame of 0.02 seconds deals 2.
  _target->ApplyDamageExternal(_dps * seconds);
  _charge->emits = false;
  ShowRay();
}

void HeroAbilitySpawnRayEffect::ShowRay() const {
  const Vector3 places[] = {Vector3(GetTransform().Position().XY()),
                            Vector3(_target->transform().Position().XY())};
  for (size_t i = 0; i < 2; ++i) {
    _ends[i]->SetActive(true);
    _ends[i]->transform.SetPosition(places[i]);
  }
  _ray->Object().SetActive(true);
  _ray->points.assign(std::begin(places), std::end(places));
  // The beam widens after the charge: with the default times and width, an age of 2.1 seconds
  // gives a quarter of the growth and a width of 0.1.
  _ray->widthMultiplier =
      rayWidth * Engine::InverseLerp(rayChargeTime, rayChargeTime + rayGrowTime, _aliveTime);
}

// ---- Rewards

void HeroAbilityRewardOnMovementEffect::Activate(float value, const AIBlackboard&) { _stepInterval = value; }

void HeroAbilityRewardOnMovementEffect::UpdateEffect() {
  const Vector3 position = _target->transform().Position();
  // A last position at or near the origin counts as not yet known, so the first frame does not add
  // the whole way from there to the target.
  if (_lastPosition.SquaredLength() >= Engine::SameSquaredDistance)
    _accumulatedMovement += Vector3::Distance(position, _lastPosition);
  // Pays at most once a frame and carries the rest over: with an interval of 10, a sum of 12.5
  // pays once and leaves 2.5.
  if (_accumulatedMovement > _stepInterval) {
    Pay();
    _accumulatedMovement -= _stepInterval;
  }
  _lastPosition = position;
}

void HeroAbilityRewardOnMovementEffect::Pay() const {
  Engine::AssetStore& assets = App::Current().assets;
  Engine::SceneObject& place = _target->transform().Object();
  if (vfx) vfx->Instantiate(&place);
  for (const Cost& reward : rewards->RollRewards(1, 0, 0)) {
    if (!reward.currency) continue;
    assets.Get<Bank>()->Add(reward);
    FlyToBar(reward, place);
  }
}

std::string HeroAbilityRewardOnMovementEffect::effectString() const {
  // Counts down to the next reward: with an interval of 10 and 3.4 covered, it shows 6m.
  return Engine::Format("{0}m", Engine::FloorToInt(double(_stepInterval - _accumulatedMovement)));
}

void LineColor::OnUpdate() {
  if (line) line->SetColor(lineColor);
}

}  // namespace Kelbo
