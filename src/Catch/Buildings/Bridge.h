#pragma once

#include "Catch/Buildings/Building.h"

namespace Kelbo {

// Leads into an area and opens it. Built by itself once the player's level allows it.
class Bridge : public Building {
 public:
  static void Describe(Engine::Fields<Bridge>& f);

  CatchState destinationState() const override { return CatchState::Hub; }
};

}  // namespace Kelbo
