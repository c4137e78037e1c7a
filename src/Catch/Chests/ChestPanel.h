#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Catch/Chests/Quality.h"
#include "Catch/Currency/Cost.h"
#include "Catch/Interface/StatePanel.h"
#include "Engine/Animation/Tween.h"

namespace Engine {
class Image;
class StateMachine;
}  // namespace Engine

// The chest that opens in the state `Chest`; see `PendingChest`.
namespace Kelbo {

class Chest;
class PendingChest;

// A chest that is opened and then claimed, once. Its kinds say what was in it.
class ClaimView : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> openButton, claimButton;
  Engine::Ref<Engine::SceneObject> rewardUIRoot;
  Engine::Ref<Engine::StateMachine> chestAnim;           // told to be "open"
  Engine::Ref<Engine::Image> chest;                      // where the rewards come from
  float waitForChestOpen = 0.6f, rewardAnimTime = 0.4f;  // seconds

  bool hasClaimed() const { return _hasClaimed; }
  void OpenChest();
  // Hurries the opening.
  void Skip();
  void ClaimRewards();

 protected:
  void Prepare(Quality quality, std::function<void()> onClaimed);
  virtual void Pay() {}

 private:
  Engine::Routine Open();
  void CompleteTweens();

  std::vector<Engine::Tween> _tweeners;
  std::function<void()> _onClaimed;
  bool _hasClaimed = false;
  bool _isOpening = false;
};

// Currencies, which the player gets on claiming them, unless they are paid already.
class ClaimReward : public ClaimView {
 public:
  void Init(Quality quality, std::vector<CostIdleNum> rewards, std::function<void()> onClaimed,
            bool isPaid = false);

 protected:
  void Pay() override;

 private:
  std::vector<CostIdleNum> _rewards;
  bool _isPaid = false;
};

// Heroes, who are the player's as soon as the chest shows.
class ClaimHero : public ClaimView {
 public:
  void Init(Quality quality, const Chest& heroChest, std::function<void()> onClaimed);
};

class ChestPanel : public StatePanel {
 public:
  Engine::Ref<ClaimReward> claimReward;
  Engine::Ref<ClaimHero> claimHero;

  void OnEnabled() override;
  void OnFinishClaim();

 private:
  void ShowEarned(std::function<void()> onClaimed);

  std::shared_ptr<PendingChest> _pendingChest;
};

}  // namespace Kelbo
