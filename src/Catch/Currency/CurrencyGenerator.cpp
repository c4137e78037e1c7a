/*
 * Turns passed time into units of the generated currencies, measured from a time stamp kept in
 * each balance's save. The list of currencies is taken from the bank once, at the start; every
 * update then checks each of them, and the bank does the adding.
 */
#include "Catch/Currency/CurrencyGenerator.h"

#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencySave.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"

namespace Kelbo {

void CurrencyGenerator::Initialize() {
  _bank = StateOf<Bank>();
  _generated = _bank->currencies();
  std::erase_if(_generated, [](const auto& currency) { return !currency->isGenerated; });
}

void CurrencyGenerator::OnUpdate() {
  for (const auto& currency : _generated) Generate(currency);
}

void CurrencyGenerator::Generate(const std::shared_ptr<Currency>& currency) const {
  const double now = TimeUtility::GetTime();
  const auto balance = SaveLoadController::Get<CurrencySave>()->Get(*currency);
  if (balance->amount >= IdleNum(currency->maxGenerated)) {
    // While full, the stamp moves along with the clock. Otherwise the first unit spent would come
    // back at once, paid for by the time spent full.
    balance->lastGenerationTime = now;
    return;
  }
  // The interval is a divisor below, so zero must not get there.
  if (currency->generationInterval <= 0) return;
  balance->lastGenerationTime = TimeUtility::PastTime(balance->lastGenerationTime);
  const float units = float((now - balance->lastGenerationTime) / currency->generationInterval);
  const int room = (IdleNum(currency->maxGenerated) - balance->amount).ToInt();
  // With a limit of 5, a balance of 3 and an interval of 60, 200 seconds make 3 whole units but
  // find room for 2, so 2 are added.
  const int added = std::min(Engine::FloorToInt(double(units)), room);
  // The stamp stays as it is until a whole unit is due, so that short frames add up to an
  // interval.
  if (added <= 0) return;
  balance->lastGenerationTime = now;
  _bank->Add(currency, added);
}

float CurrencyGenerator::GetTimeUntilCurrencyGeneration(const std::shared_ptr<Currency>& currency) const {
  const auto balance = SaveLoadController::Get<CurrencySave>()->Get(*currency);
  if (balance->amount >= IdleNum(currency->maxGenerated)) return 0;
  return float(balance->lastGenerationTime + currency->generationInterval - TimeUtility::GetTime());
}

}  // namespace Kelbo
