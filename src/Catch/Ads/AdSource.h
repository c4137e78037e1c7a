#pragma once

namespace Kelbo {

enum class AdType { Rewarded, Interstitial };

// What an ad was shown for; reports carry its name.
enum class AdSource {
  ProcessCargo,
  BuffWheel,
  Summon,
  RaidLoseTimer,
  RaidLoseDeath,
  RaidEntry,
  Shop,
  MiniGamePlay,
  Recurring,
  InWorldReward,
  SkillUpgrade
};

}  // namespace Kelbo
