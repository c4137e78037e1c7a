#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "Engine/Math/Bounds.h"
#include "Engine/Navigation/NavigationSource.h"

class dtNavMesh;
class dtNavMeshQuery;

namespace Engine {

// For whom a mesh is made.
struct NavigationSettings {
  // Fits through an opening of one block, with what the raster takes off at each wall.
  float agentRadius = 0.33f;
  float agentHeight = 1.5f;
  float maxSlope = 45;  // degrees
  float maxStep = 0.4f;
};

// Where agents can go, in the space of its surface: x and z on the ground, y up.
class NavigationMesh {
 public:
  struct Place {
    uint32_t polygon;
    Vector3 point;
  };
  struct Route {
    std::vector<uint32_t> polygons;
    Vector3 end;
    bool isComplete;
  };

  // Null where there is nothing to walk on.
  static std::unique_ptr<NavigationMesh> Build(const TriangleList& triangles, const Bounds& volume,
                                               const NavigationSettings& settings);
  ~NavigationMesh();

  // Not far from the point, or nothing.
  std::optional<Place> Nearest(const Vector3& point) const;
  // As near to the end as one can get. The result holds until the next call. A quick search may
  // go around where polygons are large; for a short way it takes up to four times as long.
  const Route& FindRoute(const Place& from, const Place& to, bool isShort = false) const;
  // The turns of the shortest way through these polygons, the end last. Holds as long.
  const std::vector<Vector3>& FindCorners(const Vector3& from, const Vector3& to,
                                          std::span<const uint32_t> polygons) const;
  bool IsClear(const Place& from, const Vector3& to) const;

  const NavigationSettings& Settings() const { return _settings; }

 private:
  NavigationMesh(const NavigationSettings& settings) : _settings(settings) {}

  NavigationSettings _settings;
  dtNavMesh* _mesh = nullptr;
  dtNavMeshQuery* _query = nullptr;
  // Kept for their memory.
  mutable Route _route;
  mutable std::vector<Vector3> _corners;
};

}  // namespace Engine
