#pragma once

#include "Catch/Buildings/BuildingPanel.h"

namespace Kelbo {

class Chest;
class ClaimReward;
class CurrencyButton;
class LoadingUI;
class Raid;
class RaidSequence;

// What the next level of a raid holds, and the way in.
class RaidSummary : public BuildingPanel {
 public:
  Engine::Ref<Engine::Image> art;
  Engine::Ref<Engine::SceneObject> complete, incomplete;
  Engine::Ref<Engine::Label> levelText, currencyGenerationText;
  Engine::Ref<Engine::SceneObject> rewardRoot;  // with a row for each reward
  std::shared_ptr<Currency> raidTicketType;
  Engine::Ref<CurrencyButton> raidButton;
  Engine::Ref<Engine::SceneObject> adButton;
  Engine::Ref<LoadingUI> loadingUI;

  // In place of a ticket.
  void OnRaidAd();

  void OnEnabled() override;
  void OnUpdate() override;

 private:
  void ShowLevel();
  void OnRaid();
  void EnterRaid(std::function<void()> pay = {}) const;

  std::shared_ptr<Raid> _raid;
};

// Pays for what was caught, and then the level's reward.
class RaidWinPanel : public StatePanel {
 public:
  Engine::Ref<RaidSequence> sequence;
  Engine::Ref<Engine::SceneObject> main;
  Engine::Ref<ClaimReward> claimReward;
  Engine::Ref<Engine::SceneObject> rewardRoot, enemyRoot;  // with a row for each kind

  void ShowReward();
  void OnEnabled() override;

 private:
  void ShowCaught() const;
  void Return();

  std::shared_ptr<Chest> _chest;
  std::vector<CostIdleNum> _rewards;
  bool _hasReturned = false;
};

// An ad may save the level.
class RaidLosePanel : public StatePanel {
 public:
  Engine::Ref<RaidSequence> sequence;
  Engine::Ref<Engine::Label> bodyText, addButtonText;
  Engine::Ref<Engine::SceneObject> adButton;

  void WatchAd();
  void Return();
  void OnEnabled() override;

 private:
  void WatchAdCallback(bool isComplete);
  bool _isDone = false;  // since it was shown
};

}  // namespace Kelbo
