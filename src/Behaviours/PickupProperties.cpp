#include "Behaviours/PickupProperties.h"

#include "Behaviours/EffectProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/ParameterSetup.h"
#include "Behaviours/PropProperties.h"
#include "Content/CharacterAnimation.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {
namespace {

// Things that are picked up soon after each other sound like a tune: each one a step
// higher, up the major scale.
class PickUpTune final : public StatefulObject {
 public:
  float NextPitch(double time) {
    constexpr float scale[] = {1, 9 / 8.f, 5 / 4.f, 4 / 3.f, 3 / 2.f, 5 / 3.f, 15 / 8.f, 2};
    constexpr double pause = 1;
    const bool goesOn = time - std::exchange(_last, time) < pause;
    _step = goesOn ? std::min(_step + 1, std::size(scale) - 1) : 0;
    return scale[_step];
  }

 private:
  double _last = -1;
  size_t _step = 0;
};

std::shared_ptr<Inventory> TheInventory() { return Engine::App::Current().assets.Get<Inventory>(); }

}  // namespace

// ---- Collectables

void PropertyCollectable::Describe(Engine::Fields<PropertyCollectable>& f) {
  f.Base<TouchProperty>().Bind("score", &PropertyCollectable::_score);
}
void InstancePropertyCollectable::Describe(Engine::Fields<InstancePropertyCollectable>& f) {
  f.Base<InstanceTouchProperty>().Bind("score", &InstancePropertyCollectable::_score);
}

PropertyCollectable::PropertyCollectable() {
  guid = "f2c40439-7037-406a-8c9e-ff106703391e";
  handlerName = "Collectable";
  description = "The player can pick it up and gets points for it.";
  _score = AddParameter<NumberParameterType>("score", "Points", NumberBetween(0, 1000, 1));
  AddFeedback("Coin", "sparkle");
}

int PropertyCollectable::GetScore(const PropertyState& state) const {
  return state.GetParameter(*_score)->Get<Number>().ToInt();
}

void InstancePropertyCollectable::UpdateProperty(Game& game) {
  if (!_collisions->CollidesWithPlayer()) return;
  TheInventory()->AddItem(GetInstance().GetEntity().guid);
  game.AddScore(_score.Value());
  Engine::App& app = Engine::App::Current();
  PlaySound(app.assets.Get<PickUpTune>()->NextPitch(app.clock.Time()));
  PlayEffect();
  Destroy(game);
}

// ---- Weapons

void PropertyWeapon::Describe(Engine::Fields<PropertyWeapon>& f) {
  f.Base<Property>()
      .Bind("weaponInfo", &PropertyWeapon::weaponInfo)
      .Bind("pickupSound", &PropertyWeapon::pickupSound)
      .Bind("attackSound", &PropertyWeapon::_attackSound)
      .Bind("attacksPerSecond", &PropertyWeapon::_attacksPerSecond);
}
void InstancePropertyWeapon::Describe(Engine::Fields<InstancePropertyWeapon>& f) {
  f.Bind("weaponInfo", &InstancePropertyWeapon::_weaponInfo)
      .Bind("pickupSound", &InstancePropertyWeapon::_pickupSound)
      .Bind("attackSound", &InstancePropertyWeapon::_attackSound)
      .Bind("attacksPerSecond", &InstancePropertyWeapon::_attacksPerSecond)
      .Require<CollisionsProperty>(&InstancePropertyWeapon::_collisions)
      .Require<PropertyAudio>(&InstancePropertyWeapon::_audio)
      .Require<SkinProperty>(&InstancePropertyWeapon::_skin);
}

void PropertyWeapon::AddAttack(std::string_view usualSound, float usualRate) {
  _attacksPerSecond = AddParameter<NumberParameterType>("attacksPerSecond", "Attacks per second",
                                                        NumberBetween(0.2f, 10, usualRate));
  _attackSound = AddParameter<AudioParameterType>("attackSound", "Sound", Sound(usualSound));
}

