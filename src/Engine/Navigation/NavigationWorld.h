#pragma once

#include <vector>

namespace Engine {

class NavigationObstacle;
class NavigationSurface;

// The app's navigation: what is switched on, in the order in which it was.
class NavigationWorld {
 public:
  // Of all surfaces; nobody finds a way until one is built again.
  void RemoveAllData();

  std::vector<NavigationSurface*> surfaces;
  std::vector<NavigationObstacle*> obstacles;
  // Of the processor, for all meshes so far.
  double secondsBuilding = 0;
};

}  // namespace Engine
