/*
 * Binds names to the members of the quality settings, so that the engine's Fields can reach them
 * by name; the lookups by quality are in the header.
 */
#include "Catch/Chests/QualityConfig.h"

#include "Catch/Currency/Currency.h"
#include "Engine/Animation/StateMachine.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

// Describes the values that QualityConfig nests in heroData.
void HeroQualityData::Describe(Engine::Fields<HeroQualityData>& f) {
  f.Field("maxLevel", &HeroQualityData::maxLevel)
      .Field("costType", &HeroQualityData::costType)
      .Field("cardQuantityFormula", &HeroQualityData::cardQuantityFormula);
}
void QualityConfig::Describe(Engine::Fields<QualityConfig>& f) {
  f.Field("uiBGColors", &QualityConfig::uiBGColors)
      .Field("uiTextColors", &QualityConfig::uiTextColors)
      .Field("chestAnimControllers", &QualityConfig::chestAnimControllers)
      .Field("chestSprites", &QualityConfig::chestSprites)
      .Field("heroData", &QualityConfig::heroData);
}

}  // namespace Kelbo
