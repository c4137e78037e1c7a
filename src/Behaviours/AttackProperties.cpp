#include "Behaviours/AttackProperties.h"

#include <algorithm>

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/EffectProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/InstanceAnimation.h"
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

void PropertyAttack::Describe(Engine::Fields<PropertyAttack>& f) {
  f.Base<Property>().Bind("options", &PropertyAttack::options);
}
void InstancePropertyAttack::Describe(Engine::Fields<InstancePropertyAttack>& f) {
  f.Bind("options", &InstancePropertyAttack::_options)
      .Require<PropertyControllable>(&InstancePropertyAttack::_controllable)
      .Require<AnimationProperty>(&InstancePropertyAttack::_animation)
      .Require<PropertyAudio>(&InstancePropertyAttack::_attackAudio);
}

const Weapon& InstancePropertyAttack::GetWeapon() const {
  return Engine::App::Current().assets.Get<Inventory>()->GetWeapon();
}

void InstancePropertyAttack::TryAttack(Game& game) {
  const Weapon& weapon = GetWeapon();
  if (!PresenceOf(GetInstance()).canWait) return;
  if (weapon.IsEmpty() || weapon.weaponType != _options.weaponType) return;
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
  return way.Length() < _options.attackDistance &&
         Vector3::Angle(way, _controllable->Forward()) < _options.attackAngle;
}

Vector3 InstancePropertyAttack::VectorTo(const Instance& target) const {
  return target.GetTransform().Position() - GetTransform().Position();
}

void InstancePropertyAttack::SetForward(const Vector3& direction) {
  _controllable->SetForward({direction.x, direction.z});
}

// ---- Striking

PropertyWield::PropertyWield() {
  guid = "62706b2b-8a05-4bcd-904b-d74c1d28f225";
  handlerName = "Can Strike";
  description = "Strikes what is near, with a sword in hand.";
  options.weaponType = WeaponType::Melee;
  options.damageParticles = Engine::App::Current().assets.Find<Engine::Template>("effect/hit");
}

void InstancePropertyWield::Attack(Game&, const Targets& targets) {
  if (!targets.empty()) StartRoutine(TurnAndStrike(targets));
}

Engine::Routine InstancePropertyWield::TurnAndStrike(Targets targets) {
  Vector3 middle;
  for (const auto& target : targets) middle += VectorTo(*target) / float(targets.size());
  const Vector3 start = GetTransform().Forward(), end = middle.Normalized();
  for (float elapsed = 0; elapsed < _options.attackDelay;) {
    elapsed += Engine::App::Current().clock.DeltaTime();
    SetForward(Vector3::Lerp(start, end, elapsed / _options.attackDelay));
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
    walker->Push(Engine::Vector2(direction.x, direction.z) * _options.pushForce);
  if (_options.damageParticles)
    _options.damageParticles->InstantiateAt(target.GetTransform().Position() + Vector3::One - direction, {})
        .Destroy(1);
}

// ---- Shooting

void PropertyShootProjectile::Describe(Engine::Fields<PropertyShootProjectile>& f) {
  f.Base<PropertyAttack>().Bind("spawnOffset", &PropertyShootProjectile::spawnOffset);
}
void InstancePropertyShootProjectile::Describe(Engine::Fields<InstancePropertyShootProjectile>& f) {
  f.Base<InstancePropertyAttack>().Bind("spawnOffset", &InstancePropertyShootProjectile::_spawnOffset);
}

PropertyShootProjectile::PropertyShootProjectile() {
  guid = "18dcc8aa-34b4-4982-bc6d-4f4c178c3a3e";
  handlerName = "Can Shoot";
  description = "Shoots, with a blaster in hand.";
  options.weaponType = WeaponType::Gun;
  options.attackDistance = 12;
  options.attackAngle = 90;
}

void InstancePropertyShootProjectile::Attack(Game& game, const Targets& targets) {
  const Weapon& weapon = GetWeapon();
  if (!weapon.projectile) return;
  Vector3 aim = GetTransform().Forward();
  if (weapon.aimType == WeaponAim::AutoAim && !targets.empty()) {
    const auto nearest = std::ranges::min_element(
        targets, {}, [&](const auto& target) { return VectorTo(*target).SquaredLength(); });
    aim = VectorTo(**nearest);
    SetForward(aim);
  }
  // At once, since the shot leaves now.
  const Vector3 heading(0, Vector3::SignedAngle(Vector3::Forward, {aim.x, 0, aim.z}, Vector3::Up), 0);
  GetInstance().SetRotation(heading);
  game.Spawn(*weapon.projectile, GetTransform().TransformPoint(_spawnOffset), heading);
}

void RegisterAttackProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyWield>("Wield");
  assets.Declare<PropertyShootProjectile>("ShootProjectile");
}

}  // namespace Kelbo
