#pragma once

#include "Catch/Buildings/Building.h"

namespace Kelbo {

// Turns one currency into another, unit by unit, in a queue that the player fills.
class ResourceConverter : public Building {
 public:
  static void Describe(Engine::Fields<ResourceConverter>& f);

  std::shared_ptr<Currency> sourceCurrency, producedCurrency;
  int sourcePerGenerated = 1;
  float timePerGeneration = 1;  // seconds a unit
  SFX collectSFX = SFX::OnCollectLumberyard;

  // Units that are ready.
  int GetConverted(const BuildingSave& save) const;
  // 0 to 1; 1 once all are ready.
  float ProgressToNextConversion(const BuildingSave& save) const;

  CatchState destinationState() const override { return CatchState::ResourceConvert; }
  std::shared_ptr<Currency> generatedCurrency() const override { return producedCurrency; }
  IdleNum GetGenerated(const BuildingSave& save) const override { return GetConverted(save); }
};

}  // namespace Kelbo
