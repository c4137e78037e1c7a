/*
 * Runs the older ways to do harm: by touch and by shots. A shooter calls LegacyProjectiles::Fire,
 * which builds a shot from a template and starts it with Init; the first contact then takes
 * health, pushes the victim and ends the shot. Each live shot is known in two places: in its
 * shooter's list, which Clear empties, and in a queue shared by the whole app, which limits their
 * number. The shot's template must be declared before the two kinds that fire it, as they keep a
 * pointer to it.
 */
#include "Behaviours/LegacyCombat.h"

#include <algorithm>
#include <cmath>
#include <deque>

#include "Behaviours/EffectProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/LegacyPhysics.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/Audio.h"
#include "Engine/Core/App.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Rendering/MeshRenderer.h"
#include "Engine/Scene/Template.h"
#include "Runtime/Game.h"
#include "Runtime/PlayLimits.h"

namespace Kelbo {

using Engine::Vector3;

// ---- Touching

LegacyPropertyDamager::LegacyPropertyDamager()
    : PropertyFor("3588f7e9-e4a2-4eee-bac3-3f7815357048", "Hurts (older)",
                  "Takes health from all who touch it.") {
  SetHidden(true);
}
void LegacyInstancePropertyDamager::Describe(Engine::Fields<LegacyInstancePropertyDamager>& f) {
  f.Require<CollisionsProperty>(&LegacyInstancePropertyDamager::_collisions)
      .Require<PropertyAudio>(&LegacyInstancePropertyDamager::_audio)
      .Require<PropertyEffects>(&LegacyInstancePropertyDamager::_effects);
}

// The sound plays for whatever is touched, even a thing without health; only what follows needs a
// victim.
void LegacyInstancePropertyDamager::UpdateProperty(Game&) {
  if (_collisions->GetCollided().empty()) return;
  _audio->PlayAtPoint(sound.Value(), GetTransform().Position());
  const auto victims = _collisions->GetCollidedInstanceByProperty<PropertyHealth>();
  if (victims.empty()) return;
  // Searched once for all victims. It stays null if no effect has this guid, and null is then what
  // PlayEffect gets.
  std::shared_ptr<EffectAsset> effect;
  for (const auto& known : Engine::App::Current().assets.Get<EffectsLibrary>()->effects)
    if (known->guid == effectGuid.Value()) effect = known;
  // Each victim loses the full damage; it is not shared out. The effect plays once for each of
  // them, through this instance's own effects.
  for (const Instance* victim : victims) {
    if (auto* health = victim->GetProperty<InstancePropertyHealth>())
      health->SetHealth(health->Health() - damage.Value());
    _effects->PlayEffect(effect.get());
  }
}

// ---- Shots

void LegacyProjectileController::Init(float speed, float damage) {
  _damage = damage;
  // Forward comes from the shot's rotation, so the shot must be turned before Init is called.
  rigidBody->SetVelocity(GetTransform().Forward() * speed);
  if (projectileParticles)
    projectileParticles->InstantiateAt(GetTransform().Position(), GetTransform().Rotation(), &Object());
  // Ends shots that never hit anything.
  Object().Destroy(lifespan);
}

// A shot can touch several things before its removal takes effect; the flag lets only the first
// contact count.
void LegacyProjectileController::OnContactEnter(const Engine::Contact& contact) {
  if (_hasExploded) return;
  auto* instance = contact.other.Object().GetComponent<Instance>();
  // The collider may sit on another object than its instance, so the detector is asked when the
  // direct look finds none.
  if (!instance) instance = InstanceCollisionDetector::FindInstance(contact.other);
  if (auto* health = instance ? instance->GetProperty<InstancePropertyHealth>() : nullptr)
    Damage(*instance, *health);
  // Also reached when the thing hit has no health, so walls stop shots too.
  Explode();
}

void LegacyProjectileController::Damage(Instance& instance, InstancePropertyHealth& health) const {
  auto* physics = instance.GetProperty<LegacyInstancePhysics>();
  // The push grows with the share of full health that the hit takes: damage 5 against a maximum of
  // 20 gives a quarter of maxPushForce. The test keeps a maximum of zero out of the division.
  if (physics && health.MaxHealth() > 0)
    physics->Push(GetTransform().Forward() * (maxPushForce * _damage / health.MaxHealth()));
  health.SetHealth(health.Health() - _damage);
}

void LegacyProjectileController::Explode() {
  _hasExploded = true;
  const Vector3 place = GetTransform().Position();
  // The burst is an object of its own, so it outlives the shot and is removed after one second.
  if (impactParticles) impactParticles->InstantiateAt(place, {}).Destroy(1);
  Engine::Audio::Current().PlayAt(hitSound, place);
  Object().Destroy();
}

void LegacyProjectiles::Fire(const Engine::Template& projectile, const Engine::Transform& from,
                             Vector3 offset, float speed, float damage) {
  // Drops entries whose shots are gone, so the list does not grow with each shot ever fired.
  std::erase_if(_projectiles, [](const auto& fired) { return !fired; });
  // The offset is in the shooter's own space, so the muzzle turns along with it.
  Engine::SceneObject& shot = projectile.InstantiateAt(from.TransformPoint(offset), from.Rotation());
  auto& controller = shot.Require<LegacyProjectileController>();
  controller.Init(speed, damage);
  _projectiles.emplace_back(&controller);

  // The stage does not count them.
  struct LastShots : std::deque<Engine::Ref<Engine::SceneObject>> {};
  auto& app = Engine::App::Current();
  // One queue for all shooters, made at the first shot.
  LastShots& last = app.FindSystem<LastShots>() ? app.System<LastShots>() : app.AddSystem<LastShots>();
  last.emplace_back(&shot);
  // Each call adds one shot, so removing one keeps the limit. With a limit of 3, the fourth shot
  // removes the first. Shots that ended by themselves keep their place in the queue until they
  // reach the front.
  if (last.size() <= PlayLimits::olderShots) return;
  if (last.front()) last.front()->Destroy();
  last.pop_front();
}

// Removes only this shooter's shots. Their entries in the shared queue become null, which Fire
// tests for.
void LegacyProjectiles::Clear() {
  for (const auto& fired : _projectiles)
    if (fired) fired->Object().Destroy();
  _projectiles.clear();
}

// ---- Who shoots

LegacyPropertyShootProjectile::LegacyPropertyShootProjectile()
    : PropertyFor("08ab9701-581a-479a-8772-dec3dc9fc508", "Can Shoot (older)",
                  "Shoots, with a blaster in hand.") {
  SetHidden(true);
  weaponType = WeaponType::Gun;
  attackDistance = 12;
  attackAngle = 90;
}

void LegacyInstancePropertyShootProjectile::Attack(Game&, const Targets& targets) {
  Engine::Transform& transform = GetTransform();
  if (GetWeapon().aimType == WeaponAim::AutoAim && !targets.empty()) {
    // Squared lengths give the same order as lengths, without the square root.
    const auto nearest = std::ranges::min_element(
        targets, {}, [&](const auto& target) { return VectorTo(*target).SquaredLength(); });
    const Vector3 way = VectorTo(**nearest);
    // Dropping the height keeps the shooter upright: (3, 5, 4) becomes (0.6, 0, 0.8). A target
    // straight above or below leaves no direction, and the shooter keeps its heading.
    if (const Vector3 aim = Vector3(way.x, 0, way.z).Normalized(); aim != Vector3::Zero)
      transform.SetRotation(Engine::Quaternion::LookRotation(aim));
  }
  _projectiles.Fire(*projectile, transform, spawnOffset, speed, GetWeapon().damage);
}

LegacyPropertyTurret::LegacyPropertyTurret()
    : PropertyFor("f783f233-0566-486b-a336-bcefa05cde11", "Cannon (older)",
                  "Shoots in front of it, again and again.") {
  SetHidden(true);
}

void LegacyInstancePropertyTurret::UpdateProperty(Game&) {
  const double now = Engine::App::Current().clock.Time();
  // The condition is written as a negation so that a rate that is not a number is refused as well.
  // At a rate of 2, a shot at second 10 is followed by one after 10.5.
  const float perSecond = rate.Value(), fast = speed.Value();
  // More than one each frame would fill the world.
  if (!(perSecond > 0) || !std::isfinite(fast) || now <= _lastShootTime + 1 / perSecond) return;
  // Counts from now and not from when the shot was due, so a long frame is not made up for by a
  // burst.
  _lastShootTime = now;
  // A negative speed is allowed and sends the shot backwards.
  _projectiles.Fire(*projectilePrefab, GetTransform(), spawnOffset, std::clamp(fast, -1000.0f, 1000.0f),
                    damage.Value());
}

// ---- Sizes

LegacyPropertyWorldSize::LegacyPropertyWorldSize()
    : PropertyFor("b4a94299-974e-44a1-996b-98f374cff8d3", "World size (older)",
                  "How large the worlds of older games were.") {
  SetHidden(true);
}

// ---- Registration

static std::shared_ptr<Engine::Template> DeclareProjectile(Engine::AssetStore& assets) {
  // Made once and captured by the builder, so all shots share one mesh and one material.
  struct Look {
    std::shared_ptr<Engine::Mesh> mesh = Engine::Mesh::Sphere();
    std::shared_ptr<Engine::Material> material =
        std::make_shared<Engine::Material>(Engine::Color(1, 0.8f, 0.3f));
  };
  return assets.Declare<Engine::Template>("projectile/older", [&](Engine::Template& made) {
    // The builder runs for each new shot, but the burst and the sound are looked up only once, so
    // they must be in the store by then.
    made.builder = [look = std::make_shared<Look>(), burst = assets.Find<Engine::Template>("effect/hit"),
                    sound = assets.Find<Engine::AudioClip>("Hurt")](Engine::SceneObject& object) {
      auto& controller = object.AddComponent<LegacyProjectileController>();
      controller.impactParticles = burst;
      controller.hitSound = sound;
      // Init uses the body without a test, so it must be set here. Without gravity the shot flies
      // straight; continuous detection keeps a fast one from passing through thin things between
      // two steps.
      controller.rigidBody = &object.AddComponentWith<Engine::RigidBody>([](Engine::RigidBody& body) {
        body.useGravity = false;
        body.isContinuous = true;
      });
      object.AddComponent<Engine::SphereCollider>().SetRadius(0.15f);
      // The child is only the visible ball; contacts come from the collider on the shot itself.
      Engine::SceneObject& ball = object.AddChild("Ball");
      ball.transform.SetLocalScale(Vector3::One * 0.3f);
      auto& renderer = ball.AddComponent<Engine::MeshRenderer>();
      renderer.mesh = look->mesh;
      renderer.materials = {look->material};
    };
  });
}

void RegisterLegacyCombat(Engine::AssetStore& assets) {
  // Comes first because both shooting kinds below receive this one template.
  const auto projectile = DeclareProjectile(assets);
  assets.Declare<LegacyPropertyDamager>("LegacyDamager");
  assets.Declare<LegacyPropertyShootProjectile>("LegacyShootProjectile",
                                                [&](auto& kind) { kind.projectile = projectile; });
  assets.Declare<LegacyPropertyTurret>("LegacyTurret",
                                       [&](auto& kind) { kind.projectilePrefab = projectile; });
  assets.Declare<LegacyPropertyWorldSize>("LegacyWorldSize");
}

}  // namespace Kelbo
