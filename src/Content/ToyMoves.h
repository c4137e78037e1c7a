#pragma once

#include <memory>

#include "Content/ToyCharacters.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"

namespace Engine {
class Clip;
class ClipMask;
}  // namespace Engine

namespace Kelbo {

// How characters with the same joints move. Every gait has: Idle, Walk, Run,
// Jump, Fall, Land, Attack, Slam, Shoot, Plant, Hit, Die, Dance, Cheer, Wave.
class ToyMoves : public Engine::Asset {
 public:
  void Fill(ToyCharacter::Gait gait);

  Engine::OrderedMap<std::string, std::shared_ptr<Engine::Clip>> clips;
  // Head and arms, which can act while the legs walk on.
  std::shared_ptr<const Engine::ClipMask> upperBody;

  // Throws a MissingKeyError for an unknown one.
  const std::shared_ptr<Engine::Clip>& Get(const std::string& clipName) const { return clips.At(clipName); }
};

}  // namespace Kelbo
