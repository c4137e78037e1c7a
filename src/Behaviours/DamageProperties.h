#pragma once

#include <memory>

#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"

namespace Engine {
class AssetStore;
class AudioClip;
}  // namespace Engine

// What happens to those who touch something.
namespace Kelbo {

class AudioParameterType;
class EffectAsset;
class EffectParameterType;
class EntityList;
class EntityListParameterType;
class InstanceCollisions;
class InstancePropertyAudio;
class InstancePropertyEffects;
class NumberParameterType;

// Declares the kinds of this file.
void RegisterDamageProperties(Engine::AssetStore& assets);

// Notices a touch and shows it by a sound and an effect.
class InstanceTouchProperty : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceTouchProperty>& f);

 protected:
  // Outlasts the instance.
  void PlaySound(float pitch = 1) const;
  void PlayEffect() const;
  void Destroy(Game& game) const;

  Engine::Ref<InstanceCollisions> _collisions;

 private:
  InstanceParameter<std::shared_ptr<Engine::AudioClip>> _sound;
  std::shared_ptr<EffectAsset> _effect;
  Engine::Ref<InstancePropertyAudio> _audio;
  Engine::Ref<InstancePropertyEffects> _effects;
};
class TouchProperty : public ComponentProperty {
 public:
  static void Describe(Engine::Fields<TouchProperty>& f);

 protected:
  // Kinds call it once their GUID is set.
  void AddFeedback(std::string_view usualSound, std::string_view usualEffect);

 private:
  std::shared_ptr<AudioParameterType> _sound;
  std::shared_ptr<EffectParameterType> _effect;
};

class InstancePropertyDamager final : public InstanceTouchProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyDamager>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _damage;
  std::shared_ptr<EntityList> _canDamage;
};
class PropertyDamager final : public PropertyOf<PropertyDamager, InstancePropertyDamager, TouchProperty> {
 public:
  static void Describe(Engine::Fields<PropertyDamager>& f);
  PropertyDamager();
  int GetDamage(const PropertyState& state) const;

 private:
  std::shared_ptr<NumberParameterType> _damage;
  std::shared_ptr<EntityListParameterType> _canDamage;
};

// Heals the player once.
class InstancePropertyHealer final : public InstanceTouchProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyHealer>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _amount;
};
class PropertyHealer final : public PropertyOf<PropertyHealer, InstancePropertyHealer, TouchProperty> {
 public:
  static void Describe(Engine::Fields<PropertyHealer>& f);
  PropertyHealer();
  int GetAmount(const PropertyState& state) const;

 private:
  std::shared_ptr<NumberParameterType> _amount;
};

class InstancePropertyExplode final : public InstanceTouchProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyExplode>& f) { f.Base<InstanceTouchProperty>(); }
  void TogglePropertyEnabled(bool enabled) override;
  void UpdateProperty(Game& game) override;
};
class PropertyExplode final : public PropertyOf<PropertyExplode, InstancePropertyExplode, TouchProperty> {
 public:
  static void Describe(Engine::Fields<PropertyExplode>& f) { f.Base<TouchProperty>(); }
  PropertyExplode();
};

}  // namespace Kelbo
