#pragma once

#include <memory>
#include <vector>

#include "Catch/Core/IdleNum.h"

namespace Kelbo {

class Currency;

// A price or reward.
struct Cost {
  static void Describe(Engine::Fields<Cost>& f);

  std::shared_ptr<Currency> currency;
  int amount = 0;

  // One entry for each currency, in order of appearance.
  static std::vector<Cost> MergeCosts(const std::vector<Cost>& costs);
};

// The same with an amount that grows without bound.
struct CostIdleNum {
  static void Describe(Engine::Fields<CostIdleNum>& f);

  CostIdleNum() = default;
  CostIdleNum(std::shared_ptr<Currency> costCurrency, const IdleNum& costAmount)
      : currency(std::move(costCurrency)), amount(costAmount) {}
  CostIdleNum(const Cost& cost) : currency(cost.currency), amount(cost.amount) {}

  std::shared_ptr<Currency> currency;
  IdleNum amount;

  static std::vector<CostIdleNum> MergeCosts(const std::vector<CostIdleNum>& costs);
};

}  // namespace Kelbo
