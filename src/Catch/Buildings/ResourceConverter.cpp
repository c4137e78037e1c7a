/*
 * Derives a queue's finished units and the progress of the next one from the count and begin time
 * in the save. Nothing is changed here; whoever collects has to lower the count and move the begin
 * time together.
 */
#include "Catch/Buildings/ResourceConverter.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Math/Functions.h"

namespace Kelbo {

// The produced currency is read under the key "generatedCurrency", which differs from the member's
// name.
void ResourceConverter::Describe(Engine::Fields<ResourceConverter>& f) {
  f.Base<Building>()
      .Field("sourceCurrency", &ResourceConverter::sourceCurrency)
      .Field("generatedCurrency", &ResourceConverter::producedCurrency)
      .Field("sourcePerGenerated", &ResourceConverter::sourcePerGenerated)
      .Field("timePerGeneration", &ResourceConverter::timePerGeneration)
      .Field("collectSFX", &ResourceConverter::collectSFX);
}

// A clock that was set back makes nothing.
static float SecondsSince(double begin) { return std::max(float(TimeUtility::GetTime() - begin), 0.0f); }

int ResourceConverter::GetConverted(const BuildingSave& save) const {
  if (save.conversionCount <= 0) return 0;
  const float units = std::floor(SecondsSince(save.conversionBeginTime) / timePerGeneration);
  return std::min(save.conversionCount, Engine::RoundToInt(double(units)));
}

// With 10 seconds a unit, 3 queued and 25 seconds gone, 2 are ready and progress is (25 - 20) / 10
// = 0.5. An empty queue gives 1.
float ResourceConverter::ProgressToNextConversion(const BuildingSave& save) const {
  const int converted = GetConverted(save);
  if (converted >= save.conversionCount) return 1;
  return (SecondsSince(save.conversionBeginTime) - timePerGeneration * float(converted)) / timePerGeneration;
}

}  // namespace Kelbo
