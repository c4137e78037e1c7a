#pragma once

#include "Catch/Buildings/Building.h"

namespace Kelbo {

// Pays for watching an ad, then has to recharge.
class InWorldRewardedAd : public Building {
 public:
  static void Describe(Engine::Fields<InWorldRewardedAd>& f);

  CostIdleNum reward;
  bool useWorldTier = false;    // a thousand times as much in each further world
  int rechargeDuration = 3600;  // seconds

  const std::shared_ptr<Currency>& rewardCurrency() const { return reward.currency; }
  CostIdleNum GetReward() const;
  bool CanShowAd(const BuildingSave& save) const;

  CatchState destinationState() const override { return CatchState::InWorldRewardedAd; }
  bool CanEnterState(const BuildingSave& save) const override { return CanShowAd(save); }
  double GetTimeRemaining(const BuildingSave& save) const override;
};

}  // namespace Kelbo
