#pragma once

#include <memory>
#include <string>

#include "Catch/Chests/Quality.h"
#include "Engine/Assets/Asset.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

// A hero that the player can win.
class HeroData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<HeroData>& f);

  std::string guid;
  std::string heroName;
  std::shared_ptr<Engine::Sprite> icon;
  Quality quality = Quality::Common;
};

}  // namespace Kelbo
