/*
 * Works out what a hero gives and costs from its fixed values and the player's record of it.
 * Levels count from 0 here, so at the first level the base values stand alone. Changes go through
 * Edit on the record, and a change of owner or level renews the owned effect afterwards, as its
 * value is computed from the level.
 */
#include "Catch/Heroes/HeroData.h"

#include "Catch/Chests/QualityConfig.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Heroes/Abilities/HeroAbilityController.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

void HeroData::Describe(Engine::Fields<HeroData>& f) {
  f.Field("guid", &HeroData::guid)
      .Field("heroName", &HeroData::heroName)
      .Field("icon", &HeroData::icon)
      .Field("quality", &HeroData::quality)
      .Field("prefab", &HeroData::prefab)
      .Field("effectPrefab", &HeroData::effectPrefab)
      .Field("effectBaseValue", &HeroData::effectBaseValue)
      .Field("effectIncrement", &HeroData::effectIncrement)
      .Field("cooldown", &HeroData::cooldown)
      .Field("ownedEffect", &HeroData::ownedEffect)
      .Field("ownedEffectBaseValue", &HeroData::ownedEffectBaseValue)
      .Field("ownedEffectIncrement", &HeroData::ownedEffectIncrement);
}

std::shared_ptr<const HeroSave> HeroData::GetSave() const {
  return SaveLoadController::Get<HeroCollection>()->GetData(*this);
}

const HeroAbilityController& HeroData::ability() const {
  return effectPrefab->Model().Require<HeroAbilityController>();
}

const HeroQualityData& HeroData::Rules() const {
  return Engine::App::Current().assets.Get<QualityConfig>()->GetHeroQualityData(quality);
}

// ---- What follows from its level

float HeroData::value() const { return effectBaseValue + effectIncrement * float(GetSave()->level); }

// A base of 10 and an increment of 5 give 20 at level 2.
float HeroData::ownedEffectValue() const {
  return ownedEffectBaseValue + ownedEffectIncrement * float(GetSave()->level);
}

bool HeroData::isMaxLevel() const { return GetSave()->level >= Rules().maxLevel; }

int HeroData::totalCardsForLevel() const {
  if (isMaxLevel()) return 0;
  // Rounded down: 12.7 cards are 12.
  return Engine::FloorToInt(double(Rules().cardQuantityFormula.GetValue(GetSave()->level)));
}

CostIdleNum HeroData::levelUpCost() const {
  // With 10 needed and 4 held this is 6; with 12 held it is -2.
  return {Rules().costType, IdleNum(totalCardsForLevel()) - IdleNum(GetSave()->cards)};
}

void HeroData::UpdateOwnedEffect() const {
  // Nothing happens without a manager, or for a hero that has no such effect.
  if (auto* effects = GameEffectManager::Instance(); effects && ownedEffect != GameEffect::Invalid)
    effects->AddEffect(ownedEffect, guid, ownedEffectValue(), 0);
}

// ---- What changes it

void HeroData::Acquire() const {
  GetSave()->Edit()->owned = true;
  UpdateOwnedEffect();
}

void HeroData::Grant(int copies) const {
  const auto save = GetSave();
  // Grant(3) makes a new hero owned and adds 2 cards; one that is owned already gets 3.
  if (!save->owned) {
    Acquire();
    --copies;
  }
  save->Edit()->cards += copies;
}

void HeroData::IncrementLevel() const {
  const auto save = GetSave();
  // Comes before the level is raised, since the number needed is read from the level. With 12
  // cards and 10 needed 2 are left, with 4 none. The last level is not checked here: the caller
  // has to do it.
  save->Edit()->cards = std::max(0, save->cards - totalCardsForLevel());
  ++save->Edit()->level;
  UpdateOwnedEffect();
}

}  // namespace Kelbo
