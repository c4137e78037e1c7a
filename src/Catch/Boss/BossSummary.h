#pragma once

#include "Catch/Buildings/BuildingPanel.h"

namespace Engine {
class StateMachine;
}

namespace Kelbo {

class LoadingUI;

// Shows a boss and what there is to win from it.
class BossSummary : public BuildingPanel {
 public:
  Engine::Ref<Engine::StateMachine> bossAnimator;
  Engine::Ref<Engine::Image> bossImage, rewardImage;
  Engine::Ref<Engine::Label> rewardText, rewardUse;

  void OnEnabled() override;
};

// Takes the player to the boss at whose place he is. Shown in its own state.
class BossLoader : public Engine::Component {
 public:
  Engine::Ref<LoadingUI> loadingUI;
  void OnEnabled() override;
};

}  // namespace Kelbo
