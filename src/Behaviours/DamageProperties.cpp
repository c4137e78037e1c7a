#include "Behaviours/DamageProperties.h"

#include "Behaviours/EffectProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Behaviours/ParameterSetup.h"
#include "Engine/Core/Log.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

// ---- What they share

void TouchProperty::Describe(Engine::Fields<TouchProperty>& f) {
  f.Base<Property>().Bind("sound", &TouchProperty::_sound).Bind("effect", &TouchProperty::_effect);
}
void InstanceTouchProperty::Describe(Engine::Fields<InstanceTouchProperty>& f) {
  f.Bind("sound", &InstanceTouchProperty::_sound)
      .Bind("effect", &InstanceTouchProperty::_effect)
      .Require<CollisionsProperty>(&InstanceTouchProperty::_collisions)
      .Require<PropertyAudio>(&InstanceTouchProperty::_audio)
      .Require<PropertyEffects>(&InstanceTouchProperty::_effects);
}

void TouchProperty::AddFeedback(std::string_view usualSound, std::string_view usualEffect) {
  _sound = AddParameter<AudioParameterType>("sound", "Sound", Sound(usualSound));
  _effect = AddParameter<EffectParameterType>("effect", "Effect", Effect(usualEffect));
}

void InstanceTouchProperty::PlaySound(float pitch) const {
  _audio->PlayAtPoint(_sound.Value(), GetTransform().Position(), pitch);
}
void InstanceTouchProperty::PlayEffect() const { _effects->PlayEffect(_effect.get()); }
void InstanceTouchProperty::Destroy(Game& game) const { game.GetStage()->Destroy(GetInstance()); }

// ---- Hurting

void PropertyDamager::Describe(Engine::Fields<PropertyDamager>& f) {
  f.Base<TouchProperty>()
      .Bind("damage", &PropertyDamager::_damage)
      .Bind("canDamage", &PropertyDamager::_canDamage);
}
void InstancePropertyDamager::Describe(Engine::Fields<InstancePropertyDamager>& f) {
  f.Base<InstanceTouchProperty>()
      .Bind("damage", &InstancePropertyDamager::_damage)
      .Bind("canDamage", &InstancePropertyDamager::_canDamage);
}

PropertyDamager::PropertyDamager() {
  guid = "305a7a98-6602-491f-a05d-20cc4241e683";
  handlerName = "Hurts";
  description = "Takes health from those who touch it.";
  _canDamage = AddParameter<EntityListParameterType>("canDamage", "Whom");
  _damage = AddParameter<NumberParameterType>("damage", "Health taken", NumberBetween(1, 100, 1));
  AddFeedback("Hurt", "hit");
}

int PropertyDamager::GetDamage(const PropertyState& state) const {
  return state.GetParameter(*_damage)->Get<Number>().ToInt();
}

void InstancePropertyDamager::UpdateProperty(Game& game) {
  std::vector<Instance*> victims = _collisions->GetCollided(_canDamage->items);
  // Nothing takes back a win.
  if (game.IsOver())
    std::erase_if(victims,
                  [](const Instance* each) { return each->GetEntity().HasProperty<PropertyTagPlayer>(); });
  if (victims.empty()) return;
  PlaySound();
  for (const Instance* victim : victims) {
    if (auto* health = victim->GetProperty<InstancePropertyHealth>()) {
      health->SetHealth(health->Health() - _damage.Value());
      PlayEffect();
    } else {
      Engine::Log::Error("Property missing on instance of type " + victim->Name(), this);
    }
  }
}

// ---- Healing

void PropertyHealer::Describe(Engine::Fields<PropertyHealer>& f) {
  f.Base<TouchProperty>().Bind("amount", &PropertyHealer::_amount);
}
void InstancePropertyHealer::Describe(Engine::Fields<InstancePropertyHealer>& f) {
  f.Base<InstanceTouchProperty>().Bind("amount", &InstancePropertyHealer::_amount);
}

PropertyHealer::PropertyHealer() {
  guid = "dfbe0ae0-5e9a-4318-ae75-2d838c5d4ea7";
  handlerName = "Heals";
  description = "Gives health to the player who picks it up.";
  _amount = AddParameter<NumberParameterType>("amount", "Health given", NumberBetween(1, 100, 1));
  AddFeedback("Heal", "heal");
}

int PropertyHealer::GetAmount(const PropertyState& state) const {
  return state.GetParameter(*_amount)->Get<Number>().ToInt();
}

void InstancePropertyHealer::UpdateProperty(Game& game) {
  const auto players = _collisions->GetCollidedInstanceByProperty<PropertyTagPlayer>();
  if (players.empty()) return;
  PlaySound();
  if (auto* health = players.front()->GetProperty<InstancePropertyHealth>())
    health->SetHealth(health->Health() + _amount.Value());
  PlayEffect();
  Destroy(game);
}

// ---- Bursting

PropertyExplode::PropertyExplode() {
  guid = "46d06664-ad2d-4949-87af-d1228e0c2f72";
  handlerName = "Bursts";
  description = "Is gone with a bang as soon as it hits something.";
  AddFeedback("Explosion", "explosion");
}

// A solid thing that nothing can stop would not notice walls. Comes after all have started.
void InstancePropertyExplode::TogglePropertyEnabled(bool) { _collisions->SetTrigger(true); }

void InstancePropertyExplode::UpdateProperty(Game& game) {
  if (!_collisions->HasCollidedWithSolid()) return;
  PlaySound();
  PlayEffect();
  Destroy(game);
}

void RegisterDamageProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyDamager>("Damager");
  assets.Declare<PropertyHealer>("Healer");
  assets.Declare<PropertyExplode>("Explode");
}

}  // namespace Kelbo
