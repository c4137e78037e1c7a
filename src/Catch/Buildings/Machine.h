#pragma once

#include "Catch/Buildings/Building.h"

namespace Kelbo {

// Holds a published game. Its worlds are the machine's levels, in tiers; each tier
// after the first has to be decoded.
class Machine : public Building {
 public:
  static void Describe(Engine::Fields<Machine>& f);

  std::string gameGuid;
  bool isPlayable = true;  // otherwise pressing play wins
  // One entry for each tier.
  std::vector<DecodeInfo> decodeInfo;
  std::vector<std::vector<std::string>> nodeCollections;  // the levels' worlds

  int tiers() const { return int(nodeCollections.size()); }
  // 0 for a tier that there is not.
  int GetLevelCount(int tier) const;
  // The number of a tier's first level, counted from 0 over all tiers.
  int GetFirstLevel(int tier) const;
  DecodeInfo GetDecodeInfo(int tier) const;

  CatchState destinationState() const override { return CatchState::GameSummary; }
  // Of the decoding.
  double GetTimeRemaining(const BuildingSave& save) const override;
};

// What machines pay for each level: more the first time.
class GameRewards : public StatefulObject {
 public:
  static void Describe(Engine::Fields<GameRewards>& f);

  struct RewardList {
    static void Describe(Engine::Fields<RewardList>& f);
    std::vector<Cost> rewards;  // by level
  };
  std::vector<RewardList> primaryRewardsByTier, secondaryRewardsByTier;

  // Nothing, where the lists are too short.
  Cost GetPrimaryReward(int tier, int node) const { return Find(primaryRewardsByTier, tier, node); }
  Cost GetSecondaryReward(int tier, int node) const { return Find(secondaryRewardsByTier, tier, node); }
  std::vector<Cost> GetAllPrimaryRewards(int tier) const;

 private:
  static Cost Find(const std::vector<RewardList>& tiers, int tier, int node);
};

}  // namespace Kelbo
