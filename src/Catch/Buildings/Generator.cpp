/*
 * Works out what a generator has made from its level formulas and the timestamps in its save, so
 * no counter has to run while nobody plays. The elapsed time times the rate, held to the capacity,
 * gives the raw amount; GetGenerated cuts it to what can be collected, and GetCollectTime turns
 * the remainder back into time. A collector has to read both before it changes the timestamp or
 * the level.
 */
#include "Catch/Buildings/Generator.h"

#include <cmath>

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Currency/Currency.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Math/Functions.h"

namespace Kelbo {

void Generator::Describe(Engine::Fields<Generator>& f) {
  f.Base<Building>()
      .Field("generatedCurrency", &Generator::currency)
      .Field("productionFormula", &Generator::productionFormula)
      .Field("capacityFormula", &Generator::capacityFormula)
      .Field("costFormula", &Generator::costFormula)
      .Field("costType", &Generator::costType)
      .Field("applyWorldTierExponent", &Generator::applyWorldTierExponent)
      .Field("levelsPerTier", &Generator::levelsPerTier)
      .Field("totalLevels", &Generator::totalLevels)
      .Field("upgradeInfo", &Generator::upgradeInfo)
      .Field("collectSFX", &Generator::collectSFX);
}

// The second value is a power of ten, three for each world tier: an amount of 5 at highest tier 2
// becomes 5 with exponent 6.
static IdleNum ForWorld(double amount, bool isScaled) {
  return {amount, isScaled ? 3 * SaveLoadController::Get<PlayerMetaData>()->highestWorldTier : 0};
}

IdleNum Generator::GetProduction(int level) const {
  return ForWorld(double(productionFormula.GetValue(level)), applyWorldTierExponent);
}
IdleNum Generator::GetCapacity(int level) const {
  return ForWorld(std::nearbyint(double(capacityFormula.GetValue(level))), applyWorldTierExponent);
}
Cost Generator::GetUpgradeCost(int level) const {
  return {costType, Engine::RoundToInt(double(costFormula.GetValue(level)))};
}
// Levels count from 0 over all tiers. With 5 a tier and 8 in total, tier 0 ends at level 4 and
// tier 1 at 7 instead of 9.
int Generator::GetHighestLevel(int tier) const {
  return std::min(levelsPerTier * (tier + 1), totalLevels) - 1;
}

double Generator::GetTimeRemaining(const BuildingSave& save) const {
  return save.upgradeTimestamp + double(upgradeInfo.time) - TimeUtility::GetTime();
}

IdleNum Generator::GetMade(const BuildingSave& save) const {
  // A clock that was set back makes nothing.
  const float seconds = std::max(float(TimeUtility::GetTime() - save.lastCollectedTimestamp), 0.0f);
  return std::min(GetProduction(save.node) * (seconds / 60), GetCapacity(save.node));
}

// With half a plank more, the ship would show 25 of 25 and still take none.
IdleNum Generator::GetGenerated(const BuildingSave& save) const {
  const IdleNum made = GetMade(save);
  return made.Exponent() == 0 ? IdleNum(std::floor(made.Mantissa()), 0) : made;
}

// With 4 a minute and 2.5 made, 2 are collected and the rest of 0.5 is worth 7.5 seconds, so
// counting resumes 7.5 seconds before now. Without production there is no rate to divide by, and
// it resumes now.
double Generator::GetCollectTime(const BuildingSave& save) const {
  const IdleNum rest = GetMade(save) - GetGenerated(save), production = GetProduction(save.node);
  return TimeUtility::GetTime() - (production > 0 ? 60 * double((rest / production).ToFloat()) : 0);
}

}  // namespace Kelbo
