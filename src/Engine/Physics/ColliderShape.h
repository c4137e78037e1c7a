#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "Engine/Physics/BulletMath.h"

namespace Engine {

struct ShapeHit {
  float distance;
  Vector3 normal;
};

// A collider's shape in its final size. Hits and outlines are in its own space.
struct ColliderShape {
  ColliderShape(std::unique_ptr<btCollisionShape> shape, const Vector3& center)
      : touched(std::move(shape)), center(center) {}
  virtual ~ColliderShape() = default;
  // Where a ray enters; nothing from inside.
  virtual std::optional<ShapeHit> Raycast(const Vector3& origin, const Vector3& direction) const = 0;

  // What others touch.
  std::unique_ptr<btCollisionShape> touched;
  // From its object's position, turned with it.
  Vector3 center;
};

// Of surfaces, that bodies can still meet in this step; otherwise without end.
inline int trianglesLeft = std::numeric_limits<int>::max();

// Null where nothing would be left of the shape.
std::unique_ptr<ColliderShape> MakeBoxShape(const Vector3& size, const Vector3& center);
std::unique_ptr<ColliderShape> MakeSphereShape(float radius, const Vector3& center);
std::unique_ptr<ColliderShape> MakeCapsuleShape(float radius, float height, const Vector3& center);
std::unique_ptr<ColliderShape> MakeMeshShape(const std::vector<Vector3>& vertices,
                                             const std::vector<int>& indices, const Vector3& scale,
                                             const Vector3& center, bool asHull);

}  // namespace Engine
