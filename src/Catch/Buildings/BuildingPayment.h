#pragma once

#include <vector>

#include "Catch/Core/IPlayer.h"
#include "Catch/Currency/Cost.h"

namespace Kelbo {

class Bank;
class Building;
class BuildingSave;

// What can be paid towards a building now: first what the player carries, then from
// the bank, but never more than is missing.
struct BuildingPayment {
  std::vector<CostIdleNum> fromBank, fromCargo;

  static BuildingPayment Plan(const Building& building, const BuildingSave& save, const Bank& bank,
                              const IPlayer::Cargo& hold);
  // No entry exceeds the one in the other payment.
  void LimitTo(const BuildingPayment& other);
  // By currency, without empty ones.
  std::vector<CostIdleNum> Total() const;
};

}  // namespace Kelbo
