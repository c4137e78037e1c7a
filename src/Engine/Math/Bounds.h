#pragma once

#include <optional>

#include "Engine/Math/Ray.h"

namespace Engine {

// A box along the axes. Its faces belong to it.
struct Bounds {
  Vector3 center, extents;  // extents: half the size

  constexpr Bounds() = default;
  constexpr Bounds(Vector3 center, Vector3 size) : center(center), extents(size / 2) {}
  static constexpr Bounds FromMinMax(Vector3 min, Vector3 max) { return {(min + max) / 2, max - min}; }

  constexpr Vector3 Min() const { return center - extents; }
  constexpr Vector3 Max() const { return center + extents; }
  constexpr Vector3 Size() const { return extents * 2; }

  constexpr void Encapsulate(Vector3 p) {
    *this = FromMinMax(Vector3::Min(Min(), p), Vector3::Max(Max(), p));
  }
  constexpr void Encapsulate(const Bounds& b) {
    *this = FromMinMax(Vector3::Min(Min(), b.Min()), Vector3::Max(Max(), b.Max()));
  }
  constexpr Vector3 ClosestPoint(Vector3 p) const { return Vector3::Max(Min(), Vector3::Min(Max(), p)); }
  constexpr bool Contains(Vector3 p) const { return ClosestPoint(p) == p; }
  constexpr bool Intersects(const Bounds& b) const {
    const Vector3 low = Vector3::Max(Min(), b.Min()), high = Vector3::Min(Max(), b.Max());
    return low.x <= high.x && low.y <= high.y && low.z <= high.z;
  }
  // How far along the ray it enters the box: 0 from inside, nothing if it misses.
  std::optional<float> Intersect(const Ray& ray) const;

  constexpr bool operator==(const Bounds&) const = default;
};

}  // namespace Engine
