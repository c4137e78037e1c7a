#pragma once

namespace Engine {
class Transform;
}

namespace Kelbo {

enum class StatusEffect { Stun, Heal, DamageMultiplier, Golden };

struct StatusEffectData {
  double expiryTime = 0;  // by the game's clock
  float value = 0;
};

// Everything in the world that can be hurt, healed and put under an effect.
class ICatchInteractable {
 public:
  virtual ~ICatchInteractable() = default;
  virtual Engine::Transform& transform() const = 0;
  // From an outside source, such as a hero's ability.
  virtual void ApplyDamageExternal(float damage) = 0;
  virtual void ApplyStatusEffect(StatusEffect effect, float duration, float value) = 0;
  virtual bool HasStatusEffect(StatusEffect effect) const = 0;
  // The hit points that it really got.
  virtual float Heal(float hp) = 0;
};

}  // namespace Kelbo
