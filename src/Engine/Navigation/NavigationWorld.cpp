/*
 * Clears the mesh of each surface that is switched on.
 */
#include "Engine/Navigation/NavigationWorld.h"

#include "Engine/Navigation/NavigationSurface.h"

namespace Engine {

void NavigationWorld::RemoveAllData() {
  for (NavigationSurface* surface : surfaces) surface->Clear();
}

}  // namespace Engine
