#pragma once

#include "Engine/Core/Task.h"

namespace Services {

// Lets the player rate the program where it came from. Nobody learns whether they did.
class StoreReview {
 public:
  virtual ~StoreReview() = default;
  virtual Engine::Task<> Ask() = 0;
};

}  // namespace Services
