#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class Label;
}

namespace Kelbo {

// What developers look at in the settings.
class CheatMenu : public Engine::Component {
 public:
  // Whoever tries out the game switches it on here, before it is built. Players have no cheats.
  static inline bool cheatsEnabled = false;

  Engine::Ref<Engine::Label> region;      // where the player seems to be
  Engine::Ref<Engine::SceneObject> card;  // shown once that is known
  void OnEnabled() override;
};

// Keeps a developer's button from the players.
class CheatButton : public Engine::Component {
 public:
  void OnCreated() override;
};

}  // namespace Kelbo
