#pragma once

#include <string>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Color.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class BoxCollider;
class WorldText;
}  // namespace Engine

namespace Kelbo {

// Stands on the template of text skins: letters that can be touched.
class TextEntityController : public Engine::Component {
 public:
  Engine::Ref<Engine::WorldText> text;
  Engine::Ref<Engine::BoxCollider> collider;  // follows the size of the text
  float colliderThickness = 0.2f;

  void SetText(std::string newText);
  void SetColor(const Engine::Color& color);
};

}  // namespace Kelbo
