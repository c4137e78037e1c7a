#pragma once

#include "Engine/Assets/Asset.h"

namespace Kelbo {

// A number that experiments may change for some players.
class IntCohortValue : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<IntCohortValue>& f);
  int defaultValue = 0;
  virtual int Value() const { return defaultValue; }
};

}  // namespace Kelbo
