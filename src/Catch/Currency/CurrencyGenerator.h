#pragma once

#include <memory>
#include <vector>

#include "Foundation/Singleton.h"

namespace Kelbo {

class Bank;
class Currency;

// Fills the currencies that come by themselves, also for the time away. What is
// full gains nothing.
class CurrencyGenerator : public Singleton<CurrencyGenerator> {
 public:
  bool destroyOnReload() const override { return true; }
  // Seconds; 0 while it is full.
  float GetTimeUntilCurrencyGeneration(const std::shared_ptr<Currency>& currency) const;
  void OnUpdate() override;

 protected:
  void Initialize() override;

 private:
  void Generate(const std::shared_ptr<Currency>& currency) const;

  std::shared_ptr<Bank> _bank;
  std::vector<std::shared_ptr<Currency>> _generated;
};

}  // namespace Kelbo
