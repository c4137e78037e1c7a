#include "Behaviours/PickupProperties.h"

#include "Behaviours/EffectProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/InstanceSkin.h"
#include "Behaviours/PropProperties.h"
#include "Content/CharacterAnimation.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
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

std::shared_ptr<Inventory> TheInventory() { return StateOf<Inventory>(); }

}  // namespace

// ---- Collectables

PropertyCollectable::PropertyCollectable()
    : PropertyFor("f2c40439-7037-406a-8c9e-ff106703391e", "Collectable",
                  "The player can pick it up and gets points for it.") {
  Sound("Coin")(sound.Type());
  EffectNamed("sparkle")(effect.Type());
}

void InstancePropertyCollectable::UpdateProperty(Game& game) {
  // A hero who has lost may still be pushed over it.
  if (!_collisions->CollidesWithPlayer() || game.GetResult() == Result::Lose) return;
  TheInventory()->AddItem(GetInstance().GetEntity().guid);
  game.AddScore(score.Value());
  Engine::App& app = Engine::App::Current();
  PlaySound(app.assets.Get<PickUpTune>()->NextPitch(app.clock.Time()));
  PlayEffect();
  Destroy(game);
}

// ---- Weapons

void InstancePropertyWeapon::Describe(Engine::Fields<InstancePropertyWeapon>& f) {
  f.Require<CollisionsProperty>(&InstancePropertyWeapon::_collisions)
      .Require<PropertyAudio>(&InstancePropertyWeapon::_audio)
      .Require<SkinProperty>(&InstancePropertyWeapon::_skin);
}

void InstancePropertyWeapon::UpdateProperty(Game& game) {
  const auto players = _collisions->GetCollidedInstanceByProperty<PropertyTagPlayer>();
  if (players.empty()) return;
  if (game.IsLocalPlayer(*players.front())) {
    TheInventory()->AddItem(GetInstance().GetEntity().guid);
    const std::string model = _skin->SkinPrefabAddress();
    auto* hands = players.front()->GetProperty<InstanceProps>();
    if (hands && !model.empty()) hands->LoadProp(weaponInfo.propSlot, model);
    PickUpWeapon();
  }
  _audio->PlayAtPoint(pickupSound, GetTransform().Position());
  game.GetStage()->Destroy(GetInstance());
}

void InstancePropertyWeapon::PickUpWeapon() const {
  Weapon weapon;
  weapon.entityGuid = GetInstance().GetEntity().guid;
  weapon.soundFx = attackSound.Value();
  weapon.weaponType = weaponInfo.weaponType;
  weapon.icon = weaponInfo.weaponIcon;
  weapon.animation = weaponInfo.animation;
  weapon.attacksPerSecond = attacksPerSecond.Value();
  Complete(weapon);
  TheInventory()->PickUpWeapon(std::move(weapon));
}

PropertyWeaponMelee::PropertyWeaponMelee()
    : PropertyFor("2ce3ef87-446c-40de-a065-fddebfdea7a9", "Sword",
                  "Whoever picks it up can strike what is near.") {
  Sound("Sword")(attackSound.Type());
  weaponInfo = {PropSlotType::WeaponMelee, AnimationClipType::MeleeAttack, WeaponType::Melee,
                Engine::App::Current().assets.Find<Engine::Sprite>("icon/sword")};
}

void InstancePropertyWeaponMelee::Complete(Weapon& weapon) const { weapon.damage = weaponDamage.Value(); }

PropertyWeaponRanged::PropertyWeaponRanged()
    : PropertyFor("ecb863ec-fd18-45fe-a0d6-d53dbbf61f16", "Blaster", "Whoever picks it up can shoot.") {
  attacksPerSecond.Type().defaultValue = 3;
  Sound("Shoot")(attackSound.Type());
  weaponInfo = {PropSlotType::WeaponMelee, AnimationClipType::Shoot, WeaponType::Gun,
                Engine::App::Current().assets.Find<Engine::Sprite>("icon/bow")};
}

void InstancePropertyWeaponRanged::Complete(Weapon& weapon) const {
  weapon.aimType = weaponAim.Value();
  if (projectile.Value())
    weapon.projectile = std::static_pointer_cast<Entity>(projectile.Value()->shared_from_this());
}

void RegisterPickupProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyCollectable>("Collectable");
  assets.Declare<PropertyWeaponMelee>("WeaponMelee");
  assets.Declare<PropertyWeaponRanged>("WeaponRanged");
}

}  // namespace Kelbo
