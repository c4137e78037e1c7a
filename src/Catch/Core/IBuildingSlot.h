#pragma once

#include <memory>

#include "Engine/Core/Ref.h"

namespace Kelbo {

class Building;

// A place for a building, for those who only need to know how far it is.
class IBuildingSlot {
 public:
  virtual ~IBuildingSlot() = default;
  virtual std::shared_ptr<Building> placedBuilding() const = 0;  // null: none
  virtual bool isConstructed() const = 0;
  // Without payment, if it is not built yet, and the building and the player's level allow that.
  virtual bool CanAutoBuild() const = 0;
  virtual void AutoBuild() = 0;
  // The player has no business there any more.
  virtual void HideEntry() = 0;
};

}  // namespace Kelbo
