#pragma once

#include <cctype>
#include <string>

#include "Catch/Core/Audio/AudioManager.h"
#include "Catch/GameEffects/GameEffectManager.h"

namespace Kelbo {

// For words that stand alone on the screen, but not in their table.
inline std::string Capitalized(std::string text) {
  if (!text.empty()) text[0] = char(std::toupper(static_cast<unsigned char>(text[0])));
  return text;
}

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
