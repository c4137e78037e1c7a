#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Label;
}

namespace Kelbo {

// What developers look at in the settings. There are no cheats in this game.
class CheatMenu : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> region;  // where the player seems to be
  void OnEnabled() override;
};

}  // namespace Kelbo
