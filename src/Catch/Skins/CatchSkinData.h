#pragma once

#include <memory>
#include <string>

#include "Catch/Chests/Quality.h"
#include "Catch/Core/Ids.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class SkinSave;
class SpriteLibrary;

// A look of the player in the catch world.
class CatchSkinData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<CatchSkinData>& f);

  std::string guid;
  std::string title;
  std::shared_ptr<Engine::Sprite> icon;
  Quality quality = Quality::Common;
  std::shared_ptr<SpriteLibrary> spriteLibrary;
  // What the player has from wearing it.
  GameEffect equippedEffect = GameEffect::Invalid;
  float equippedEffectValue = 0;
  int levelUnlocked = 0;  // comes with this level; 0: with none
  Cost cost;              // without a currency it is not for sale

  // The player's record of it; made where there is none.
  std::shared_ptr<const SkinSave> GetSave() const;
  void Acquire() const;
  void ApplyEquippedEffect() const;
  void ClearEquippedEffect() const;
};

}  // namespace Kelbo
