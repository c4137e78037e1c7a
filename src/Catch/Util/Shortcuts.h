#pragma once

#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/GameEffects/GameEffectManager.h"

namespace Kelbo {

// Silent where no manager is, as in scenes that are looked at by themselves.
inline void PlaySound(SFX sfx) {
  if (auto* audio = AudioManager::Instance()) audio->PlayOneShot(sfx);
}

// The default also holds where there is no manager.
inline float GetEffectValue(GameEffect effect, float defaultValue) {
  const auto* effects = GameEffectManager::Instance();
  return effects ? effects->GetEffectValue(effect, defaultValue) : defaultValue;
}

}  // namespace Kelbo
