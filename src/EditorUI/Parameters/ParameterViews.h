#pragma once

#include <memory>
#include <string>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class IParameter;

// The looks of all parameter views; each is made when it is first needed.
class ParameterViews final : public Engine::Asset {
 public:
  using StartsEmpty = void;
  using View = std::shared_ptr<Engine::Template>;
  // That of the value's type, or of its kind. Null for what players never set.
  View For(const IParameter& value);
  // Texts that stand for something have views of their own.
  View Icons();
  View Sprites();
  View Touchables();
  View SpriteAnimations();
  // A number, and below it who comes first.
  View ExecutionOrder();

 private:
  Engine::OrderedMap<std::string, View> _views;
};

}  // namespace Kelbo
