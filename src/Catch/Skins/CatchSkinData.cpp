/*
 * Describes a skin and links it to the player's save and to the running game effects. Ownership is
 * kept in the SkinCollection and not in this asset, which stays the same for every player.
 * ApplyEquippedEffect and ClearEquippedEffect form a pair around wearing the skin.
 */
#include "Catch/Skins/CatchSkinData.h"

#include "Catch/Currency/Currency.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Skins/SkinCollection.h"
#include "Catch/Skins/SpriteLibrary.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void CatchSkinData::Describe(Engine::Fields<CatchSkinData>& f) {
  f.Field("guid", &CatchSkinData::guid)
      .Field("title", &CatchSkinData::title)
      .Field("icon", &CatchSkinData::icon)
      .Field("quality", &CatchSkinData::quality)
      .Field("spriteLibrary", &CatchSkinData::spriteLibrary)
      .Field("equippedEffect", &CatchSkinData::equippedEffect)
      .Field("equippedEffectValue", &CatchSkinData::equippedEffectValue)
      .Field("levelUnlocked", &CatchSkinData::levelUnlocked)
      .Field("cost", &CatchSkinData::cost);
}

std::shared_ptr<const SkinSave> CatchSkinData::GetSave() const {
  return SaveLoadController::Get<SkinCollection>()->GetData(*this);
}

// Only marks the skin as owned; checking the level and taking the cost are up to the caller.
void CatchSkinData::Acquire() const { GetSave()->Edit()->owned = true; }

void CatchSkinData::ApplyEquippedEffect() const {
  if (auto* effects = GameEffectManager::Instance(); effects && equippedEffect != GameEffect::Invalid)
    effects->AddEffect(equippedEffect, guid, equippedEffectValue, 0);
}

void CatchSkinData::ClearEquippedEffect() const {
  // The effect and guid have to be those it was added with, or the bonus would stay. Without a
  // manager or an effect, both methods do nothing.
  if (auto* effects = GameEffectManager::Instance(); effects && equippedEffect != GameEffect::Invalid)
    effects->RemoveEffect(equippedEffect, guid);
}

}  // namespace Kelbo
