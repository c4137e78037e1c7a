#pragma once

#include "Catch/Core/ICatchInteractable.h"
#include "Engine/Core/OrderedMap.h"

namespace Kelbo {

// The effects that something in the world is under, by the game's clock.
class StatusEffects {
 public:
  // In place of an earlier one of the same kind.
  void Apply(StatusEffect effect, float duration, float value);
  bool Has(StatusEffect effect) const;
  // 0 where it has run out.
  float GetValue(StatusEffect effect) const;
  void Remove(StatusEffect effect) { _effects.Erase(effect); }

 private:
  Engine::OrderedMap<StatusEffect, StatusEffectData> _effects;
};

}  // namespace Kelbo
