/*
 * Reads and changes the balances kept in the currency save. Spending is adding a negative amount,
 * so payments and gains take one path: book the difference, raise the event shared by all
 * currencies, then call the listeners of that one currency. Nothing on this path checks whether
 * the balance is enough. `OnLoaded` has to run before the first change, because the shared event
 * is used without a test.
 */
#include "Catch/Currency/Bank.h"

#include "Catch/Currency/Currency.h"
#include "Catch/Currency/CurrencySave.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Functions.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

using CurrencyPointer = std::shared_ptr<Currency>;

void CurrencySubSave::Describe(Engine::Fields<CurrencySubSave>& f) {
  f.Field("currencyTitle", &CurrencySubSave::currencyTitle)
      .Field("currencyGuid", &CurrencySubSave::currencyGuid)
      .Field("amount", &CurrencySubSave::amount)
      .Field("lastGenerationTime", &CurrencySubSave::lastGenerationTime);
}

void CurrencySave::Describe(Engine::Fields<CurrencySave>& f) {
  f.Field("_saveData", &CurrencySave::_saveData);
}

std::shared_ptr<const CurrencySubSave> CurrencySave::Get(const Currency& currency) const {
  // Balances are kept by guid, and an entry is made if there is none, so merely asking for a
  // balance can add to the save.
  auto balance = _saveData.GetOrAdd(*this, currency.guid);
  if (balance->currencyTitle.empty()) balance->Edit()->currencyTitle = currency.title;
  return balance;
}

void Bank::Describe(Engine::Fields<Bank>& f) {
  f.Field("hardCurrency", &Bank::hardCurrency)
      .Field("softCurrency", &Bank::softCurrency)
      .Field("adCurrency", &Bank::adCurrency)
      .Field("wildWildcardCurrency", &Bank::wildWildcardCurrency)
      .Field("skipCostHCPerSecond", &Bank::skipCostHCPerSecond);
}

void Bank::OnLoaded() {
  _onCurrencyChangeEvent = Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::CurrencyChanged);
}

std::vector<CurrencyPointer> Bank::currencies() const {
  return Engine::App::Current().assets.All<Currency>();
}

// The currency is dereferenced, so it must not be null; `CanSpend` and `Add` test for that before
// they come here.
static std::shared_ptr<const CurrencySubSave> Balance(const CurrencyPointer& currency) {
  return SaveLoadController::Get<CurrencySave>()->Get(*currency);
}

IdleNum Bank::Get(const CurrencyPointer& currency) const { return Balance(currency)->amount; }

bool Bank::CanSpend(const CostIdleNum& cost) const {
  if (!cost.currency) return true;
  const IdleNum balance = Get(cost.currency);
  // Such numbers compare by their size first: a large debt would pay every small price.
  const bool isInDebt = balance.Mantissa() < 0 && cost.amount.Mantissa() > 0;
  // A balance of -2K against a price of 50 has the larger exponent and would pass without the debt
  // test.
  return !isInDebt && balance >= cost.amount;
}
bool Bank::CanSpend(const std::vector<CostIdleNum>& costs) const {
  // An empty list can always be paid.
  return std::all_of(costs.begin(), costs.end(), [this](const CostIdleNum& cost) { return CanSpend(cost); });
}
bool Bank::CanSpend(const std::vector<Cost>& costs) const {
  return CanSpend(std::vector<CostIdleNum>(costs.begin(), costs.end()));
}

static void Book(const CurrencyPointer& currency, const IdleNum& difference) {
  const auto balance = Balance(currency);
  // Has to be worked out before the amount changes. Paying 1.0000001M from 1M counts as all of it,
  // and the -0.1 left over becomes 0.
  const bool isAllOfIt = balance->amount == -difference;
  IdleNum& amount = balance->Edit()->amount;
  amount += difference;
  // Equal to six digits is enough to pay; what was missing is no debt.
  if (isAllOfIt && amount.Mantissa() < 0) amount = IdleNum::zero;
}

void Bank::NotifyListeners(const CurrencyPointer& currency, const IdleNum& difference) const {
  // A copy: a listener may subscribe another one, and the map may move.
  const auto* known = _currencyListeners.Find(currency.get());
  if (!known) return;
  const auto listeners = *known;
  listeners.Raise(difference);
}

void Bank::Add(const CostIdleNum& cost) {
  const auto [currency, amount] = cost;  // a listener may change what it came from
  if (!currency) return;
  Book(currency, amount);
  // Both calls come after the booking, so listeners that ask for the balance see the new one.
  _onCurrencyChangeEvent->Invoke();
  NotifyListeners(currency, amount);
}
void Bank::Add(const std::vector<CostIdleNum>& costs) {
  // Each entry is booked and announced before the next, so listeners can see a list half done. The
  // copy keeps the loop valid if one of them changes the caller's list.
  for (const CostIdleNum& cost : std::vector(costs)) Add(cost);
}
void Bank::Add(const std::vector<Cost>& costs) { Add(std::vector<CostIdleNum>(costs.begin(), costs.end())); }
// Listeners get the difference as a negative number.
void Bank::Spend(const CostIdleNum& cost) { Add(cost.currency, -cost.amount); }
void Bank::Spend(const std::vector<CostIdleNum>& costs) {
  for (const CostIdleNum& cost : std::vector(costs)) Spend(cost);
}

// Rounds to the nearest ten, with at least 10 even when no time is left. At 0.5 per second, 90
// seconds give (45 + 5) / 10 = 5 tens, so 50; 84 seconds give 4.7, cut to 4, so 40.
Cost Bank::GetTimerSkipCost(double timeRemaining) const {
  const float seconds = float(Engine::TruncateToInt(timeRemaining));
  const float tens = (seconds * skipCostHCPerSecond + 5) / 10;
  // Beyond this, ten times as much is no whole number any more.
  constexpr int mostTens = std::numeric_limits<int>::max() / 10;
  return {hardCurrency, 10 * std::clamp(Engine::TruncateToInt(tens), 1, mostTens)};
}

// The map's key is a bare address. The stored function holds the currency too, which keeps it
// alive for as long as the subscription lasts.
Engine::Subscription Bank::AddListener(const CurrencyPointer& currency, const Engine::Trackable& owner,
                                       Listener listener) {
  // An earlier listener may have changed the balance again.
  return _currencyListeners[currency.get()].Add(
      owner, [this, currency, listener = std::move(listener)](const IdleNum& difference) {
        listener(currency, difference, Get(currency));
      });
}
void Bank::RemoveListener(const CurrencyPointer& currency, Engine::Subscription subscription) {
  // Looks the currency up instead of indexing, which would leave an empty entry behind.
  if (auto* listeners = _currencyListeners.Find(currency.get())) listeners->Remove(subscription);
}

void Bank::ClearSave() {
  for (const CurrencyPointer& currency : currencies()) {
    Balance(currency)->Edit()->amount = IdleNum::zero;
    // Listeners are told a difference of 0, not what was lost, so they must go by the new balance.
    // The shared event follows once, after all balances are cleared.
    NotifyListeners(currency, IdleNum::zero);
  }
  _onCurrencyChangeEvent->Invoke();
}

}  // namespace Kelbo
