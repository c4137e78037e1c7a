#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class Chest;

// What the chest view opens next. Whoever grants a reward fills it and then asks
// for the state `Chest`. It is the player's as soon as the chest shows.
class PendingChest : public StatefulObject {
 public:
  std::shared_ptr<Chest> chest;
  std::vector<CostIdleNum> hardCodedRewards;  // given in place of a roll
  bool arePaid = false;                       // those, before the chest came
  std::function<void()> onPaid;               // here it counts as claimed
  std::function<void()> onComplete;           // when the view is done

  void Reload() override {
    chest = nullptr;
    hardCodedRewards.clear();
    arePaid = false;
    onPaid = onComplete = nullptr;
  }
};

}  // namespace Kelbo
