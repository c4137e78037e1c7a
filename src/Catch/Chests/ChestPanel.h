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

// A chest that is opened and then claimed, once. Its kinds say what was in it: whoever closes the
// game before it is open has that already.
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

 private:
  Engine::Routine Open();
  void CompleteTweens();

  std::vector<Engine::Tween> _tweeners;
  std::function<void()> _onClaimed;
  bool _hasClaimed = false;
  bool _isOpening = false;
};

// Currencies, which are paid already.
class ClaimReward : public ClaimView {
 public:
  void Init(Quality quality, const std::vector<CostIdleNum>& rewards, std::function<void()> onClaimed);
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
  std::vector<CostIdleNum> PayRewards(const Chest* chest) const;

  std::shared_ptr<PendingChest> _pendingChest;
};

}  // namespace Kelbo
