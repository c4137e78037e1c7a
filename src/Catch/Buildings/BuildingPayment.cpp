/*
 * Splits the payment for a building between the player's cargo and the bank. Plan makes the two
 * lists, LimitTo trims them to another plan, and Total joins them by currency.
 */
#include "Catch/Buildings/BuildingPayment.h"

#include "Catch/Buildings/Building.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"

namespace Kelbo {

// A currency that is not listed counts as nothing, so LimitTo brings such an entry down to zero.
static IdleNum AmountOf(const std::vector<CostIdleNum>& costs, const std::shared_ptr<Currency>& currency) {
  for (const CostIdleNum& cost : costs)
    if (cost.currency == currency) return cost.amount;
  return {};
}

BuildingPayment BuildingPayment::Plan(const Building& building, const BuildingSave& save, const Bank& bank,
                                      const IPlayer::Cargo& hold) {
  BuildingPayment payment{building.GetCanSpendAmount(save, bank), {}};
  const auto remaining = building.GetRemainingCosts(save);
  for (CostIdleNum& cost : payment.fromBank) {
    // With 100 missing, 30 carried and 80 in the bank, the cargo pays 30 and the bank min(80, 70)
    // = 70. With 150 carried, the cargo pays 100 and the bank's entry stays in the list at zero.
    const IdleNum missing = AmountOf(remaining, cost.currency);
    const int* held = hold.Find(cost.currency->guid);
    const IdleNum carried = std::min(IdleNum(held ? *held : 0), missing);
    if (carried > 0) payment.fromCargo.push_back({cost.currency, carried});
    cost.amount = std::min(cost.amount, missing - carried);
  }
  return payment;
}

void BuildingPayment::LimitTo(const BuildingPayment& other) {
  const auto limit = [](std::vector<CostIdleNum>& costs, const std::vector<CostIdleNum>& limits) {
    for (CostIdleNum& cost : costs) cost.amount = std::min(cost.amount, AmountOf(limits, cost.currency));
  };
  limit(fromBank, other.fromBank);
  limit(fromCargo, other.fromCargo);
}

std::vector<CostIdleNum> BuildingPayment::Total() const {
  std::vector<CostIdleNum> all = fromBank;
  all.insert(all.end(), fromCargo.begin(), fromCargo.end());
  all = CostIdleNum::MergeCosts(all);
  // Dropped only after merging, when both shares of a currency have been added up.
  std::erase_if(all, [](const CostIdleNum& cost) { return !(cost.amount > 0); });
  return all;
}

}  // namespace Kelbo
