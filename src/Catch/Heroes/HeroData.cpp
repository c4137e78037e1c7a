#include "Catch/Heroes/HeroData.h"

#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void HeroData::Describe(Engine::Fields<HeroData>& f) {
  f.Field("guid", &HeroData::guid)
      .Field("heroName", &HeroData::heroName)
      .Field("icon", &HeroData::icon)
      .Field("quality", &HeroData::quality)
      .Field("ownedEffect", &HeroData::ownedEffect)
      .Field("ownedEffectBaseValue", &HeroData::ownedEffectBaseValue)
      .Field("ownedEffectIncrement", &HeroData::ownedEffectIncrement);
}

std::shared_ptr<HeroSave> HeroData::GetSave() const {
  return SaveLoadController::Get<HeroCollection>()->GetData(*this);
}

float HeroData::ownedEffectValue() const {
  return ownedEffectBaseValue + ownedEffectIncrement * float(GetSave()->level);
}

void HeroData::UpdateOwnedEffect() const {
  if (auto* effects = GameEffectManager::Instance(); effects && ownedEffect != GameEffect::Invalid)
    effects->AddEffect(ownedEffect, guid, ownedEffectValue(), 0);
}

void HeroData::Grant(int copies) const {
  const auto save = GetSave();
  if (!save->owned) {
    save->owned = true;
    UpdateOwnedEffect();
    --copies;
  }
  save->cards += copies;
  save->SetDirty();
}

}  // namespace Kelbo
