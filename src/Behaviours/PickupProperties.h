#pragma once

#include "Behaviours/DamageProperties.h"
#include "Runtime/Entity.h"
#include "Runtime/Inventory.h"
#include "Storage/ParameterEnums.h"
#include "Tables/PropSlots.h"

// What the player picks up.
namespace Kelbo {

class EntityParameterType;
class InstanceSkin;
template <class E>
class TypedEnumParameterType;

// Declares the kinds of this file.
void RegisterPickupProperties(Engine::AssetStore& assets);

class InstancePropertyCollectable final : public InstanceTouchProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyCollectable>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _score;
};
class PropertyCollectable final
    : public PropertyOf<PropertyCollectable, InstancePropertyCollectable, TouchProperty> {
 public:
  static void Describe(Engine::Fields<PropertyCollectable>& f);
  PropertyCollectable();
  int GetScore(const PropertyState& state) const;

 private:
  std::shared_ptr<NumberParameterType> _score;
};

// What belongs to a kind of weapons.
struct WeaponInfo {
  PropSlotType propSlot = PropSlotType::WeaponMelee;
  AnimationClipType animation{};
  WeaponType weaponType = WeaponType::None;
  std::shared_ptr<Engine::Sprite> weaponIcon;
};

// Arms the player who touches it.
class InstancePropertyWeapon : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyWeapon>& f);
  void UpdateProperty(Game& game) override;
  void PickUpWeapon() const;

 protected:
  // What only its own kind knows.
  virtual void Complete(Weapon& weapon) const = 0;

 private:
  WeaponInfo _weaponInfo;
  std::string _pickupSound;
  InstanceParameter<std::shared_ptr<Engine::AudioClip>> _attackSound;
  Number _attacksPerSecond;
  Engine::Ref<InstanceCollisions> _collisions;
  Engine::Ref<InstancePropertyAudio> _audio;
  Engine::Ref<InstanceSkin> _skin;
};
class PropertyWeapon : public ComponentProperty {
 public:
  static void Describe(Engine::Fields<PropertyWeapon>& f);

  WeaponInfo weaponInfo;
  std::string pickupSound = "Pick up";

 protected:
  // Kinds call it once their GUID is set.
  void AddAttack(std::string_view usualSound, float usualRate);

 private:
  std::shared_ptr<AudioParameterType> _attackSound;
  std::shared_ptr<NumberParameterType> _attacksPerSecond;
};

class InstancePropertyWeaponMelee final : public InstancePropertyWeapon {
 public:
  static void Describe(Engine::Fields<InstancePropertyWeaponMelee>& f);

 private:
  void Complete(Weapon& weapon) const override;
  InstanceParameter<Number> _weaponDamage;
};
class PropertyWeaponMelee final
    : public PropertyOf<PropertyWeaponMelee, InstancePropertyWeaponMelee, PropertyWeapon> {
 public:
  static void Describe(Engine::Fields<PropertyWeaponMelee>& f);
  PropertyWeaponMelee();

 private:
  std::shared_ptr<NumberParameterType> _weaponDamage;
};

class InstancePropertyWeaponRanged final : public InstancePropertyWeapon {
 public:
  static void Describe(Engine::Fields<InstancePropertyWeaponRanged>& f);

 private:
  void Complete(Weapon& weapon) const override;
  InstanceParameterEnum<WeaponAim> _weaponAim;
  Engine::Ref<Entity> _projectile;
};
class PropertyWeaponRanged final
    : public PropertyOf<PropertyWeaponRanged, InstancePropertyWeaponRanged, PropertyWeapon> {
 public:
  static void Describe(Engine::Fields<PropertyWeaponRanged>& f);
  PropertyWeaponRanged();

 private:
  std::shared_ptr<TypedEnumParameterType<WeaponAim>> _weaponAim;
  std::shared_ptr<EntityParameterType> _projectile;
};

}  // namespace Kelbo
