#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class Chest;

// What the chest view opens next. Whoever grants a reward fills it and then asks
// for the state `Chest`.
class PendingChest : public StatefulObject {
 public:
  std::shared_ptr<Chest> chest;
  std::vector<CostIdleNum> hardCodedRewards;  // given in place of a roll
  std::function<void()> onComplete;           // when the view is done

  void Reload() override {
    chest = nullptr;
    hardCodedRewards.clear();
    onComplete = nullptr;
  }
};

}  // namespace Kelbo
