/*
 * Declares how instances of older games deal damage, by touching, by shots from an attack and by
 * shots from a turret, along with a kind that only holds a world's width and length. A kind is a
 * settings struct named both by the instance property, which acts in play, and by the PropertyFor
 * that goes with it. Shots are engine components of their own, so both shooters keep theirs in a
 * LegacyProjectiles and clear it in StopProperty.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Behaviours/AttackProperties.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Physics/Contact.h"

namespace Engine {
class AudioClip;
class RigidBody;
class Template;
}  // namespace Engine

// How instances of older games hurt each other. Nobody is offered these kinds any more.
namespace Kelbo {

class InstanceCollisions;
class InstancePropertyEffects;
class InstancePropertyHealth;

// Declares the kinds of this file.
void RegisterLegacyCombat(Engine::AssetStore& assets);

// ---- Touching

struct LegacyDamagerSettings {
  SharedSetting<Engine::AudioClip> sound{"sound", "Sound", Sound("Hurt")};
  Setting<Number> damage{"damage", "Health taken", NumberBetween(1, 100, 1)};
  SharedSetting<std::string> effectGuid{"effectGuid", "Effect"};
};
class LegacyInstancePropertyDamager final : public InstanceProperty, public LegacyDamagerSettings {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyDamager>& f);
  void UpdateProperty(Game& game) override;

 private:
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstancePropertyAudio> _audio;
  Engine::Ref<InstancePropertyEffects> _effects;
};
class LegacyPropertyDamager final : public PropertyFor<LegacyInstancePropertyDamager, LegacyDamagerSettings> {
 public:
  LegacyPropertyDamager();
};

// ---- Shots, which are no instances

// Flies until it hits something, and then bursts.
class LegacyProjectileController final : public Engine::Component, public Engine::ContactListener {
 public:
  // ---- Set by the template
  std::shared_ptr<Engine::Template> projectileParticles, impactParticles;
  std::shared_ptr<Engine::AudioClip> hitSound;
  float maxPushForce = 10;
  float lifespan = 3;  // seconds
  Engine::Ref<Engine::RigidBody> rigidBody;

  // Speed and damage come from the shooter with each shot, while the public fields above are fixed
  // by the template. Until this is called _damage is 0.
  void Init(float speed, float damage);
  void OnContactEnter(const Engine::Contact& contact) override;

 private:
  void Damage(Instance& instance, InstancePropertyHealth& health) const;
  void Explode();

  float _damage = 0;
  // A body can report several contacts, so having burst is kept as state.
  bool _hasExploded = false;
};

// The shots of one instance that are still in the air.
class LegacyProjectiles {
 public:
  void Fire(const Engine::Template& projectile, const Engine::Transform& from, Engine::Vector3 offset,
            float speed, float damage);
  void Clear();

 private:
  // A shot bursts by itself when it hits something, so an entry can refer to one that is already
  // gone.
  std::vector<Engine::Ref<LegacyProjectileController>> _projectiles;
};

struct LegacyShootProjectileSettings {
  std::shared_ptr<Engine::Template> projectile;
  Engine::Vector3 spawnOffset{0, 0.6f, 0.9f};
};
class LegacyInstancePropertyShootProjectile final : public InstancePropertyAttack,
                                                    public LegacyShootProjectileSettings {
 public:
  // Shots fly apart from the instance that fired them, so stopping it has to clear them too.
  void StopProperty() override { _projectiles.Clear(); }

 private:
  // Fixed here, while the turret has a setting for it. With the default lifespan of 3 seconds a
  // shot gets about 30 units far.
  static constexpr float speed = 10;
  void Attack(Game& game, const Targets& targets) override;

  LegacyProjectiles _projectiles;
};
class LegacyPropertyShootProjectile final
    : public PropertyFor<LegacyInstancePropertyShootProjectile, AttackSettings,
                         LegacyShootProjectileSettings> {
 public:
  LegacyPropertyShootProjectile();
};

struct LegacyTurretSettings {
  Setting<Number> damage{"damage", "Health taken", NumberBetween(0, 100, 10)};
  Setting<Number> speed{"speed", "Speed", NumberBetween(0, 50, 10)};
  // The time between shots is the inverse: 4 a second are 0.25 seconds apart. The range begins at
  // 0, which has no inverse.
  Setting<Number> rate{"rate", "Shots per second", NumberBetween(0, 10, 1)};
  std::shared_ptr<Engine::Template> projectilePrefab;
  Engine::Vector3 spawnOffset{0, 0.5f, 0.8f};
};
class LegacyInstancePropertyTurret final : public InstanceProperty, public LegacyTurretSettings {
 public:
  void UpdateProperty(Game& game) override;
  void StopProperty() override { _projectiles.Clear(); }

 private:
  // A double, because a clock in seconds keeps growing and a float would lose the small steps
  // between shots.
  double _lastShootTime = 0;  // by the scaled clock
  LegacyProjectiles _projectiles;
};
class LegacyPropertyTurret final : public PropertyFor<LegacyInstancePropertyTurret, LegacyTurretSettings> {
 public:
  LegacyPropertyTurret();
};

// ---- How large a world is; levels know that by themselves now

struct LegacyWorldSizeSettings {
  Setting<Number> width{"width", "Width", NumberBetween(1, 1000, 32)};
  Setting<Number> length{"length", "Length", NumberBetween(1, 1000, 32)};
};
// Has no behaviour of its own; it only carries the two numbers.
class LegacyInstancePropertyWorldSize final : public InstanceProperty, public LegacyWorldSizeSettings {};
class LegacyPropertyWorldSize final
    : public PropertyFor<LegacyInstancePropertyWorldSize, LegacyWorldSizeSettings> {
 public:
  LegacyPropertyWorldSize();
};

}  // namespace Kelbo
