#pragma once

#include <memory>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CurrencySave;
class VoidEvent;

// The one way to all balances. It never refuses a payment: whoever spends asks
// `CanSpend` first.
class Bank : public StatefulObject {
 public:
  static void Describe(Engine::Fields<Bank>& f);
  void OnLoaded() override;

  std::shared_ptr<Currency> hardCurrency;
  std::shared_ptr<Currency> softCurrency;
  std::shared_ptr<Currency> adCurrency;  // a price paid by watching an ad
  std::shared_ptr<Currency> wildWildcardCurrency;
  float skipCostHCPerSecond = 0;

  // Every currency of the game.
  std::vector<std::shared_ptr<Currency>> currencies() const;

  IdleNum Get(const std::shared_ptr<Currency>& currency) const;
  bool CanSpend(const CostIdleNum& cost) const;
  // Each by itself: merge the list first where one currency may stand in it twice.
  bool CanSpend(const std::vector<CostIdleNum>& costs) const;
  bool CanSpend(const std::vector<Cost>& costs) const;

  void Add(const CostIdleNum& cost);
  void Add(const std::shared_ptr<Currency>& currency, const IdleNum& amount) { Add({currency, amount}); }
  void Add(const std::vector<CostIdleNum>& costs);
  void Add(const std::vector<Cost>& costs);
  // Without a currency nothing happens.
  void Spend(const CostIdleNum& cost);
  void Spend(const std::shared_ptr<Currency>& currency, const IdleNum& amount) { Spend({currency, amount}); }
  void Spend(const std::vector<CostIdleNum>& costs);

  // In hard currency, for ending a wait of so many seconds.
  Cost GetTimerSkipCost(double timeRemaining) const;

  // Called after each change with the currency, the change and the new balance.
  // The subscription ends with its owner.
  using Listener = std::function<void(const std::shared_ptr<Currency>&, const IdleNum&, const IdleNum&)>;
  Engine::Subscription AddListener(const std::shared_ptr<Currency>& currency, const Engine::Trackable& owner,
                                   Listener listener);
  void RemoveListener(const std::shared_ptr<Currency>& currency, Engine::Subscription subscription);

  // Sets every balance to 0.
  void ClearSave();

 private:
  void NotifyListeners(const std::shared_ptr<Currency>& currency, const IdleNum& difference) const;

  std::shared_ptr<VoidEvent> _onCurrencyChangeEvent;
  Engine::OrderedMap<const Currency*, Engine::Event<const IdleNum&>> _currencyListeners;
};

}  // namespace Kelbo
