/*
 * Decides when a rewarded ad can be shown again and what it pays. Both time methods start from the
 * save's last collection, and the reward can grow with the current world.
 */
#include "Catch/Buildings/InWorldRewardedAd.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

void InWorldRewardedAd::Describe(Engine::Fields<InWorldRewardedAd>& f) {
  f.Base<Building>()
      .Field("reward", &InWorldRewardedAd::reward)
      .Field("useWorldTier", &InWorldRewardedAd::useWorldTier)
      .Field("rechargeDuration", &InWorldRewardedAd::rechargeDuration);
}

CostIdleNum InWorldRewardedAd::GetReward() const {
  const auto world = StateOf<CurrentCatchWorld>()->current();
  if (!useWorldTier || !world) return reward;
  // The exponent comes from the world's index: a mantissa of 2.6 in world 2 pays 3 with exponent
  // 6.
  return {reward.currency, IdleNum(std::nearbyint(reward.amount.Mantissa()), 3 * world->index)};
}

bool InWorldRewardedAd::CanShowAd(const BuildingSave& save) const {
  return TimeUtility::GetTime() - save.lastCollectedTimestamp > rechargeDuration;
}

// With 3600 seconds to recharge and 100 gone by, 3500 remain.
double InWorldRewardedAd::GetTimeRemaining(const BuildingSave& save) const {
  return CanShowAd(save) ? 0 : save.lastCollectedTimestamp - TimeUtility::GetTime() + rechargeDuration;
}

}  // namespace Kelbo
