#pragma once

#include <memory>

#include "Catch/Chests/Quality.h"
#include "Catch/Core/ValueFormula.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Interface/InterfaceTheme.h"

namespace Engine {
class AnimationController;
class Sprite;
}  // namespace Engine

namespace Kelbo {

class Currency;

struct HeroQualityData {
  static void Describe(Engine::Fields<HeroQualityData>& f);

  int maxLevel = 1;
  std::shared_ptr<Currency> costType;  // can stand in for missing cards
  ValueFormula cardQuantityFormula;
};

// How each quality looks and what it means for heroes. A quality that an entry
// lacks is a MissingKeyError.
class QualityConfig : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<QualityConfig>& f);

  Engine::OrderedMap<Quality, Engine::HtmlColor> uiBGColors, uiTextColors;
  Engine::OrderedMap<Quality, std::shared_ptr<Engine::AnimationController>> chestAnimControllers;
  Engine::OrderedMap<Quality, std::shared_ptr<Engine::Sprite>> chestSprites;
  Engine::OrderedMap<Quality, HeroQualityData> heroData;

  const Engine::Color& GetUIBGColor(Quality quality) const { return uiBGColors.At(quality); }
  const Engine::Color& GetUITextColor(Quality quality) const { return uiTextColors.At(quality); }
  const auto& GetChestAnimController(Quality quality) const { return chestAnimControllers.At(quality); }
  const auto& GetChestSprite(Quality quality) const { return chestSprites.At(quality); }
  const HeroQualityData& GetHeroQualityData(Quality quality) const { return heroData.At(quality); }
};

}  // namespace Kelbo
