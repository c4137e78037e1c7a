#pragma once

#include <memory>
#include <vector>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Sprite;
class SpriteRenderer;
}  // namespace Engine

namespace Kelbo {

// The pictures of one look, in the order that all looks share: at rest, then each
// step of the walk.
class SpriteLibrary : public Engine::Asset {
 public:
  std::vector<std::shared_ptr<Engine::Sprite>> sprites;
};

// Lets one animation serve all looks: it says which picture, the library which sprite.
class SpriteResolver : public Engine::Component {
 public:
  std::shared_ptr<SpriteLibrary> library;
  int picture = 0;

  void OnLateUpdate() override;
};

}  // namespace Kelbo
