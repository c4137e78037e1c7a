/*
 * Keeps the level and the last use of each potion in the save, and turns a use into a game effect.
 * Load must come first, because the value, the level and the time left are all read from the save
 * record. The end is computed from the saved time of use, so a potion that still runs is taken up
 * again by Load.
 */
#include "Catch/Buffs/ConsumableEffect.h"

#include "Catch/Buffs/PlayerBuff.h"
#include "Catch/Currency/Currency.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void PlayerBuff::Describe(Engine::Fields<PlayerBuff>& f) {
  f.Field("guid", &PlayerBuff::guid)
      .Field("title", &PlayerBuff::title)
      .Field("description", &PlayerBuff::description)
      .Field("icon", &PlayerBuff::icon)
      .Field("effect", &PlayerBuff::effect)
      .Field("reward", &PlayerBuff::reward)
      .Field("value", &PlayerBuff::value);
}
void ConsumableEffectSave::Describe(Engine::Fields<ConsumableEffectSave>& f) {
  f.Field("guid", &ConsumableEffectSave::guid)
      .Field("tier", &ConsumableEffectSave::tier)
      .Field("node", &ConsumableEffectSave::node)
      .Field("lastActivationTime", &ConsumableEffectSave::lastActivationTime);
}
void ConsumableSaveCollection::Describe(Engine::Fields<ConsumableSaveCollection>& f) {
  f.Field("_data", &ConsumableSaveCollection::_data);
}
void ConsumableEffect::Describe(Engine::Fields<ConsumableEffect>& f) {
  f.Field("guid", &ConsumableEffect::guid)
      .Field("title", &ConsumableEffect::title)
      .Field("icon", &ConsumableEffect::icon)
      .Field("effect", &ConsumableEffect::effect)
      .Field("costCurrency", &ConsumableEffect::costCurrency)
      .Field("value", &ConsumableEffect::value)
      .Field("duration", &ConsumableEffect::duration)
      .Field("maxLevel", &ConsumableEffect::maxLevel)
      .Field("incrementsPerTier", &ConsumableEffect::incrementsPerTier);
}

// Below zero once the time is over, which isActive counts as not active.
double ConsumableEffect::timeRemaining() const { return Expiry() - TimeUtility::GetTime(); }

void ConsumableEffect::Load() {
  save = SaveLoadController::Get<ConsumableSaveCollection>()->GetData(guid);
  // Corrected before isActive is asked, since the end is derived from this time.
  save->Edit()->lastActivationTime = TimeUtility::PastTime(save->lastActivationTime);
  if (isActive()) AddEffect();
}

// With 3 increments per tier, the first two uses make node 1 and 2; the third raises the tier and
// sets node back to 0. The top level isn't checked here but by Activate.
void ConsumableEffect::AddLevel() const {
  ConsumableEffectSave& now = *save->Edit();
  if (++now.node < incrementsPerTier) return;
  ++now.tier;
  now.node = 0;
}

// The order matters: AddEffect reads both the tier and the time of use, so a later change of
// either would leave the effect with the old value or the old end.
void ConsumableEffect::Activate() {
  if (!isMaxLevel()) AddLevel();
  save->Edit()->lastActivationTime = TimeUtility::GetTime();
  AddEffect();
}

void ConsumableEffect::AddEffect() const {
  if (auto* effects = GameEffectManager::Instance()) effects->AddEffect(effect, guid, GetValue(), Expiry());
}

}  // namespace Kelbo
