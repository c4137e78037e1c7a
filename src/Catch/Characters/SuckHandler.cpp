/*
 * Turns hits into a picture that is pulled towards the shooter, with particles and animations
 * beside it. ApplyDamage restarts the time since the hit and notes the direction; OnUpdate
 * advances that time and lets UpdateMaterial write both strength and direction to the sprite.
 * OnDeath cuts the effects loose so that they can finish after the object is gone.
 */
#include "Catch/Characters/SuckHandler.h"

#include "Catch/Characters/SuckableDisplays.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/ParticleSystem.h"
#include "Engine/Rendering/SpriteRenderer.h"

namespace Kelbo {
namespace {

// From here on it lives by itself.
void Detach(Engine::SceneObject& object) {
  // A child would be destroyed together with its parent. Its Lifetime, if it has one, is set
  // ticking at this point.
  object.SetParent(nullptr);
  if (auto* lifetime = object.GetComponent<Lifetime>()) lifetime->ticking = true;
}

void Trigger(const Engine::Ref<Engine::StateMachine>& animator) {
  if (animator) animator->SetTrigger("Hit");
}

int OneOrTwo() { return Engine::App::Current().random.Range(1, 3); }

}  // namespace

void SuckHandler::OnStart() {
  _suckable = &Object().Require<ISuckable>();
  _aiBlackboard = StateOf<AIBlackboard>();
  if (lockedDisplay) lockedDisplay->SetData(*_suckable);
}

void SuckHandler::OnUpdate() {
  // The picture is at rest again; most are.
  const bool wasStill = _timeSinceHit > suckStrengthByHitTime.LastTime();
  _timeSinceHit += Engine::App::Current().clock.DeltaTime();
  // Judged by the time before this step, so the frame that passes the end still counts: with an
  // end at 0.4, a step from 0.39 to 0.41 writes the material once more.
  if (!wasStill) UpdateMaterial();
}

void SuckHandler::UpdateMaterial() const {
  // The suckable is null until OnStart has run.
  if (!spriteRenderer || !_suckable) return;
  // Quick hits pull less: an interval of 0.2 lies halfway between 0.1 and 0.3, which gives 0.55.
  const float pace = Engine::Lerp(0.1f, 1, Engine::InverseLerp(0.1f, 0.3f, _damageInterval));
  // Grows with the damage taken: 0.25 at full health, 0.625 at half and 1 at none. The clamp holds
  // it at 1 when hit points fall below 0.
  const float worn = Engine::Clamp01(1 - 0.75f * _suckable->currHP() / _suckable->maxHP());
  const float strength = pace * suckStrengthByHitTime.Evaluate(_timeSinceHit) * suckStrengthMod * worn;
  const Engine::Vector3 scale =
      spriteContainer ? spriteContainer->transform.LocalScale() : Engine::Vector3::One;
  // Multiplying the direction by the container's scale turns it round for a mirrored picture,
  // where x is -1.
  spriteRenderer->overrides.Set("_Strength", strength);
  spriteRenderer->overrides.Set("_SuckDirection",
                                Engine::Vector4(_hitDirection.x * scale.x, _hitDirection.y * scale.y, 0, 0));
}

void SuckHandler::ApplyDamage(float damageInterval) {
  _timeSinceHit = 0;
  _damageInterval = damageInterval;
  // Without a blackboard the former direction stays, which is to the right at first.
  if (_aiBlackboard)
    _hitDirection = (_aiBlackboard->firePosition - GetTransform().Position()).Normalized().XY();
  Trigger(hitAnimator);
  Trigger(bonusHitAnimator);
  if (hitParticles) hitParticles->Emit(10);
  if (suckParticles) suckParticles->Emit(OneOrTwo());
}

void SuckHandler::OnDeath() {
  if (suckParticles) Detach(suckParticles->Object());
  if (hitParticles) Detach(hitParticles->Object());
  if (deathParticles) {
    Detach(deathParticles->Object());
    deathParticles->Emit(OneOrTwo());
  }
  if (!xpDisplay) return;
  xpDisplay->SetActive(true);
  Detach(*xpDisplay);
  xpDisplay->transform.SetPosition(GetTransform().Position());
}

void SuckHandler::ShowLocked() {
  if (lockedDisplay) lockedDisplay->Show();
}

void SuckAnim::OnCreated() {
  Object().Require<Engine::SpriteRenderer>().overrides.Set(
      "_TexCount", Engine::Vector4(float(texCount.x), float(texCount.y), 0, 0));
}

}  // namespace Kelbo
