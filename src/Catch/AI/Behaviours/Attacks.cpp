#include "Catch/AI/Behaviours/Attacks.h"

#include "Catch/AI/CreatureAgent.h"
#include "Catch/AI/EnemyAI.h"
#include "Catch/Characters/CatchProjectile.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Player/CatchGun.h"
#include "Catch/Player/CatchHook.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerDamageReceiver.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Math/Functions.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Scene/Template.h"
#include "Foundation/SceneObjectUtils.h"
#include "Foundation/VectorUtils.h"

namespace Kelbo {

using Engine::SceneObject;
using Engine::Vector2;
using Engine::Vector3;
using MirtVector2Utils::GetAngle;
using MirtVector2Utils::GetVector;
using TemplateRef = std::shared_ptr<Engine::Template>;

namespace {

// Null where the designer has set none.
SceneObject* CreateAt(const TemplateRef& prefab, const Vector3& place) {
  return prefab ? &prefab->InstantiateAt(place, {}) : nullptr;
}

// The same one again, if there was one.
void ShowAt(Engine::Ref<SceneObject>& effect, const TemplateRef& prefab, const Vector3& place) {
  if (!effect) {
    effect = CreateAt(prefab, place);
    return;
  }
  effect->transform.SetPosition(place);
  effect->SetActive(false);  // they play when they are switched on
  effect->SetActive(true);
}

// An effect that fades out by itself once its source is gone.
void LetFade(Engine::Ref<SceneObject>& effect) {
  const auto fading = std::exchange(effect, nullptr);
  if (!fading) return;
  if (auto* lifetime = fading->GetComponent<Lifetime>()) lifetime->ticking = true;
}

}  // namespace

// ---- Dash

void EnemyBehaviourDashData::Describe(Engine::Fields<EnemyBehaviourDashData>& f) {
  f.Field("dashWaitDuration", &EnemyBehaviourDashData::dashWaitDuration)
      .Field("dashDistance", &EnemyBehaviourDashData::dashDistance)
      .Field("dashDuration", &EnemyBehaviourDashData::dashDuration)
      .Field("aoeWidth", &EnemyBehaviourDashData::aoeWidth)
      .Field("damage", &EnemyBehaviourDashData::damage)
      .Field("dashLinePrefab", &EnemyBehaviourDashData::dashLinePrefab)
      .Field("dashParticlesPrefab", &EnemyBehaviourDashData::dashParticlesPrefab);
}

void DashLine::SetPoints(const Vector2& start, const Vector2& end, float duration) const {
  line->points.assign({Vector3(start), Vector3(end)});
  if (animator) animator->speed = duration > 0 ? 1 / duration : 1;
}

void EnemyBehaviourDash::OnBehaviourStarted() {
  agent().SetEnabled(false);
  _state = State::None;
}

void EnemyBehaviourDash::OnBehaviourEnded() {
  HideLine();
  agent().SetEnabled(true);
}

void EnemyBehaviourDash::HideLine() const {
  if (_spawnedDashLine) _spawnedDashLine->SetActive(false);
}

void EnemyBehaviourDash::OnDestroyed() {
  constexpr float fading = 1;
  if (_spawnedDashLine) _spawnedDashLine->Destroy();
  if (_dashParticles) _dashParticles->Destroy(fading);
}

void EnemyBehaviourDash::UpdateBehaviour() {
  if (_state == State::None)
    Aim();
  else if (_state == State::Waiting)
    Wait();
  else
    Rush();
}

void EnemyBehaviourDash::Aim() {
  _isComplete = false;
  _startPos = creaturePosition();
  const Vector3 direction = (playerPosition() - _startPos).Normalized();
  _endPos = Vector3((_startPos + direction * data().dashDistance).XY());
  ShowAt(_spawnedDashLine, data().dashLinePrefab, _startPos);
  if (_spawnedDashLine)
    _spawnedDashLine->Require<DashLine>().SetPoints(_startPos.XY(), _endPos.XY(), data().dashWaitDuration);
  _hasDamaged = false;
  _waitTime = 0;
  _state = State::Waiting;
}

void EnemyBehaviourDash::Wait() {
  _waitTime += frameTime();
  if (_waitTime <= data().dashWaitDuration) return;
  _dashTime = 0;
  _state = State::Dashing;
  ShowAt(_dashParticles, data().dashParticlesPrefab, _startPos);
}

void EnemyBehaviourDash::Rush() {
  _dashTime += frameTime();
  const float share = data().dashDuration > 0 ? _dashTime / data().dashDuration : 1;
  SetCreaturePosition(Vector3(Vector3::Lerp(_startPos, _endPos, share).XY()));
  if (_dashParticles) _dashParticles->transform.SetPosition(creaturePosition());
  if (share >= 0.5f && !_hasDamaged) {
    _hasDamaged = true;
    HitPlayer();
  }
  if (_dashTime <= data().dashDuration) return;
  _state = State::None;
  _isComplete = true;
  HideLine();
}

void EnemyBehaviourDash::HitPlayer() const {
  const auto strikes = [this](const Engine::Collider2D& collider) {
    const auto* receiver = collider.Object().GetComponent<PlayerDamageReceiver>();
    if (receiver) receiver->player().ApplyDamage(data().damage);
    return receiver != nullptr;
  };
  if (Vector3::Distance(_startPos, _endPos) >= 1e-3f) {
    for (const auto& met : Raycast2DUtils::WideRaycastAll(_startPos.XY(), _endPos.XY(), data().aoeWidth))
      if (strikes(*met.collider)) return;
    return;
  }
  // With the player on it the creature goes nowhere; it hits all the same.
  auto& physics = Engine::App::Current().System<Engine::PhysicsWorld2D>();
  for (const auto* collider : physics.OverlapCircle(_startPos.XY(), data().aoeWidth / 2))
    if (strikes(*collider)) return;
}

// ---- Spike

void EnemyBehaviourSpikeData::Describe(Engine::Fields<EnemyBehaviourSpikeData>& f) {
  f.Field("warningPrefab", &EnemyBehaviourSpikeData::warningPrefab)
      .Field("spikeCount", &EnemyBehaviourSpikeData::spikeCount)
      .Field("separationTime", &EnemyBehaviourSpikeData::separationTime)
      .Field("maxRange", &EnemyBehaviourSpikeData::maxRange)
      .Field("warnDuration", &EnemyBehaviourSpikeData::warnDuration)
      .Field("hitSize", &EnemyBehaviourSpikeData::hitSize)
      .Field("scale", &EnemyBehaviourSpikeData::scale)
      .Field("damage", &EnemyBehaviourSpikeData::damage);
}

Engine::Routine EnemyBehaviourSpike::StrikeAround() {
  _isComplete = false;
  const auto own = std::static_pointer_cast<const EnemyBehaviourSpikeData>(_data);
  for (int i = 0; i < own->spikeCount; ++i) {
    const Vector2 target = playerPosition().XY() + MirtVector2Utils::RandomVectorAngle(own->maxRange);
    if (PlayerController* struck = player()) struck->StartRoutine(Strike(struck, own, target));
    co_await Engine::Wait::Seconds(double(own->separationTime));
  }
  _isComplete = true;
}

Engine::Routine EnemyBehaviourSpike::Strike(Engine::Ref<PlayerController> player,
                                            std::shared_ptr<const EnemyBehaviourSpikeData> data,
                                            Vector2 target) {
  if (SceneObject* warning = CreateAt(data->warningPrefab, Vector3(target))) {
    const float side = Engine::App::Current().random.Range(0, 2) ? 1.0f : -1.0f;
    warning->transform.SetLocalScale(Vector3(side, 1, 1) * data->scale);
  }
  co_await Engine::Wait::Seconds(double(data->warnDuration));
  const Vector2 place = player->transform().Position().XY();
  if (Vector2::Distance(place, target) <= data->hitSize * data->scale) player->ApplyDamage(data->damage);
}

// ---- Explode

void EnemyBehaviourExplodeData::Describe(Engine::Fields<EnemyBehaviourExplodeData>& f) {
  f.Field("triggerRadius", &EnemyBehaviourExplodeData::triggerRadius)
      .Field("damage", &EnemyBehaviourExplodeData::damage)
      .Field("vfx", &EnemyBehaviourExplodeData::vfx);
}

void EnemyBehaviourExplode::UpdateBehaviour() {
  PlayerController* target = player();
  if (_hasExploded || !target) return;
  if (Vector3::Distance(creaturePosition(), playerPosition()) > data().triggerRadius) return;
  _hasExploded = true;
  CreateAt(data().vfx, agent().Position());
  target->ApplyDamage(data().damage);
  target->OnObjectDestroyed(creature());
  creature().EndCreature();
}

// ---- Projectiles

void EnemyBehaviourFireProjectileData::Describe(Engine::Fields<EnemyBehaviourFireProjectileData>& f) {
  f.Field("fireInterval", &EnemyBehaviourFireProjectileData::fireInterval)
      .Field("prefab", &EnemyBehaviourFireProjectileData::prefab)
      .Field("direction", &EnemyBehaviourFireProjectileData::direction)
      .Field("directionType", &EnemyBehaviourFireProjectileData::directionType);
}

Vector2 EnemyBehaviourFireProjectile::Direction() const {
  if (data().directionType == FireDirection::SetDirection) return data().direction;
  if (data().directionType == FireDirection::EnemyDirection) return agent().velocity().Normalized().XY();
  return (playerPosition() - agent().Position()).Normalized().XY();
}

void EnemyBehaviourFireProjectile::UpdateBehaviour() {
  const double now = TimeUtility::GetTime();
  if (now <= _lastFireTime + double(data().fireInterval)) return;
  _lastFireTime = now;
  const Vector2 direction = Direction();
  const Vector3 place = agent().Position() + Vector3(direction);
  if (SceneObject* shot = CreateAt(data().prefab, place)) shot->Require<CatchProjectile>().Init(direction);
}

// ---- Poison

void EnemyBehaviourPoisonData::Describe(Engine::Fields<EnemyBehaviourPoisonData>& f) {
  f.Field("poisonTravelTime", &EnemyBehaviourPoisonData::poisonTravelTime)
      .Field("poisonDPS", &EnemyBehaviourPoisonData::poisonDPS)
      .Field("poisonPrefab", &EnemyBehaviourPoisonData::poisonPrefab);
}

static constexpr Vector3 nowhere{10000, 10000, 0};

void EnemyBehaviourPoison::OnBehaviourStarted() {
  _suckTime = 0;
  _poison = CreateAt(data().poisonPrefab, nowhere);
}
void EnemyBehaviourPoison::OnBehaviourEnded() { LetFade(_poison); }

void EnemyBehaviourPoison::UpdateBehaviour() {
  PlayerController* catcher = player();
  if (!catcher) return;
  const float travel = data().poisonTravelTime;
  for (CatchHook* hook : catcher->gun->FindHooks(creature())) {
    const bool hasArrived = _suckTime >= travel;
    hook->SetPoisonAmount(hasArrived ? 1 : _suckTime / travel);
    if (_poison) _poison->transform.SetPosition(hasArrived ? playerPosition() : nowhere);
    _suckTime += frameTime();
    // This may be the end of the hook.
    if (hasArrived) return catcher->ApplyDamage(frameTime() * data().poisonDPS);
  }
}

// ---- Breeze

void EnemyBehaviourBreezeData::Describe(Engine::Fields<EnemyBehaviourBreezeData>& f) {
  f.Field("blowTurnSpeed", &EnemyBehaviourBreezeData::blowTurnSpeed)
      .Field("blowTurnFrequency", &EnemyBehaviourBreezeData::blowTurnFrequency)
      .Field("blowStrength", &EnemyBehaviourBreezeData::blowStrength)
      .Field("breezePrefab", &EnemyBehaviourBreezeData::breezePrefab);
}

void EnemyBehaviourBreeze::OnBehaviourStarted() {
  _breeze = CreateAt(data().breezePrefab, playerPosition());
  if (_breeze)
    for (auto* particles : _breeze->AllInChildren<Engine::ParticleSystem>()) particles->Play();
  _blowAngle = GetAngle(creaturePosition().XY(), playerPosition().XY());
}

void EnemyBehaviourBreeze::OnBehaviourEnded() {
  if (_breeze)
    for (auto* particles : _breeze->AllInChildren<Engine::ParticleSystem>()) particles->Stop();
  LetFade(_breeze);
}

void EnemyBehaviourBreeze::UpdateBehaviour() {
  const float time = float(Engine::App::Current().clock.Time());
  const float noise = Engine::Clamp01(Engine::Noise(time * data().blowTurnFrequency, 0));
  _blowAngle += frameTime() * (noise * 2 - 1) * data().blowTurnSpeed;
  if (_breeze) {
    _breeze->transform.SetPosition(playerPosition());
    _breeze->transform.SetEuler({0, 0, _blowAngle});
  }
  if (PlayerController* pushed = player())
    pushed->Move(GetVector(_blowAngle) * (data().blowStrength * frameTime()));
}

}  // namespace Kelbo
