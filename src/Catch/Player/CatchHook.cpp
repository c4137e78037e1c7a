/*
 * Drives one hook from the shot to its return. The animation moves fireTime, and OnUpdate reads it
 * to time the bite, shape the rope and notice the end of the flight, while damage follows a timer
 * of its own. Remove lets go of the target and flies back empty; Retract keeps the target and
 * reels it in. Both ways lead to End, which gives the hook back to the gun for another shot, so
 * Initialize has to reset whatever the last flight left behind.
 */
#include "Catch/Player/CatchHook.h"

#include "Catch/Characters/ISuckable.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Player/CatchGun.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Util/Shortcuts.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Haptics.h"
#include "Foundation/VectorUtils.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

static Engine::App& App() { return Engine::App::Current(); }

static float RandomSign() { return App().random.Range(0, 2) ? 1.0f : -1.0f; }

// A quarter turn to the left with length 1: (3, 0) gives (0, 1), so offsets across the rope do not
// grow with its length.
static Vector3 Perpendicular(const Vector3& way) {
  const Vector2 along = way.XY().Normalized();
  return {-along.y, along.x, 0};
}

// ---- Its life

void CatchHook::OnCreated() {
  _startColor = lineRenderer->startColor;
  _endColor = lineRenderer->endColor;
}

// It may have been out before.
void CatchHook::Initialize(CatchGun& gun, std::shared_ptr<const PlayerData> data, ISuckable& target,
                           bool impotent) {
  _blackboard = StateOf<AIBlackboard>();
  _gun = &gun;
  _data = std::move(data);
  _suckable = &target;
  _impotent = impotent;
  _attached = _remove = _retract = false;
  fireTime = _damageTimer = 0;
  _pulses.clear();
  if (_poison > 0) SetPoisonAmount(0);
  if (hookAnimator) hookAnimator->SetBool("Open", true);
  _lastTargetPos = target.transform().Position();
  _curvinessMod = App().random.Range(0.5f, 0.8f) * RandomSign();
  _pulseSpeed = suckSpeed * App().random.Range(0.75f, 1.25f);
  // Fixed for the whole shot. 100 HP at 20 damage a second last 5 seconds, so the curve is read at
  // 5. GetDPS needs _data and _suckable, which is why they are set above.
  _damageInterval = suckIntervalCurve.Evaluate(target.maxHP() / GetDPS());
  // At least two points, because DrawRope divides by their number less one.
  lineRenderer->points.assign(size_t(std::max(numPoints, 2)), gun.firePosition());
}

float CatchHook::GetDPS() const {
  return _data->GetWeaponDPS(StateOf<CurrentWeather>()->current, _suckable.Get());
}

// From where it is now, also in mid-flight.
void CatchHook::Return(const char* state) const { animator->Play(state, 1 - Engine::Clamp01(fireTime)); }

void CatchHook::Remove() {
  // Without a target the gun's searches no longer match this hook, and the rope keeps to
  // _lastTargetPos on its way back.
  _suckable = nullptr;
  _remove = true;
  _attached = _retract = false;
  // The clip starts as far in as the hook is already back: at a fireTime of 0.4 it begins at 0.6,
  // so the hook does not jump.
  Return("Break");
  if (hookAnimator) hookAnimator->SetBool("Open", true);
  PlaySound(SFX::HookDetach);
}

void CatchHook::Retract() {
  _attached = _remove = false;
  _retract = true;
  Return("Retract");
  PlaySound(SFX::HookRetract);
}

void CatchHook::DestroyCaught() const {
  if (_retract && _suckable) _suckable->go().Destroy();
}

void CatchHook::End() { _gun->ReduceHookCount(*this); }

// ---- Each frame

void CatchHook::OnUpdate() {
  if (!_gun) return;
  Damage();
  MovePulses();
  Bite();
  // Has to come before ReelIn, which puts the caught target at the rope's last point.
  DrawRope();
  // Somebody else took it away.
  if (!_suckable && _retract) _remove = true;
  if (!_suckable && !_remove) Remove();
  // Returns at once: with _retract also set, ReelIn would hand the hook in a second time.
  if (_remove && fireTime <= 0) return End();
  if (_retract) ReelIn();
}

void CatchHook::Damage() {
  _damageTimer += App().clock.DeltaTime();
  if (!_suckable || _retract || _suckable->invulnerable() || _impotent || _damageTimer <= _damageInterval)
    return;
  // One interval is taken off instead of starting from 0, so that left-over time counts: with an
  // interval of 0.25, a timer at 0.27 goes on from 0.02.
  _damageTimer -= _damageInterval;
  _suckable->ApplyDamage(CurrentDamage() * _damageInterval, _damageInterval);
  PlaySound(SFX::OnHookSuck);
  RegisterSuck();
}

float CatchHook::CurrentDamage() const {
  // With 10 DPS, a boost of 2, a percentage of 0.5 and an additive of 3 this is 10 * 2 * 1.5 + 3 =
  // 33. The player's status multiplies the whole sum, the additive part included.
  const float damage = GetDPS() * GetEffectValue(GameEffect::DamageBoost, 1) *
                           (1 + GetEffectValue(GameEffect::DamagePercentage, 0)) +
                       GetEffectValue(GameEffect::DamageAdditive, 0);
  const auto& player = _blackboard->player;
  const bool isBoosted = player && player->HasStatusEffect(StatusEffect::DamageMultiplier);
  return isBoosted ? damage * player->GetStatusEffectValue(StatusEffect::DamageMultiplier) : damage;
}

