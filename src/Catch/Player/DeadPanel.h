#pragma once

#include "Engine/Scene/Component.h"

namespace Kelbo {

// Shown while the player is dead; the world stands still meanwhile.
class DeadPanel : public Engine::Component {
 public:
  // Back to the ship.
  static void Exit();

  void OnEnabled() override;
  void OnDisabled() override;
};

}  // namespace Kelbo
