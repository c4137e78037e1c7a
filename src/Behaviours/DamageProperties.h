#pragma once

#include "Behaviours/ParameterSetup.h"
#include "Runtime/PropertyFor.h"

// What happens to those who touch something.
namespace Kelbo {

class InstanceCollisions;
class InstancePropertyAudio;
class InstancePropertyEffects;

// Declares the kinds of this file.
void RegisterDamageProperties(Engine::AssetStore& assets);

// Notices a touch and shows it by a sound and an effect. Each kind says which are usual.
struct TouchSettings {
  Setting<Engine::AudioClip> sound{"sound", "Sound"};
  SharedSetting<EffectAsset> effect{"effect", "Effect"};
};
class InstanceTouchProperty : public InstanceProperty, public TouchSettings {
 public:
  static void Describe(Engine::Fields<InstanceTouchProperty>& f);

 protected:
  // Outlasts the instance.
  void PlaySound(float pitch = 1) const;
  void PlayEffect() const;
  void Destroy(Game& game) const;

  Engine::Ref<InstanceCollisions> _collisions;

 private:
  Engine::Ref<InstancePropertyAudio> _audio;
  Engine::Ref<InstancePropertyEffects> _effects;
};

struct DamagerSettings {
  SharedSetting<EntityList> canDamage{"canDamage", "Whom"};
  Setting<Number> damage{"damage", "Health taken", NumberBetween(1, 100, 1)};
};
class InstancePropertyDamager final : public InstanceTouchProperty, public DamagerSettings {
 public:
  void UpdateProperty(Game& game) override;
};
class PropertyDamager final : public PropertyFor<InstancePropertyDamager, DamagerSettings, TouchSettings> {
 public:
  PropertyDamager();
  int GetDamage(const PropertyState& state) const { return damage.In(state).Get().ToInt(); }
};

// Heals the player once.
struct HealerSettings {
  Setting<Number> amount{"amount", "Health given", NumberBetween(1, 100, 1)};
};
class InstancePropertyHealer final : public InstanceTouchProperty, public HealerSettings {
 public:
  void UpdateProperty(Game& game) override;
};
class PropertyHealer final : public PropertyFor<InstancePropertyHealer, HealerSettings, TouchSettings> {
 public:
  PropertyHealer();
  int GetAmount(const PropertyState& state) const { return amount.In(state).Get().ToInt(); }
};

class InstancePropertyExplode final : public InstanceTouchProperty {
 public:
  void TogglePropertyEnabled(bool enabled) override;
  void UpdateProperty(Game& game) override;
};
class PropertyExplode final : public PropertyFor<InstancePropertyExplode, TouchSettings> {
 public:
  PropertyExplode();
};

}  // namespace Kelbo
