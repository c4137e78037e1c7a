#pragma once

#include <functional>

#include "Catch/Ads/AdSource.h"

namespace Kelbo {

// Whoever shows ads. Calls back once, with whether the player has earned the reward.
class IAds {
 public:
  virtual ~IAds() = default;
  virtual void RequestAd(AdType type, AdSource source, std::function<void(bool)> onComplete) = 0;
};

}  // namespace Kelbo
