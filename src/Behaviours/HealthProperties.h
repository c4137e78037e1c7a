#pragma once

#include <memory>

#include "Behaviours/InstanceTimer.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"

namespace Engine {
class AssetStore;
}

// How instances come to their end.
namespace Kelbo {

class EffectAsset;
class EffectParameterType;
class InstancePropertyEffects;
class NumberParameterType;

// Declares the kinds of this file.
void RegisterHealthProperties(Engine::AssetStore& assets);

// Without health the player loses, and anything else is gone.
class InstancePropertyHealth final : public InstanceProperty, public IHealth {
 public:
  // After each hit, in which others do nothing.
  static constexpr float damageCooldown = 0.2f;
  static void Describe(Engine::Fields<InstancePropertyHealth>& f);

  float Health() const override { return _healthPoints.Value(); }
  float MaxHealth() const override { return _maxHealth; }
  // All hits and all healing; whole points.
  void SetHealth(float points);

  void ApplyPropertyState(const PropertyState& state) override;
  void UpdateProperty(Game& game) override;

 private:
  float _cooldown = 0;
  InstanceParameter<Number> _healthPoints;
  std::shared_ptr<EffectAsset> _deathEffect;
  Engine::Ref<InstancePropertyEffects> _effects;
  float _maxHealth = 0;
};
class PropertyHealth final : public PropertyOf<PropertyHealth, InstancePropertyHealth> {
 public:
  static void Describe(Engine::Fields<PropertyHealth>& f);
  PropertyHealth();

 private:
  std::shared_ptr<NumberParameterType> _healthPoints;
  std::shared_ptr<EffectParameterType> _deathEffect;
};

// Heals or hurts again and again.
class InstancePropertyHealthTimer final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyHealthTimer>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _amount;
  InstanceParameter<Number> _interval;
  InstanceTimer _timer;
  Engine::Ref<InstancePropertyHealth> _health;
};
class PropertyHealthTimer final : public PropertyOf<PropertyHealthTimer, InstancePropertyHealthTimer> {
 public:
  static void Describe(Engine::Fields<PropertyHealthTimer>& f);
  PropertyHealthTimer();

 private:
  std::shared_ptr<NumberParameterType> _amount;
  std::shared_ptr<NumberParameterType> _interval;
  std::shared_ptr<NumberParameterType> _timer;
};

// Hurts in every second deep below the ground.
class InstancePropertyDrown final : public InstanceProperty {
 public:
  static constexpr float pitThreshold = -1;
  static constexpr float drownDuration = 1;
  static void Describe(Engine::Fields<InstancePropertyDrown>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceTimer _timer;
  Number _damage;
  Engine::Ref<InstancePropertyHealth> _health;
};
class PropertyDrown final : public PropertyOf<PropertyDrown, InstancePropertyDrown> {
 public:
  static void Describe(Engine::Fields<PropertyDrown>& f);
  PropertyDrown();

 private:
  std::shared_ptr<NumberParameterType> _damage;
  std::shared_ptr<NumberParameterType> _timer;
};

// Falling too deep is the end at once.
class InstancePropertyFall final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyFall>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _height;
};
class PropertyFall final : public PropertyOf<PropertyFall, InstancePropertyFall> {
 public:
  static void Describe(Engine::Fields<PropertyFall>& f);
  PropertyFall();

 private:
  std::shared_ptr<NumberParameterType> _height;
};

class InstancePropertyLifetime final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyLifetime>& f);
  void UpdateProperty(Game& game) override;

 private:
  InstanceParameter<Number> _time;
  InstanceTimer _timer;
};
class PropertyLifetime final : public PropertyOf<PropertyLifetime, InstancePropertyLifetime> {
 public:
  static void Describe(Engine::Fields<PropertyLifetime>& f);
  PropertyLifetime();

 private:
  std::shared_ptr<NumberParameterType> _time;
  std::shared_ptr<NumberParameterType> _timer;
};

}  // namespace Kelbo
