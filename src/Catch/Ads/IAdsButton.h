#pragma once

#include <vector>

#include "Catch/Currency/Cost.h"

namespace Kelbo {

// Offers to pay something once more for watching an ad.
class IAdsButton {
 public:
  virtual ~IAdsButton() = default;
  virtual void Show(const std::vector<CostIdleNum>& rewards) = 0;
  virtual void Hide() = 0;
};

}  // namespace Kelbo
