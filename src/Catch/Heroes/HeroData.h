#pragma once

#include <memory>
#include <string>

#include "Catch/Chests/Quality.h"
#include "Catch/Core/Ids.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"

namespace Engine {
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class HeroAbilityController;
class HeroSave;
struct HeroQualityData;

// A hero that the player can win. Copies of one that is owned are cards, and cards
// raise its level.
class HeroData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<HeroData>& f);

  std::string guid;
  std::string heroName;
  std::shared_ptr<Engine::Sprite> icon;
  Quality quality = Quality::Common;
  std::shared_ptr<Engine::Template> prefab;        // who follows the player
  std::shared_ptr<Engine::Template> effectPrefab;  // its ability
  float effectBaseValue = 0;
  float effectIncrement = 0;
  float cooldown = 0;  // seconds from the start of one ability to that of the next
  // What the player has from owning it; grows with its level.
  GameEffect ownedEffect = GameEffect::Invalid;
  float ownedEffectBaseValue = 0;
  float ownedEffectIncrement = 0;

  // The player's record of it; made where there is none.
  std::shared_ptr<const HeroSave> GetSave() const;
  // Its description, kind and the format of `value`.
  const HeroAbilityController& ability() const;

  float value() const;
  float ownedEffectValue() const;
  bool isMaxLevel() const;
  int totalCardsForLevel() const;  // from this level to the next; 0 at the last one
  // In the currency that stands in for missing cards; below 0 with cards to spare.
  CostIdleNum levelUpCost() const;

  void UpdateOwnedEffect() const;
  void Acquire() const;
  // So many copies: the first one brings the hero, the others are cards.
  void Grant(int copies) const;
  // Uses up the cards of this level, as far as there are any. Whoever asks has seen to
  // it that the missing ones are paid.
  void IncrementLevel() const;

 private:
  const HeroQualityData& Rules() const;
};

}  // namespace Kelbo
