/*
 * Connects the building screens to the building that the player is at. A panel takes over the
 * asset, slot and save when it is enabled, and later calls read those members to show waits, sell
 * skips and pay rewards. Changes go through the save record and the bank, and leaving goes through
 * the state machine.
 */
#include "Catch/Buildings/BuildingPanel.h"

#include "Catch/Ads/IAds.h"
#include "Catch/Buildings/Bridge.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/InWorldRewardedAd.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/FlyToBar.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Interface/CurrencyButton.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

void BuildingPanel::OnCreated() {
  StatePanel::OnCreated();
  _bank = StateOf<Bank>();
}

void BuildingPanel::TakeBuilding() {
  const auto current = StateOf<CurrentBuilding>();
  _building = current->data;
  _slot = current->slot;
  // Without a slot there is no save, and Enter then gives null whatever the building is.
  _save = _slot ? _slot->buildingSave() : nullptr;
  if (title && _building) title->SetText(_building->title);
}

double BuildingPanel::ConstructionTimeRemaining() const {
  // Placed at 1000 with 60 seconds to build, 15 are left at 1045. Once the time is over the result
  // is negative. ForceConstruct sets the timestamp to 0, which puts the end far in the past.
  return _save->placementTimestamp + _building->constructionTime - TimeUtility::GetTime();
}

void BuildingPanel::SkipConstruction() const { _save->ForceConstruct(); }

void BuildingPanel::OfferSkip(CurrencyButton& button, double seconds, std::function<void()> skip) const {
  const Cost cost = _bank->GetTimerSkipCost(seconds);
  // The action keeps its own copy of the cost, so the player pays the price that this button was
  // given.
  button.SetData(cost, seconds > 0, [this, &button, cost, skip = std::move(skip)] {
    button.Clear();  // two fingers at once pay once
    _bank->Spend(cost);
    skip();
  });
}

void BuildingPanel::Collect(const CostIdleNum& amount, float speed, const Engine::Component& from) const {
  _bank->Add(amount);
  FlyToBar(amount, from.Object(), speed);
}

// ---- Bridges

void BridgePanel::OnEnabled() { Enter<Bridge>(); }

void BridgePanel::OnUpdate() {
  const double remaining = _save ? ConstructionTimeRemaining() : 0;
  // A missing save counts as no wait, so the panel leaves and the lines below can rely on _save.
  if (remaining <= 0) return CatchFSM::ChangeState(CatchState::Hub);
  timeRemaining->SetText(TimeUtility::GetTimeString(float(remaining), 2));
  OfferSkip(*skipButton, remaining, [this] { SkipConstruction(); });
}

// ---- Ads

void InWorldRewardedAdPanel::OnEnabled() {
  if (const auto node = Enter<InWorldRewardedAd>()) rewardUI->SetReward(node->GetReward());
}

void InWorldRewardedAdPanel::Claim() {
  const auto node = std::dynamic_pointer_cast<InWorldRewardedAd>(_building);
  if (!node || !node->CanShowAd(*_save)) return;
  auto* ads = IAds::Instance();
  // Without an ad service the claim counts as not earned: the recharge starts, but nothing is
  // paid.
  if (!ads) return OnAdComplete(node->GetReward(), false);
  const Engine::Ref<InWorldRewardedAdPanel> panel = this;
  // The answer may come after the panel is gone, so the callback checks its Ref first. The reward
  // is read before the ad and travels with it.
  ads->RequestAd(AdType::Rewarded, AdSource::InWorldReward,
                 [panel, reward = node->GetReward()](bool isEarned) {
                   if (panel) panel->OnAdComplete(reward, isEarned);
                 });
}

// It recharges from here on, whatever came of the ad; who closes the game before still has it.
void InWorldRewardedAdPanel::OnAdComplete(const CostIdleNum& reward, bool isEarned) const {
  _save->Edit()->lastCollectedTimestamp = TimeUtility::GetTime();
  CatchFSM::ChangeState(CatchState::Hub);
  auto* player = PlayerController::Instance();
  // The reward flies from the player, or from the panel if there is none.
  if (isEarned)
    Collect(reward, CurrencyParticleEvent::fastSpeed,
            player ? *player : static_cast<const Engine::Component&>(*this));
}

}  // namespace Kelbo
