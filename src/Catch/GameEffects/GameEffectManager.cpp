/*
 * Keeps values by effect and then by owner, and sums them when asked. AddEffect and RemoveEffect
 * raise the update event after the change, so a listener that asks for the value gets the new sum.
 * Expiry goes through RemoveEffect as well and is announced in the same way.
 */
#include "Catch/GameEffects/GameEffectManager.h"

#include "Catch/Events/CatchEvents.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Text/Format.h"
#include "Engine/Text/Numbers.h"

namespace Kelbo {

void GameEffectData::Describe(Engine::Fields<GameEffectData>& f) {
  f.Field("format", &GameEffectData::format).Field("isPercentage", &GameEffectData::isPercentage);
}

std::string GameEffectData::GetText(float value) const {
  // With isPercentage a value of 0.25 goes in as 25; a percent sign has to come from the format
  // text.
  return Engine::Format(format, Engine::FormatNumber(isPercentage ? value * 100 : value, "0.##"));
}

void GameEffectManager::Initialize() {
  _effectUpdated = Engine::App::Current().assets.Get<GameEffectEvent>();
}

void GameEffectManager::AddEffect(GameEffect effect, const std::string& effectOwnerGuid, float value,
                                  double expiry) {
  _activeEffects[effect].Set(effectOwnerGuid, {value, expiry});
  _effectUpdated->Invoke(effect);
}

void GameEffectManager::RemoveEffect(GameEffect effect, const std::string& effectOwnerGuid) {
  auto* sources = _activeEffects.Find(effect);
  if (!sources) return;
  sources->Erase(effectOwnerGuid);
  _effectUpdated->Invoke(effect);
}

float GameEffectManager::GetEffectValue(GameEffect effect, float defaultValue) const {
  const auto* sources = _activeEffects.Find(effect);
  // RemoveEffect leaves an emptied inner map behind, so a known effect can still have no source.
  if (!sources || sources->IsEmpty()) return defaultValue;
  float sum = 0;
  for (const auto& [guid, data] : *sources) sum += data.value;
  return sum;
}

void GameEffectManager::OnUpdate() {
  const double now = TimeUtility::GetTime();
  for (const auto& [effect, sources] : _activeEffects)
    for (const auto& [guid, data] : sources)
      if (data.expiry != 0 && data.expiry < now) {
        const std::string expired = guid;  // which goes with its entry
        // Removal changes the map being walked, so the loops end here and further expired entries
        // wait for later frames.
        return RemoveEffect(effect, expired);
      }
}

}  // namespace Kelbo
