#pragma once

#include "Catch/Buildings/Building.h"

namespace Kelbo {

class AreaData;

// Leads into an area and opens it. Built by itself once the player's level allows it.
class Bridge : public Building {
 public:
  static void Describe(Engine::Fields<Bridge>& f);

  std::shared_ptr<AreaData> requiredUnlocked;  // the area that it leads to
  bool showCameraPreview = false;              // once the area before it is open

  CatchState destinationState() const override { return CatchState::Hub; }
};

}  // namespace Kelbo
