#pragma once

#include <optional>

#include "Engine/Math/Ray.h"

namespace Engine {

// All points p with Dot(normal, p) + distance = 0.
struct Plane {
  Vector3 normal = Vector3::Up;
  float distance = 0;

  Plane() = default;
  Plane(Vector3 normal, Vector3 point)
      : normal(normal.Normalized()), distance(-Vector3::Dot(this->normal, point)) {}
  // Clockwise, seen from the side to which the normal points.
  Plane(Vector3 a, Vector3 b, Vector3 c) : Plane(Vector3::Cross(b - a, c - a), a) {}

  constexpr float SignedDistance(Vector3 p) const { return Vector3::Dot(normal, p) + distance; }
  constexpr Vector3 ClosestPoint(Vector3 p) const { return p - normal * SignedDistance(p); }
  // How far along the ray it meets the plane; nothing if it runs parallel or away.
  std::optional<float> Intersect(const Ray& ray) const {
    const float approach = -Vector3::Dot(normal, ray.direction);
    const float along = SignedDistance(ray.origin) / approach;
    return std::abs(approach) > 1e-6f && along >= 0 ? std::optional(along) : std::nullopt;
  }
};

}  // namespace Engine
