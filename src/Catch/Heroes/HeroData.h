#pragma once

#include <memory>
#include <string>

#include "Catch/Chests/Quality.h"
#include "Catch/Core/Ids.h"
#include "Engine/Assets/Asset.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class HeroSave;

// A hero that the player can win.
class HeroData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<HeroData>& f);

  std::string guid;
  std::string heroName;
  std::shared_ptr<Engine::Sprite> icon;
  Quality quality = Quality::Common;
  // What the player has from owning it; grows with its level.
  GameEffect ownedEffect = GameEffect::Invalid;
  float ownedEffectBaseValue = 0;
  float ownedEffectIncrement = 0;

  // The player's record of it; made where there is none.
  std::shared_ptr<HeroSave> GetSave() const;
  float ownedEffectValue() const;
  void UpdateOwnedEffect() const;
  // So many copies: the first one brings the hero, the others are cards.
  void Grant(int copies) const;
};

}  // namespace Kelbo
