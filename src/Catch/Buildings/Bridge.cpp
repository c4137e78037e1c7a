/*
 * Registers a bridge's own two fields after those it takes over from the base building.
 */
#include "Catch/Buildings/Bridge.h"

#include "Catch/Region/AreaData.h"

namespace Kelbo {

void Bridge::Describe(Engine::Fields<Bridge>& f) {
  f.Base<Building>()
      .Field("requiredUnlocked", &Bridge::requiredUnlocked)
      .Field("showCameraPreview", &Bridge::showCameraPreview);
}

}  // namespace Kelbo
