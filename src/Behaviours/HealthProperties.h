#pragma once

#include <algorithm>

#include "Behaviours/InstanceTimer.h"
#include "Behaviours/ParameterSetup.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PropertyFor.h"

// How instances come to their end.
namespace Kelbo {

class InstancePropertyEffects;

// Declares the kinds of this file.
void RegisterHealthProperties(Engine::AssetStore& assets);

// Without health the player loses, and anything else is gone.
struct HealthSettings {
  Setting<Number> healthPoints{"healthPoints", "Health", NumberBetween(1, 100, 3)};
  // An instance may have more of its own than others of its entity.
  Setting<Number> ownHealth{"ownHealth", "Began with", Memory(0)};
  SharedSetting<EffectAsset> deathEffect{"deathEffect", "Effect at its end", EffectNamed("smoke")};
};
class InstancePropertyHealth final : public InstanceProperty, public IHealth, public HealthSettings {
 public:
  // After each hit, in which others do nothing.
  static constexpr float damageCooldown = 0.2f;
  static void Describe(Engine::Fields<InstancePropertyHealth>& f);

  float Health() const override { return healthPoints.Value(); }
  float MaxHealth() const override { return std::max(_maxHealth, float(ownHealth.Value())); }
  // All hits and all healing; whole points.
  void SetHealth(float points);

  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  float _cooldown = 0;
  float _maxHealth = 0;  // of its entity
  Engine::Ref<InstancePropertyEffects> _effects;
};
class PropertyHealth final : public PropertyFor<InstancePropertyHealth, HealthSettings> {
 public:
  PropertyHealth();
};

// Heals or hurts again and again.
struct HealthTimerSettings {
  Setting<Number> amount{"amount", "Health each time", NumberBetween(-10, 10, 1)};
  Setting<Number> interval{"interval", "Every so many seconds", NumberBetween(1, 60, 5)};
  InstanceTimer timer;
};
class InstancePropertyHealthTimer final : public InstanceProperty, public HealthTimerSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyHealthTimer>& f);
  void UpdateProperty(Game& game) override;

 private:
  Engine::Ref<InstancePropertyHealth> _health;
};
class PropertyHealthTimer final : public PropertyFor<InstancePropertyHealthTimer, HealthTimerSettings> {
 public:
  PropertyHealthTimer();
};

// Hurts in every second deep below the ground.
struct DrownSettings {
  SharedSetting<Number> damage{"damage", "Health lost each second", NumberBetween(1, 20, 1)};
  InstanceTimer timer;
};
class InstancePropertyDrown final : public InstanceProperty, public DrownSettings {
 public:
  static constexpr float pitThreshold = -1;
  static constexpr float drownDuration = 1;
  static void Describe(Engine::Fields<InstancePropertyDrown>& f);
  void UpdateProperty(Game& game) override;

 private:
  Engine::Ref<InstancePropertyHealth> _health;
};
class PropertyDrown final : public PropertyFor<InstancePropertyDrown, DrownSettings> {
 public:
  PropertyDrown();
};

// Falling too deep is the end at once.
struct FallSettings {
  Setting<Number> height{"height", "Below this height", NumberBetween(-50, 50, -10)};
};
class InstancePropertyFall final : public InstanceProperty, public FallSettings {
 public:
  void UpdateProperty(Game& game) override;
};
class PropertyFall final : public PropertyFor<InstancePropertyFall, FallSettings> {
 public:
  PropertyFall();
};

struct LifetimeSettings {
  Setting<Number> time{"time", "After so many seconds", NumberBetween(0.5f, 60, 5)};
};
class InstancePropertyLifetime final : public InstanceProperty, public LifetimeSettings {
 public:
  void StartProperty(Game& game) override;
  void UpdateProperty(Game& game) override;

 private:
  float _startTime = 0;  // in the game's time; a checkpoint begins it anew
};
class PropertyLifetime final : public PropertyFor<InstancePropertyLifetime, LifetimeSettings> {
 public:
  PropertyLifetime();
};

}  // namespace Kelbo
