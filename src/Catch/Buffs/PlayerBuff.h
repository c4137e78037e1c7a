#pragma once

#include <memory>
#include <string>

#include "Catch/Core/Ids.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Assets/Asset.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

// A bonus of the buff wheel or of the ship.
class PlayerBuff : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<PlayerBuff>& f);

  std::string guid;
  std::string title;
  std::string description;  // for a wheel; {0} is how much, {1} how long
  std::shared_ptr<Engine::Sprite> icon;
  GameEffect effect = GameEffect::Invalid;  // a slot without an effect
  Cost reward;
  float value = 0;
};

}  // namespace Kelbo
