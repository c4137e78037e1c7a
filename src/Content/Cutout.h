#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class SpriteRenderer;
}

namespace Kelbo {

// A flat picture in the world. It turns to whoever looks, or it could not be seen from the side.
class Cutout final : public Engine::Component {
 public:
  Engine::Ref<Engine::SpriteRenderer> picture;
  // Stands just before the picture and looks where the painted one does: what it holds goes here.
  Engine::Ref<Engine::SceneObject> side;
  // Pictures look to the right. One that walks is mirrored on its way to the left.
  bool walks = false;

  void OnLateUpdate() override;
};

}  // namespace Kelbo
