#pragma once

#include "Catch/Buildings/Building.h"
#include "Catch/Core/ValueFormula.h"

namespace Kelbo {

// Makes a currency, also while nobody plays, until it is full. Its levels come in
// tiers; the next tier has to be built.
class Generator : public Building {
 public:
  static void Describe(Engine::Fields<Generator>& f);

  std::shared_ptr<Currency> currency;
  ValueFormula productionFormula;  // a minute, by level
  ValueFormula capacityFormula, costFormula;
  std::shared_ptr<Currency> costType;
  bool applyWorldTierExponent = false;  // a thousand times as much in each further world
  int levelsPerTier = 5;
  int totalLevels = 10;
  DecodeInfo upgradeInfo;  // to the next tier
  SFX collectSFX = SFX::OnCollectMint;

  IdleNum GetProduction(int level) const;
  IdleNum GetCapacity(int level) const;
  Cost GetUpgradeCost(int level) const;
  int GetTotalLevels() const { return totalLevels; }
  // Within its tier; levels count from 0.
  int GetHighestLevel(int tier) const;

  CatchState destinationState() const override { return CatchState::GenerationSummary; }
  double GetTimeRemaining(const BuildingSave& save) const override;
  std::shared_ptr<Currency> generatedCurrency() const override { return currency; }
  IdleNum GetGenerated(const BuildingSave& save) const override;
  // Where counting goes on after that was collected: a piece that is begun stays.
  double GetCollectTime(const BuildingSave& save) const;

 private:
  IdleNum GetMade(const BuildingSave& save) const;
};

}  // namespace Kelbo
