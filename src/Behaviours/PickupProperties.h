#pragma once

#include <string>

#include "Behaviours/DamageProperties.h"
#include "Runtime/Entity.h"
#include "Runtime/Inventory.h"
#include "Storage/ParameterEnums.h"
#include "Tables/PropSlots.h"

// What the player picks up.
namespace Kelbo {

class InstanceSkin;

// Declares the kinds of this file.
void RegisterPickupProperties(Engine::AssetStore& assets);

struct CollectableSettings {
  Setting<Number> score{"score", "Points", NumberBetween(0, 1000, 1)};
};
class InstancePropertyCollectable final : public InstanceTouchProperty, public CollectableSettings {
 public:
  void UpdateProperty(Game& game) override;
};
class PropertyCollectable final
    : public PropertyFor<InstancePropertyCollectable, CollectableSettings, TouchSettings> {
 public:
  PropertyCollectable();
  int GetScore(const PropertyState& state) const { return score.In(state).Get().ToInt(); }
};

// What belongs to a kind of weapons.
struct WeaponInfo {
  PropSlotType propSlot = PropSlotType::WeaponMelee;
  AnimationClipType animation{};
  WeaponType weaponType = WeaponType::None;
  std::shared_ptr<Engine::Sprite> weaponIcon;
};

// Arms the player who touches it.
struct WeaponSettings {
  Setting<Number> attacksPerSecond{"attacksPerSecond", "Attacks per second", NumberBetween(0.2f, 10, 2)};
  Setting<Engine::AudioClip> attackSound{"attackSound", "Sound"};
  WeaponInfo weaponInfo;
  std::string pickupSound = "Pick up";
};
class InstancePropertyWeapon : public InstanceProperty, public WeaponSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyWeapon>& f);
  void UpdateProperty(Game& game) override;
  void PickUpWeapon() const;

 protected:
  // What only its own kind knows.
  virtual void Complete(Weapon& weapon) const = 0;

 private:
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstancePropertyAudio> _audio;
  Engine::Ref<InstanceSkin> _skin;
};

struct WeaponMeleeSettings {
  Setting<Number> weaponDamage{"weaponDamage", "Health taken", NumberBetween(1, 100, 1)};
};
class InstancePropertyWeaponMelee final : public InstancePropertyWeapon, public WeaponMeleeSettings {
  void Complete(Weapon& weapon) const override;
};
class PropertyWeaponMelee final
    : public PropertyFor<InstancePropertyWeaponMelee, WeaponMeleeSettings, WeaponSettings> {
 public:
  PropertyWeaponMelee();
};

struct WeaponRangedSettings {
  SharedSetting<Entity> projectile{"projectile", "Shoots"};
  Setting<WeaponAim> weaponAim{"weaponAim", "Aims", Choice(WeaponAim::AutoAim)};
};
class InstancePropertyWeaponRanged final : public InstancePropertyWeapon, public WeaponRangedSettings {
  void Complete(Weapon& weapon) const override;
};
class PropertyWeaponRanged final
    : public PropertyFor<InstancePropertyWeaponRanged, WeaponRangedSettings, WeaponSettings> {
 public:
  PropertyWeaponRanged();
};

}  // namespace Kelbo
