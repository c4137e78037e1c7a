#include "Foundation/VectorUtils.h"

#include "Engine/Core/App.h"

namespace Kelbo {

namespace {
float Draw(float min, float max) { return Engine::App::Current().random.Range(min, max); }
}  // namespace

namespace MirtVector2Utils {

float GetPerpendicularDistance(Vector2 v1, Vector2 v2, Vector2 v3) {
  const float slope = (v2.y - v1.y) / (v2.x - v1.x);
  if (std::isinf(slope)) return std::abs(v3.x - v1.x);
  return std::abs(slope * v1.x + (v3.y - slope * v3.x) - v1.y) / std::sqrt(slope * slope + 1);
}

Vector2 RotateVector(Vector2 v, float degrees) {
  const Vector2 turn = GetVector(degrees);
  return {v.x * turn.x - v.y * turn.y, v.x * turn.y + v.y * turn.x};
}

Vector2 ConstrainVector(Vector2 position, Vector2 anchorPosition, float maximumDistance) {
  const float squared = SquareDistance(position, anchorPosition);
  if (squared == 0 || squared < maximumDistance * maximumDistance) return position;
  return anchorPosition + (position - anchorPosition) / std::sqrt(squared) * maximumDistance;
}

Vector2 ClampMagnitude01(Vector2 vector) {
  return vector.Length() <= 0.01f ? Vector2() : Vector2::ClampLength(vector, 1);
}

Vector2 RandomVector(Vector2 size, Vector2 offset) { return offset + RandomVectorBounds(-size, size); }

Vector2 RandomVectorBounds(Vector2 v1, Vector2 v2) {
  const float x = Draw(v1.x, v2.x);
  return {x, Draw(v1.y, v2.y)};
}

Vector2 RandomVectorAngle(float minAngle, float maxAngle, float minDistance, float maxDistance) {
  const Vector2 direction = GetVector(Draw(minAngle, maxAngle));
  return direction * Draw(minDistance, maxDistance);
}

float Random(Vector2 v) { return Draw(v.x, v.y); }

}  // namespace MirtVector2Utils

Vector3 MirtVector3Utils::RandomVector(Vector3 size, Vector3 offset) {
  const float x = Draw(-size.x, size.x);
  const float y = Draw(-size.y, size.y);
  return offset + Vector3(x, y, Draw(-size.z, size.z));
}

Engine::Bounds GetBounds(const std::vector<Vector3>& points) {
  if (points.empty()) return {};
  Engine::Bounds bounds(points[0], {});
  for (const Vector3& point : points) bounds.Encapsulate(point);
  return bounds;
}

Engine::Bounds GetBounds(const std::vector<Vector2>& points) {
  Engine::Bounds bounds = GetBounds(std::vector<Vector3>(points.begin(), points.end()));
  if (!points.empty()) bounds.extents.z = 0.5f;
  return bounds;
}

}  // namespace Kelbo
