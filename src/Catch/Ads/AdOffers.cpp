/*
 * Offers ads in two ways. AdsButton keeps the coins of a catch, counts down, and after a watched
 * ad passes them to PendingChest and enters the Chest state. RecurringInterstitialAd gathers time
 * in the hub, requests an ad when the interval is over and pays its thanks into the Bank, while
 * InterstitialAdBar reads its remaining time to announce it.
 */
#include "Catch/Ads/AdOffers.h"

#include <algorithm>

#include "Catch/Ads/IAds.h"
#include "Catch/Ads/RegionTierHandler.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/FlyToBar.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/CostUI.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Util/TimeUtility.h"
#include "Database/Analytics.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

// ---- Paid once more

void AdsButton::OnStart() {
  if (auto* ship = CatchBase::Instance()) ship->adsButton = this;
}

void AdsButton::Show(const std::vector<CostIdleNum>& rewards) {
  const auto coins = std::ranges::find(rewards, coinType, &CostIdleNum::currency);
  // A catch without this currency makes no offer, and leaves one already on show as it is.
  if (coins == rewards.end()) return;
  _showTime = TimeUtility::GetTime();
  // Small sums are raised to the minimum: with 25, a catch of 10 offers 25 and one of 40 offers
  // 40.
  _reward = {coinType, std::max(coins->amount, IdleNum(minAdRewardQuantity))};
  coinAmount->SetText("+" + _reward.amount.ToString());
  offer->SetActive(true);
}

void AdsButton::Hide() {
  _showTime = 0;
  offer->SetActive(false);
}

void AdsButton::OnUpdate() {
  if (_showTime == 0) return;
  // Shown at 100, the offer has 6 seconds left at 104 and a bar at 0.6; it goes just after 110.
  const auto remaining = float(_showTime + double(show_duration) - TimeUtility::GetTime());
  if (remaining < 0) return Hide();
  timerText->SetText(TimeUtility::GetTimeString(remaining, 1));
  timerBar->fillAmount = remaining / show_duration;
}

void AdsButton::Click() {
  if (_showTime == 0) return;
  // Hiding sets _showTime to 0, so a second click requests nothing. _reward stays, since it is
  // paid after the ad.
  Hide();
  if (const auto* analytics = Analytics::Instance())
    analytics->EventCargoAdClicked(_reward.amount.ToString());
  RequestAd(AdType::Rewarded, AdSource::ProcessCargo, *this,
            [this](bool isEarned) { OnAdComplete(isEarned); });
}

void AdsButton::OnAdComplete(bool isEarned) {
  Hide();
  if (!isEarned) return;
  const auto pending = StateOf<PendingChest>();
  pending->Reload();
  // Must be in place before the change of state, so that the chest has its contents when that
  // state begins.
  pending->hardCodedRewards = {_reward};
  CatchFSM::ChangeState(CatchState::Chest);
}

// ---- Now and then

void RecurringAdConfig::Describe(Engine::Fields<RecurringAdConfig>& f) {
  f.Field("reward", &RecurringAdConfig::reward);
}

Cost RecurringInterstitialAd::reward() { return Assets().Get<RecurringAdConfig>()->reward; }

// Without a handler or a present tier, the interval of a default RegionTier applies.
float RecurringInterstitialAd::interval() const {
  const auto* regions = RegionTierHandler::Instance();
  const auto tier = regions ? regions->currentTier() : nullptr;
  return tier ? tier->adInterval : RegionTier().adInterval;
}

// Elsewhere, or while the feature is locked, the time gathered so far is kept and merely stands
// still.
void RecurringInterstitialAd::OnUpdate() {
  const auto* features = FeatureController::Instance();
  if (CatchFSM::currentState() != CatchState::Hub || !features ||
      !features->IsFeatureUnlocked(Feature::InterstitialAds))
    return;
  _accumulatedTime += Engine::App::Current().clock.DeltaTime();
  if (_accumulatedTime <= interval()) return;
  // Reset before the answer is known: if no ad can be shown, a whole interval passes before the
  // next request.
  _accumulatedTime = 0;
  RequestAd(AdType::Interstitial, AdSource::Recurring, *this, OnAdComplete);
}

void RecurringInterstitialAd::OnAdComplete(bool wasShown) {
  if (!wasShown) return;
  const Cost thanks = reward();
  StateOf<Bank>()->Add(thanks);
  // The bank is paid already; without a player only the flight of the reward is left out.
  if (auto* player = PlayerController::Instance()) FlyToBar(thanks, player->Object());
}

void InterstitialAdBar::OnEnabled() { rewardUI->SetReward(RecurringInterstitialAd::reward()); }

void InterstitialAdBar::OnUpdate() {
  const float remaining = recurringAd->timeRemaining();
  // Only the child is switched off, so that this component can go on checking when to show it
  // again.
  shown->SetActive(showDuration >= remaining);
  if (!shown->IsActive()) return;
  // With 3.2 seconds left it says 4, and near the end 1 rather than 0. The bar is then at (5 -
  // 3.2) / 5 = 0.36.
  timeRemainingText->SetText("Ad in " + std::to_string(int(std::nearbyint(remaining + 1))) + "s");
  fill->fillAmount = (showDuration - remaining) / showDuration;
}

}  // namespace Kelbo
