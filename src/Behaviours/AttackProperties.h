#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Routine.h"
#include "Runtime/Inventory.h"
#include "Runtime/PropertyFor.h"

namespace Engine {
class AssetStore;
class Template;
}  // namespace Engine

// What characters do with the weapon that the player holds.
namespace Kelbo {

class InstanceAnimation;
class InstancePropertyAudio;
class InstancePropertyControllable;
class LegacyInstancePhysics;

// Declares the kinds of this file.
void RegisterAttackProperties(Engine::AssetStore& assets);

struct AttackSettings {
  float attackDistance = 2.5f;
  float attackAngle = 70;  // to either side
  float pushForce = 8;
  std::shared_ptr<Engine::Template> damageParticles;
  float attackDelay = 0.15f;  // in which it turns to its targets
  WeaponType weaponType = WeaponType::None;
};

class InstancePropertyAttack : public InstanceProperty, public AttackSettings {
 public:
  using Targets = std::vector<Engine::Ref<Instance>>;
  static void Describe(Engine::Fields<InstancePropertyAttack>& f);

  // For the player's button: needs the right weapon, and some time since the last one.
  void TryAttack(Game& game);
  // Whatever has health and stands before it.
  Targets GetInstancesInRange(const Game& game) const;
  bool IsInRange(const Instance& instance) const;

  void OnInstanceReloaded() override;

 protected:
  virtual void Attack(Game& game, const Targets& targets) = 0;
  // Of the weapon in hand.
  const Weapon& GetWeapon() const;
  Engine::Vector3 VectorTo(const Instance& target) const;
  Engine::Vector3 GetForward() const;
  void SetForward(const Engine::Vector3& direction);

 private:
  double _lastAttack = 0;  // by the scaled clock
  Engine::Ref<InstancePropertyControllable> _controllable;
  Engine::Ref<LegacyInstancePhysics> _physics;  // in its place, in older games
  Engine::Ref<InstanceAnimation> _animation;
  Engine::Ref<InstancePropertyAudio> _attackAudio;
};

// Strikes all who are near.
class InstancePropertyWield final : public InstancePropertyAttack {
  void Attack(Game& game, const Targets& targets) override;
  Engine::Routine TurnAndStrike(Targets targets);
  void Strike(Instance& target);
};
class PropertyWield final : public PropertyFor<InstancePropertyWield, AttackSettings> {
 public:
  PropertyWield();
};

struct ShootProjectileSettings {
  Engine::Vector3 spawnOffset{0, 0.6f, 0.9f};
};
class InstancePropertyShootProjectile final : public InstancePropertyAttack, public ShootProjectileSettings {
  void Attack(Game& game, const Targets& targets) override;
};
class PropertyShootProjectile final
    : public PropertyFor<InstancePropertyShootProjectile, AttackSettings, ShootProjectileSettings> {
 public:
  PropertyShootProjectile();
};

}  // namespace Kelbo
