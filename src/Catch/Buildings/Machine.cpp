/*
 * Looks up a machine's levels, decoding times and rewards by tier. The lookups check their index
 * first, so a tier or level without an entry yields zero or an empty value instead of reading past
 * a list. Decoding progress is not stored; it follows from the save's timestamp and the clock.
 */
#include "Catch/Buildings/Machine.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Util/TimeUtility.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void Machine::Describe(Engine::Fields<Machine>& f) {
  f.Base<Building>()
      .Field("gameGuid", &Machine::gameGuid)
      .Field("isPlayable", &Machine::isPlayable)
      .Field("decodeInfo", &Machine::decodeInfo)
      .Field("nodeCollections", &Machine::nodeCollections);
}

int Machine::GetLevelCount(int tier) const {
  return HasIndex(nodeCollections, tier) ? int(nodeCollections[size_t(tier)].size()) : 0;
}

// For tiers of 3, 4 and 5 levels, tier 2 starts at 3 + 4 = 7, and tier 0 at 0.
int Machine::GetFirstLevel(int tier) const {
  int first = 0;
  for (int i = 0; i < tier; ++i) first += GetLevelCount(i);
  return first;
}

Building::DecodeInfo Machine::GetDecodeInfo(int tier) const {
  return HasIndex(decodeInfo, tier) ? decodeInfo[size_t(tier)] : DecodeInfo();
}

// The result goes below zero once decoding is over. A tier without an entry takes no time, so what
// remains is the timestamp minus now.
double Machine::GetTimeRemaining(const BuildingSave& save) const {
  const float time = HasIndex(decodeInfo, save.tier) ? decodeInfo[size_t(save.tier)].time : 0;
  return save.decodeTimestamp + double(time) - TimeUtility::GetTime();
}

void GameRewards::RewardList::Describe(Engine::Fields<RewardList>& f) {
  f.Field("rewards", &RewardList::rewards);
}
void GameRewards::Describe(Engine::Fields<GameRewards>& f) {
  f.Field("primaryRewardsByTier", &GameRewards::primaryRewardsByTier)
      .Field("secondaryRewardsByTier", &GameRewards::secondaryRewardsByTier);
}

std::vector<Cost> GameRewards::GetAllPrimaryRewards(int tier) const {
  return HasIndex(primaryRewardsByTier, tier) ? primaryRewardsByTier[size_t(tier)].rewards
                                              : std::vector<Cost>();
}

// Both indexes are needed: a tier may exist while its list has fewer rewards than the tier has
// levels.
Cost GameRewards::Find(const std::vector<RewardList>& tiers, int tier, int node) {
  if (!HasIndex(tiers, tier) || !HasIndex(tiers[size_t(tier)].rewards, node)) return {};
  return tiers[size_t(tier)].rewards[size_t(node)];
}

}  // namespace Kelbo
