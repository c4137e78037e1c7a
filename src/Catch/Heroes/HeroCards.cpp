/*
 * Fills small cards from a hero's data: picture, name, a frame coloured by quality, and either the
 * ability and the number won or the levels before and after. Values are copied to the widgets when
 * a card is set up, so a later change needs another call.
 */
#include "Catch/Heroes/HeroCards.h"

#include "Catch/Chests/QualityConfig.h"
#include "Catch/Heroes/Abilities/HeroAbilityController.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Interface/SmallPieces.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Icon.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

void HeroAttributeUI::Init(const HeroData& hero) const {
  // Indexed by HeroAttributeType, so the order must follow that enum: Resource is 2 and gives the
  // basket. A new type needs an entry here.
  constexpr const char* icons[] = {"bolt", "heart", "basket"};
  icon->Show(icons[size_t(hero.ability().attributeType)]);
}

static void ShowQuality(Engine::Image& frame, const HeroData& hero) {
  const auto qualities = Engine::App::Current().assets.Get<QualityConfig>();
  // A quality without a colour leaves the border as it was.
  if (const auto* color = qualities->uiBGColors.Find(hero.quality)) frame.borderColor = *color;
}

void SummonHeroItem::SetData(const std::shared_ptr<HeroData>& hero, int quantity) {
  _data = hero;
  _count = quantity;
  icon->sprite = hero->icon;
  heroName->SetText(hero->heroName);
  attribute->Init(*hero);
  heroQuantity->SetText("x" + std::to_string(quantity));
  heroDescription->SetText(hero->ability().description);
  ShowQuality(*frame, *hero);
}

void HeroEnhanceSummary::Init(const HeroData& hero, int previousLevel, int newLevel) {
  icon->sprite = hero.icon;
  icon->color = Engine::Color::White;  // a photograph
  ShowQuality(*frame, hero);
  heroName->SetText(hero.heroName);
  // Levels count from 0 in the data but from 1 on the card: 4 and 6 become 5 and 7.
  levels->SetLevels(previousLevel + 1, newLevel + 1);
}

}  // namespace Kelbo
