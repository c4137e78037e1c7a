#pragma once

#include "Catch/Region/CatchCamera.h"

namespace Kelbo {

// Shows where the current quest leads, then goes back to the player. Stands on what
// the state `QuestPreview` shows.
class QuestPreview : public Engine::Component {
 public:
  Engine::Ref<CatchCamera> cameraManager;
  float delayAtTarget = 1;  // seconds

  void OnEnabled() override { StartRoutine(Show()); }

 private:
  Engine::Routine Show() const;
};

}  // namespace Kelbo