void InstancePropertyWeapon::UpdateProperty(Game& game) {
  const auto players = _collisions->GetCollidedInstanceByProperty<PropertyTagPlayer>();
  if (players.empty()) return;
  if (game.IsLocalPlayer(*players.front())) {
    TheInventory()->AddItem(GetInstance().GetEntity().guid);
    const std::string model = _skin->SkinPrefabAddress();
    auto* hands = players.front()->GetProperty<InstanceProps>();
    if (hands && !model.empty()) hands->LoadProp(_weaponInfo.propSlot, model);
    PickUpWeapon();
  }
  _audio->PlayAtPoint(_pickupSound, GetTransform().Position());
  game.GetStage()->Destroy(GetInstance());
}

void InstancePropertyWeapon::PickUpWeapon() const {
  Weapon weapon;
  weapon.entityGuid = GetInstance().GetEntity().guid;
  weapon.soundFx = _attackSound.Value();
  weapon.weaponType = _weaponInfo.weaponType;
  weapon.icon = _weaponInfo.weaponIcon;
  weapon.animation = _weaponInfo.animation;
  weapon.attacksPerSecond = _attacksPerSecond;
  Complete(weapon);
  TheInventory()->PickUpWeapon(std::move(weapon));
}

void PropertyWeaponMelee::Describe(Engine::Fields<PropertyWeaponMelee>& f) {
  f.Base<PropertyWeapon>().Bind("weaponDamage", &PropertyWeaponMelee::_weaponDamage);
}
void InstancePropertyWeaponMelee::Describe(Engine::Fields<InstancePropertyWeaponMelee>& f) {
  f.Base<InstancePropertyWeapon>().Bind("weaponDamage", &InstancePropertyWeaponMelee::_weaponDamage);
}

PropertyWeaponMelee::PropertyWeaponMelee() {
  guid = "2ce3ef87-446c-40de-a065-fddebfdea7a9";
  handlerName = "Sword";
  description = "Whoever picks it up can strike what is near.";
  weaponInfo = {PropSlotType::WeaponMelee, AnimationClipType::MeleeAttack, WeaponType::Melee,
                Engine::App::Current().assets.Find<Engine::Sprite>("icon/sword")};
  _weaponDamage = AddParameter<NumberParameterType>("weaponDamage", "Health taken", NumberBetween(1, 100, 1));
  AddAttack("Sword", 2);
}

void InstancePropertyWeaponMelee::Complete(Weapon& weapon) const { weapon.damage = _weaponDamage.Value(); }

void PropertyWeaponRanged::Describe(Engine::Fields<PropertyWeaponRanged>& f) {
  f.Base<PropertyWeapon>()
      .Bind("weaponAim", &PropertyWeaponRanged::_weaponAim)
      .Bind("projectile", &PropertyWeaponRanged::_projectile);
}
void InstancePropertyWeaponRanged::Describe(Engine::Fields<InstancePropertyWeaponRanged>& f) {
  f.Base<InstancePropertyWeapon>()
      .Bind("weaponAim", &InstancePropertyWeaponRanged::_weaponAim)
      .Bind("projectile", &InstancePropertyWeaponRanged::_projectile);
}

PropertyWeaponRanged::PropertyWeaponRanged() {
  guid = "ecb863ec-fd18-45fe-a0d6-d53dbbf61f16";
  handlerName = "Blaster";
  description = "Whoever picks it up can shoot.";
  weaponInfo = {PropSlotType::WeaponMelee, AnimationClipType::Shoot, WeaponType::Gun,
                Engine::App::Current().assets.Find<Engine::Sprite>("icon/bow")};
  _projectile = AddParameter<EntityParameterType>("projectile", "Shoots");
  _weaponAim =
      AddParameter<TypedEnumParameterType<WeaponAim>>("weaponAim", "Aims", Choice(WeaponAim::AutoAim));
  AddAttack("Shoot", 3);
}

void InstancePropertyWeaponRanged::Complete(Weapon& weapon) const {
  weapon.aimType = _weaponAim.Value();
  if (_projectile) weapon.projectile = std::static_pointer_cast<Entity>(_projectile->shared_from_this());
}

void RegisterPickupProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyCollectable>("Collectable");
  assets.Declare<PropertyWeaponMelee>("WeaponMelee");
  assets.Declare<PropertyWeaponRanged>("WeaponRanged");
}

}  // namespace Kelbo
