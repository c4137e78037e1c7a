#include "Behaviours/AttackProperties.h"

#include <algorithm>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/EffectProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/InstanceAnimation.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/Presence.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Runtime/EntityLibrary.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"

namespace Kelbo {

using Engine::Vector3;

// ---- What they share

void InstancePropertyAttack::Describe(Engine::Fields<InstancePropertyAttack>& f) {
  f.Require<PropertyControllable>(&InstancePropertyAttack::_controllable)
      .Require<AnimationProperty>(&InstancePropertyAttack::_animation)
      .Require<PropertyAudio>(&InstancePropertyAttack::_attackAudio);
}

void InstancePropertyAttack::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  _physics = GetInstance().GetProperty<LegacyInstancePhysics>();
}

const Weapon& InstancePropertyAttack::GetWeapon() const { return StateOf<Inventory>()->GetWeapon(); }

void InstancePropertyAttack::TryAttack(Game& game) {
  const Weapon& weapon = GetWeapon();
  if (!PresenceOf(GetInstance()).canWait) return;
  if (weapon.IsEmpty() || weapon.weaponType != weaponType) return;
  const double now = Engine::App::Current().clock.Time();
  if (1 / weapon.attacksPerSecond >= now - _lastAttack) return;
  _lastAttack = now;
  _animation->PlayClip(weapon.animation);
  _attackAudio->PlaySound(weapon.soundFx);
  Attack(game, GetInstancesInRange(game));
}

InstancePropertyAttack::Targets InstancePropertyAttack::GetInstancesInRange(const Game& game) const {
  Targets targets;
  for (const auto& [guid, entity] : game.Entities()) {
    if (entity.get() == &GetInstance().GetEntity() || !entity->HasProperty<PropertyHealth>()) continue;
    for (const auto& each : game.GetStage()->GetInstances(*entity))
      if (!game.GetStage()->IsDestroyed(each.Get()) && IsInRange(*each)) targets.push_back(each);
  }
  return targets;
}

bool InstancePropertyAttack::IsInRange(const Instance& instance) const {
  const Vector3 way = VectorTo(instance);
  return way.Length() < attackDistance && Vector3::Angle(way, GetForward()) < attackAngle;
}

Vector3 InstancePropertyAttack::VectorTo(const Instance& target) const {
  return target.GetTransform().Position() - GetTransform().Position();
}

Vector3 InstancePropertyAttack::GetForward() const {
  return !_controllable && _physics ? _physics->Forward() : GetTransform().Forward();
}

void InstancePropertyAttack::SetForward(const Vector3& direction) {
  if (_controllable)
    _controllable->SetForward({direction.x, direction.z});
  else if (_physics)
    _physics->SetForward(direction);
}

// ---- Striking

PropertyWield::PropertyWield()
    : PropertyFor("62706b2b-8a05-4bcd-904b-d74c1d28f225", "Can Strike",
                  "Strikes what is near, with a sword in hand.") {
  weaponType = WeaponType::Melee;
  damageParticles = Engine::App::Current().assets.Find<Engine::Template>("effect/hit");
}

void InstancePropertyWield::Attack(Game&, const Targets& targets) {
  if (!targets.empty()) StartRoutine(TurnAndStrike(targets));
}

Engine::Routine InstancePropertyWield::TurnAndStrike(Targets targets) {
  Vector3 middle;
  for (const auto& target : targets) middle += VectorTo(*target) / float(targets.size());
  const Vector3 start = GetForward(), end = middle.Normalized();
  for (float elapsed = 0; elapsed < attackDelay;) {
    elapsed += Engine::App::Current().clock.DeltaTime();
    SetForward(Vector3::Lerp(start, end, elapsed / attackDelay));
    co_await Engine::Wait::Frame();
  }
  for (const auto& target : targets)
    if (target) Strike(*target);
}

void InstancePropertyWield::Strike(Instance& target) {
  const Vector3 direction = VectorTo(target).Normalized();
  if (auto* health = target.GetProperty<InstancePropertyHealth>())
    health->SetHealth(health->Health() - GetWeapon().damage);
  if (auto* walker = target.GetProperty<InstancePropertyControllable>())
    walker->Push(Engine::Vector2(direction.x, direction.z) * pushForce);
  if (damageParticles)
    damageParticles->InstantiateAt(target.GetTransform().Position() + Vector3::One - direction, {})
        .Destroy(1);
}

// ---- Shooting

PropertyShootProjectile::PropertyShootProjectile()
    : PropertyFor("18dcc8aa-34b4-4982-bc6d-4f4c178c3a3e", "Can Shoot", "Shoots, with a blaster in hand.") {
  weaponType = WeaponType::Gun;
  attackDistance = 12;
  attackAngle = 90;
}

void InstancePropertyShootProjectile::Attack(Game& game, const Targets& targets) {
  const Weapon& weapon = GetWeapon();
  if (!weapon.projectile) return;
  Vector3 aim = GetForward();
  if (weapon.aimType == WeaponAim::AutoAim && !targets.empty()) {
    const auto nearest = std::ranges::min_element(
        targets, {}, [&](const auto& target) { return VectorTo(*target).SquaredLength(); });
    aim = VectorTo(**nearest);
    SetForward(aim);
  }
  // At once, since the shot leaves now.
  const Vector3 heading(0, Vector3::SignedAngle(Vector3::Forward, {aim.x, 0, aim.z}, Vector3::Up), 0);
  GetInstance().SetRotation(heading);
  if (!game.IsCrowded()) game.Spawn(*weapon.projectile, GetTransform().TransformPoint(spawnOffset), heading);
}

void RegisterAttackProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyWield>("Wield");
  assets.Declare<PropertyShootProjectile>("ShootProjectile");
}

}  // namespace Kelbo
