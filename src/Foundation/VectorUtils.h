#pragma once

#include <vector>

#include "Engine/Math/Bounds.h"
#include "Engine/Math/Rect.h"
#include "Engine/Math/Vector2Int.h"
#include "Engine/Math/Vector3Int.h"
#include "Foundation/MathUtils.h"

// Vectors beyond Engine/Math. Angles are in degrees: 0 points right, and they
// grow anticlockwise.
namespace Kelbo {

using Engine::Rect;
using Engine::Vector2;
using Engine::Vector2Int;
using Engine::Vector3;
using Engine::Vector3Int;

// ---- Vectors made from others.

constexpr Vector2 WithX(Vector2 v, float x) { return {x, v.y}; }
constexpr Vector2 WithY(Vector2 v, float y) { return {v.x, y}; }
constexpr Vector3 WithZ(Vector2 v, float z) { return {v.x, v.y, z}; }
constexpr Vector3 WithX(Vector3 v, float x) { return {x, v.y, v.z}; }
constexpr Vector3 WithY(Vector3 v, float y) { return {v.x, y, v.z}; }
constexpr Vector3 WithZ(Vector3 v, float z) { return {v.x, v.y, z}; }
// Lifts a point on the ground to a height, and back.
constexpr Vector3 CombineY(Vector2 v, float y) { return {v.x, y, v.y}; }
constexpr Vector2 XZ(Vector3 v) { return {v.x, v.z}; }

inline Vector2 Abs(Vector2 v) { return {std::abs(v.x), std::abs(v.y)}; }
inline Vector3 Abs(Vector3 v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }
inline Vector2Int Abs(Vector2Int v) { return {std::abs(v.x), std::abs(v.y)}; }
inline Vector3Int Abs(Vector3Int v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }

namespace Vector2Utils {
inline constexpr Vector2 half{0.5f, 0.5f};
inline Vector2 CeilDiv(Vector2 v, float denominator) {
  return {std::ceil(v.x / denominator), std::ceil(v.y / denominator)};
}
}  // namespace Vector2Utils

namespace Vector3Utils {
inline constexpr Vector3 half{0.5f, 0.5f, 0.5f};
}

namespace MirtVector2Utils {

// ---- Rounding.

template <class Operation>
Vector2 Apply(Vector2 v, Operation operation) {
  return {operation(v.x), operation(v.y)};
}
// Halves go up.
inline Vector2Int RoundVectorToInt(Vector2 v) {
  return {MathUtils::RoundToInt(v.x), MathUtils::RoundToInt(v.y)};
}
// On a lattice that runs through `offset`; halves go to the even neighbour.
inline Vector2 RoundVector(Vector2 v, Vector2 offset = {}) {
  return offset + Apply(v - offset, [](float f) { return std::nearbyint(f); });
}
inline Vector2 FloorVector(Vector2 v, Vector2 offset = {}) {
  return offset + Apply(v - offset, [](float f) { return std::floor(f); });
}
inline Vector2 CeilVector(Vector2 v, Vector2 offset = {}) {
  return offset + Apply(v - offset, [](float f) { return std::ceil(f); });
}
inline Vector2 RoundVectorToNearest(Vector2 v, float gridSize) {
  return Apply(v, [=](float f) { return MathUtils::RoundToNearest(f, gridSize); });
}
inline Vector2 FloorVectorToNearest(Vector2 v, float gridSize) {
  return Apply(v, [=](float f) { return MathUtils::FloorToNearest(f, gridSize); });
}
inline Vector2 CeilVectorToNearest(Vector2 v, float gridSize) {
  return Apply(v, [=](float f) { return MathUtils::CeilToNearest(f, gridSize); });
}

// ---- Projections and distances.

// How far v1 reaches along v2; 0 if v2 has no direction.
inline float ProjectionMagnitude(Vector2 v1, Vector2 v2) { return Vector2::Dot(v1, v2.Normalized()); }
constexpr Vector2 FullProjection(Vector2 v1, Vector2 v2) { return v1 * Vector2::Dot(v1, v2); }
constexpr bool ProjectionSign(Vector2 v1, Vector2 v2) { return Vector2::Dot(v1, v2) >= 0; }
// Where the nearest point to `value` lies on the line from a (0) to b (1).
constexpr float InverseLerp(Vector2 a, Vector2 b, Vector2 value) {
  return Vector2::Dot(b - a, value - a) / (b - a).SquaredLength();
}
// Along the axes.
inline float AbsoluteDifference(Vector2 v1, Vector2 v2) {
  return std::abs(v1.x - v2.x) + std::abs(v1.y - v2.y);
}
inline float AbsoluteDifference(Vector2Int v1, Vector2Int v2) {
  return AbsoluteDifference(Vector2(float(v1.x), float(v1.y)), Vector2(float(v2.x), float(v2.y)));
}
constexpr Vector2 ComponentWiseDivide(Vector2 v1, Vector2 v2) { return {v1.x / v2.x, v1.y / v2.y}; }
constexpr Vector2 RepeatComponent(float f) { return {f, f}; }
constexpr float SquareDistance(Vector2 v1, Vector2 v2) { return (v1 - v2).SquaredLength(); }
// From v3 to the endless line through v1 and v2.
float GetPerpendicularDistance(Vector2 v1, Vector2 v2, Vector2 v3);
// Along the axes.
inline float GetDiamondDistance(Vector2 v1, Vector2 v2) {
  return std::abs(v1.x - v2.x) + std::abs(v1.y - v2.y);
}
inline int GetDiamondDistance(Vector2Int v1, Vector2Int v2) {
  return std::abs(v1.x - v2.x) + std::abs(v1.y - v2.y);
}
// The limits belong to the range.
constexpr bool PositionsInRange(Vector2 position1, Vector2 position2, float range) {
  return SquareDistance(position1, position2) <= range * range;
}
constexpr bool PositionsInRange(Vector2 position1, Vector2 position2, float minRange, float maxRange) {
  return SquareDistance(position1, position2) >= minRange * minRange &&
         PositionsInRange(position1, position2, maxRange);
}

// ---- Angles.

inline float GetAngle(Vector2 v) { return std::atan2(v.y, v.x) * Engine::DegreesPerRadian; }
// From v1 towards v2.
inline float GetAngle(Vector2 v1, Vector2 v2) { return GetAngle(v2 - v1); }
inline Vector2 GetVector(float degrees) {
  return {std::cos(degrees * Engine::RadiansPerDegree), std::sin(degrees * Engine::RadiansPerDegree)};
}
Vector2 RotateVector(Vector2 v, float degrees);
// Drops the length.
inline Vector2 RotateVectorNormalised(Vector2 v, float degrees) { return GetVector(GetAngle(v) + degrees); }

// ---- Limits.

template <class Vector>
constexpr Vector Clamp(Vector v, Vector min, Vector max) {
  return {Engine::Clamp(v.x, min.x, max.x), Engine::Clamp(v.y, min.y, max.y)};
}
template <class Vector>
constexpr bool IsVectorInside(Vector v, Vector bottomLeft, Vector topRight) {
  return Clamp(v, bottomLeft, topRight) == v;
}
// Pulled back onto the circle around the anchor.
Vector2 ConstrainVector(Vector2 position, Vector2 anchorPosition, float maximumDistance);
// At most 1 long; what is hardly there becomes zero.
Vector2 ClampMagnitude01(Vector2 vector);

// ---- Chance.

// Each component up to `size` away from the offset.
Vector2 RandomVector(Vector2 size, Vector2 offset = {});
Vector2 RandomVectorBounds(Vector2 v1, Vector2 v2);
Vector2 RandomVectorAngle(float minAngle, float maxAngle, float minDistance, float maxDistance);
inline Vector2 RandomVectorAngle(float minDistance, float maxDistance) {
  return RandomVectorAngle(0, 360, minDistance, maxDistance);
}
inline Vector2 RandomVectorAngle(float maxDistance) { return RandomVectorAngle(0, maxDistance); }
// Between the two components.
float Random(Vector2 v);

}  // namespace MirtVector2Utils

namespace MirtVector3Utils {

inline Vector3Int RoundVectorToInt(Vector3 v) {
  return {MathUtils::RoundToInt(v.x), MathUtils::RoundToInt(v.y), MathUtils::RoundToInt(v.z)};
}
inline float ProjectionMagnitude(Vector3 v1, Vector3 v2) { return Vector3::Dot(v1, v2.Normalized()); }
constexpr bool ProjectionSign(Vector3 v1, Vector3 v2) { return Vector3::Dot(v1, v2) >= 0; }
constexpr Vector3 ComponentWiseDivide(Vector3 v1, Vector3 v2) {
  return {v1.x / v2.x, v1.y / v2.y, v1.z / v2.z};
}
// Moves `current` along the direction until it is level with `target`.
inline Vector3 AlignProjection(Vector3 current, Vector3 target, Vector3 normDirection) {
  return current + normDirection * (ProjectionMagnitude(target, normDirection) -
                                    ProjectionMagnitude(current, normDirection));
}
Vector3 RandomVector(Vector3 size, Vector3 offset);
constexpr float SquareDistance(Vector3 v1, Vector3 v2) { return (v1 - v2).SquaredLength(); }
constexpr Vector3 RepeatComponent(float f) { return {f, f, f}; }
constexpr Vector3Int FromVector2Int(Vector2Int v, int z) { return {v.x, v.y, z}; }

}  // namespace MirtVector3Utils

// ---- Rectangles and boxes. All edges belong to them, or none.

namespace RectUtils {
constexpr Rect CreateCenterSize(Vector2 center, Vector2 size) { return {center - size * 0.5f, size}; }
constexpr bool ContainsInclusive(const Rect& rect, Vector2 point) {
  return rect.x <= point.x && point.x <= rect.x + rect.width && rect.y <= point.y &&
         point.y <= rect.y + rect.height;
}
constexpr bool ContainsExclusive(const Rect& rect, Vector2 point) {
  return rect.x < point.x && point.x < rect.x + rect.width && rect.y < point.y &&
         point.y < rect.y + rect.height;
}
}  // namespace RectUtils

// The smallest box around the points; flat ones get a box that is 1 deep.
Engine::Bounds GetBounds(const std::vector<Vector2>& points);
Engine::Bounds GetBounds(const std::vector<Vector3>& points);

}  // namespace Kelbo
