#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Behaviours/AttackProperties.h"
#include "Behaviours/WorldProperties.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Physics/Contact.h"
#include "Runtime/InstanceParameter.h"

namespace Engine {
class AudioClip;
class RigidBody;
class Template;
}  // namespace Engine

// How instances of older games hurt each other. Nobody is offered these kinds any more.
namespace Kelbo {

class AudioParameterType;
class InstanceCollisions;
class InstancePropertyEffects;
class InstancePropertyHealth;
class StringParameterType;

// Declares the kinds of this file.
void RegisterLegacyCombat(Engine::AssetStore& assets);

// ---- Touching

class LegacyInstancePropertyDamager final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyDamager>& f);
  void UpdateProperty(Game& game) override;

 private:
  std::shared_ptr<Engine::AudioClip> _sound;
  InstanceParameter<Number> _damage;
  std::string _effectGuid;
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstancePropertyAudio> _audio;
  Engine::Ref<InstancePropertyEffects> _effects;
};
class LegacyPropertyDamager final : public PropertyOf<LegacyPropertyDamager, LegacyInstancePropertyDamager> {
 public:
  static void Describe(Engine::Fields<LegacyPropertyDamager>& f);
  LegacyPropertyDamager();
  int GetDamage(const PropertyState& state) const;

 private:
  std::shared_ptr<AudioParameterType> _sound;
  std::shared_ptr<NumberParameterType> _damage;
  std::shared_ptr<StringParameterType> _effectGuid;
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

  void Init(float speed, float damage);
  void OnContactEnter(const Engine::Contact& contact) override;

 private:
  void Damage(Instance& instance, InstancePropertyHealth& health) const;
  void Explode();

  float _damage = 0;
  bool _hasExploded = false;
};

// The shots of one instance that are still in the air.
class LegacyProjectiles {
 public:
  void Fire(const Engine::Template& projectile, const Engine::Transform& from, Engine::Vector3 offset,
            float speed, float damage);
  void Clear();

 private:
  std::vector<Engine::Ref<LegacyProjectileController>> _projectiles;
};

class LegacyInstancePropertyShootProjectile final : public InstancePropertyAttack {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyShootProjectile>& f);
  void StopProperty() override { _projectiles.Clear(); }

 private:
  static constexpr float speed = 10;
  void Attack(Game& game, const Targets& targets) override;

  std::shared_ptr<Engine::Template> _projectile;
  Engine::Vector3 _spawnOffset;
  LegacyProjectiles _projectiles;
};
class LegacyPropertyShootProjectile final
    : public PropertyOf<LegacyPropertyShootProjectile, LegacyInstancePropertyShootProjectile,
                        PropertyAttack> {
 public:
  static void Describe(Engine::Fields<LegacyPropertyShootProjectile>& f);
  LegacyPropertyShootProjectile();

  std::shared_ptr<Engine::Template> projectile;
  Engine::Vector3 spawnOffset{0, 0.6f, 0.9f};
};

class LegacyInstancePropertyTurret final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyTurret>& f);
  void UpdateProperty(Game& game) override;
  void StopProperty() override { _projectiles.Clear(); }

 private:
  InstanceParameter<Number> _damage, _speed, _rate;
  std::shared_ptr<Engine::Template> _projectilePrefab;
  Engine::Vector3 _spawnOffset;
  double _lastShootTime = 0;  // by the scaled clock
  LegacyProjectiles _projectiles;
};
class LegacyPropertyTurret final : public PropertyOf<LegacyPropertyTurret, LegacyInstancePropertyTurret> {
 public:
  static void Describe(Engine::Fields<LegacyPropertyTurret>& f);
  LegacyPropertyTurret();

  std::shared_ptr<Engine::Template> projectilePrefab;
  Engine::Vector3 spawnOffset{0, 0.5f, 0.8f};

 private:
  std::shared_ptr<NumberParameterType> _damage, _speed, _rate;
};

// ---- How large a world is; levels know that by themselves now

class LegacyInstancePropertyWorldSize final : public InstancePropertyWorldBase {
 public:
  static void Describe(Engine::Fields<LegacyInstancePropertyWorldSize>& f);

 private:
  void Apply(RoomManager&) override {}
  Number _width, _length;
};
class LegacyPropertyWorldSize final
    : public PropertyOf<LegacyPropertyWorldSize, LegacyInstancePropertyWorldSize> {
 public:
  static void Describe(Engine::Fields<LegacyPropertyWorldSize>& f);
  LegacyPropertyWorldSize();
  void SetSize(const PropertyState& state, Engine::Vector2Int size) const;

 private:
  std::shared_ptr<NumberParameterType> _width, _length;
};

}  // namespace Kelbo
