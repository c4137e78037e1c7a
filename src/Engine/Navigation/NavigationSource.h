#pragma once

#include <vector>

#include "Engine/Math/Vector3.h"

namespace Engine {

// Triangles in world space, clockwise when seen from outside.
struct TriangleList {
  std::vector<Vector3> vertices;
  std::vector<int> indices;
  // Where in the indices closed convex shapes begin and end: nobody can be in them.
  std::vector<std::pair<size_t, size_t>> solids;
};

// A component whose solid shape agents can walk on or have to walk around.
class NavigationSource {
 public:
  virtual ~NavigationSource() = default;
  // Adds nothing where the shape stops nobody.
  virtual void AddTriangles(TriangleList& triangles) const = 0;
};

}  // namespace Engine