// A pulse runs down the rope, a moment later.
void CatchHook::RegisterSuck() {
  const float delay = App().random.Range(0.0f, 0.1f);
  // Place 1 is the target's end. A delay of 0.1 at speed 4 starts the pulse at 1.4, so it reaches
  // the rope 0.1 seconds later. The sign picks the side it bulges to.
  _pulses.push_back({1 + delay * _pulseSpeed, App().random.Range(0.5f, 1.0f) * suckSize * RandomSign()});
}

void CatchHook::MovePulses() {
  const float way = App().clock.DeltaTime() * _pulseSpeed;
  for (Pulse& pulse : _pulses) pulse.place -= way;
  // Kept beyond 0, since the part behind its middle is still on the rope there. Past -1 even the
  // gun's end is more than 1 away from it.
  std::erase_if(_pulses, [](const Pulse& pulse) { return pulse.place < -1; });
}

void CatchHook::Bite() {
  if (fireTime < 1 || _attached || _remove || _retract || !_suckable) return;
  // Has reached the target and turns back without attaching.
  if (_impotent) return Remove();
  PlaySound(SFX::HookAttach);
  _attached = true;
  _suckable->HookAttached();
  Haptics::SoftFeedback();
  if (hookAnimator) hookAnimator->SetBool("Open", false);
}

void CatchHook::ReelIn() {
  if (_suckable && _suckable->isSuckedIntoGun()) {
    Engine::Transform& caught = _suckable->transform();
    caught.SetPosition(Vector3(lineRenderer->points.back().XY()));
    caught.SetLocalScale(Vector3::One * Engine::Clamp01(fireTime));
  }
  if (fireTime > 0) return;
  Haptics::LightFeedback();
  DestroyCaught();
  End();
}

// ---- The rope

float CatchHook::PulsesAt(float t) const {
  float height = 0;
  for (const Pulse& pulse : _pulses)
    if (pulse.place <= 1) height += suckCurve.Evaluate(std::abs(t - pulse.place)) * pulse.height;
  return height * suckStrengthCurve.Evaluate(t);
}

void CatchHook::DrawRope() {
  // Not while reeling in: the target then sits at the end of the rope, and following it would make
  // the rope chase itself.
  if (_suckable && !_retract) _lastTargetPos = _suckable->transform().Position();
  const Vector3 from(_gun->firePosition().XY()), to(_lastTargetPos.XY());
  const Vector3 bend(_gun->ropeBiasPoint->transform.Position().XY());
  const Vector3 across = Perpendicular(to - from);
  const float progress = Engine::Clamp01(fireTime), biasTime = _gun->ropeBiasTime;
  const Vector3 reach = (to - from) * progress;
  auto& points = lineRenderer->points;
  for (size_t i = 0; i < points.size(); ++i) {
    const float t = float(i) / float(points.size() - 1);
    // Fully out and with a skew of 1, side is 1 at both ends and 0 halfway, so the bow is flat at
    // the ends and highest in the middle.
    const float side = 2 * std::abs(std::pow(t * progress, skew) - 0.5f);
    const float bow = 1 - side * side;
    const float away = std::abs(t - biasTime) / biasTime;
    // Pulls towards the bias point by half at most, at t = biasTime, and fades to nothing at 0 and
    // at twice biasTime. With 0.05 only the first tenth of the rope bends. biasTime has to be
    // above 0.
    const float bias = 0.5f * Engine::Clamp01(1 - away * away);
    const Vector3 straight = from + reach * t;
    const Vector3 bent = straight + (bend - straight) * bias;
    const float height =
        bow * curviness * _curvinessMod + ropeAnimationCurve.Evaluate(t) * waveSize + PulsesAt(t);
    // Progress counts twice, here and in reach: at 0.5 the straight part of the rope ends a
    // quarter of the way out, at 1 on the target.
    points[i] = from + (across * height + bent - from) * progress;
  }
  PlaceHead(from, to);
}

void CatchHook::PlaceHead(const Vector3& from, const Vector3& to) const {
  if (!hookHeadContainer) return;
  const bool isLeft = _gun->firePointTarget->transform.Position().x < _gun->GetTransform().Position().x;
  const float base = isLeft ? 180 : 0;
  const float angle = MirtVector2Utils::GetAngle(from.XY(), to.XY());
  // Turns the short way round: from 180 to -170 is 10 degrees, so halfway out the head stands at
  // 185.
  const float turn = base + Engine::Clamp01(fireTime) * Engine::DeltaAngle(base, angle);
  hookHeadContainer->transform.SetPosition(lineRenderer->points.back());
  hookHeadContainer->transform.SetEuler({0, 0, turn});
}

void CatchHook::SetPoisonAmount(float amount) {
  _poison = amount;
  const Vector3 across = Perpendicular(_lastTargetPos - _gun->firePosition());
  lineRenderer->overrides.Set("_PoisonProgress", amount);
  lineRenderer->overrides.Set("_ExpandDirection", Engine::Vector4(across.x, across.y, 0, 0));
  // Mixed from the remembered colour, not the present one, so repeated calls do not add up and 0
  // brings back the healthy rope. The start of the rope changes only once the amount is full.
  lineRenderer->endColor = Engine::Color::Lerp(_endColor, {0.55f, 0.85f, 0.25f}, amount);
  lineRenderer->startColor = amount >= 1 ? lineRenderer->endColor : _startColor;
}

}  // namespace Kelbo
