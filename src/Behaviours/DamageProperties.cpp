#include "Behaviours/DamageProperties.h"

#include "Behaviours/EffectProperties.h"
#include "Behaviours/HealthProperties.h"
#include "Behaviours/InstanceCollisions.h"
#include "Engine/Core/Log.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

// ---- What they share

void InstanceTouchProperty::Describe(Engine::Fields<InstanceTouchProperty>& f) {
  f.Require<CollisionsProperty>(&InstanceTouchProperty::_collisions)
      .Require<PropertyAudio>(&InstanceTouchProperty::_audio)
      .Require<PropertyEffects>(&InstanceTouchProperty::_effects);
}

void InstanceTouchProperty::PlaySound(float pitch) const {
  _audio->PlayAtPoint(sound.Value(), GetTransform().Position(), pitch);
}
void InstanceTouchProperty::PlayEffect() const { _effects->PlayEffect(effect.Value().get()); }
void InstanceTouchProperty::Destroy(Game& game) const { game.GetStage()->Destroy(GetInstance()); }

// ---- Hurting

PropertyDamager::PropertyDamager()
    : PropertyFor("305a7a98-6602-491f-a05d-20cc4241e683", "Hurts", "Takes health from those who touch it.") {
  Sound("Hurt")(sound.Type());
  EffectNamed("hit")(effect.Type());
}

void InstancePropertyDamager::UpdateProperty(Game& game) {
  std::vector<Instance*> victims = _collisions->GetCollided(canDamage.Value()->items);
  // Nothing takes back a win.
  if (game.IsOver())
    std::erase_if(victims,
                  [](const Instance* each) { return each->GetEntity().HasProperty<PropertyTagPlayer>(); });
  if (victims.empty()) return;
  PlaySound();
  for (const Instance* victim : victims) {
    if (auto* health = victim->GetProperty<InstancePropertyHealth>()) {
      health->SetHealth(health->Health() - damage.Value());
      PlayEffect();
    } else {
      Engine::Log::Error("Property missing on instance of type " + victim->Name(), this);
    }
  }
}

// ---- Healing

PropertyHealer::PropertyHealer()
    : PropertyFor("dfbe0ae0-5e9a-4318-ae75-2d838c5d4ea7", "Heals",
                  "Gives health to the player who picks it up.") {
  Sound("Heal")(sound.Type());
  EffectNamed("heal")(effect.Type());
}

void InstancePropertyHealer::UpdateProperty(Game& game) {
  const auto players = _collisions->GetCollidedInstanceByProperty<PropertyTagPlayer>();
  if (players.empty()) return;
  PlaySound();
  if (auto* health = players.front()->GetProperty<InstancePropertyHealth>())
    health->SetHealth(health->Health() + amount.Value());
  PlayEffect();
  Destroy(game);
}

// ---- Bursting

PropertyExplode::PropertyExplode()
    : PropertyFor("46d06664-ad2d-4949-87af-d1228e0c2f72", "Bursts",
                  "Is gone with a bang as soon as it hits something.") {
  Sound("Explosion")(sound.Type());
  EffectNamed("explosion")(effect.Type());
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
