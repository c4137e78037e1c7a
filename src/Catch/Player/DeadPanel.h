#pragma once

#include <optional>

#include "Catch/Util/TimeStop.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Shown while the player is dead; the world stands still meanwhile.
class DeadPanel : public Engine::Component {
 public:
  // Back to the ship.
  static void Exit();

  void OnEnabled() override;
  void OnDisabled() override { _stop.reset(); }

 private:
  std::optional<TimeStop> _stop;
};

}  // namespace Kelbo
