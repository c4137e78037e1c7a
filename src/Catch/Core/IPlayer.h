#pragma once

#include <string>

#include "Engine/Core/OrderedMap.h"

namespace Kelbo {

// The player, for all who need not know how it is controlled.
class IPlayer {
 public:
  using Cargo = Engine::OrderedMap<std::string, int>;  // count by guid
  virtual ~IPlayer() = default;
  virtual const Cargo& currentCargo() const = 0;
  virtual void InjectCargo(const Cargo& cargo) = 0;
  virtual void ApplyDamage(float damage) = 0;
};

}  // namespace Kelbo
