/*
 * Stores the moment at which an effect ends instead of a countdown, so nothing has to tick: an
 * expired entry stays in the map, and Has denies it by comparing times.
 */
#include "Catch/Characters/StatusEffects.h"

#include "Catch/Util/TimeUtility.h"

namespace Kelbo {

void StatusEffects::Apply(StatusEffect effect, float duration, float value) {
  _effects.Set(effect, {TimeUtility::GetTime() + double(duration), value});
}

bool StatusEffects::Has(StatusEffect effect) const {
  const StatusEffectData* data = _effects.Find(effect);
  return data && TimeUtility::GetTime() < data->expiryTime;
}

float StatusEffects::GetValue(StatusEffect effect) const {
  return Has(effect) ? _effects.At(effect).value : 0;
}

}  // namespace Kelbo
