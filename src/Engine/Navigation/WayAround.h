#pragma once

#include <vector>

#include "Engine/Math/Vector3.h"

namespace Engine {

class NavigationMesh;
class NavigationObstacle;
class NavigationSurface;

// The next point to walk to on a way, given by its turns, that obstacles may
// stand in. All points are on the surface.
Vector3 WayAroundObstacles(NavigationSurface& surface, const std::vector<NavigationObstacle*>& obstacles,
                           const Vector3& from, const std::vector<Vector3>& corners);

}  // namespace Engine
