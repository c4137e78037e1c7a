/*
 * Provides the three-dimensional float vector on which rays, planes and quaternions here are
 * built. Dot and Cross carry most of the geometry: lengths come from the first, angles from both.
 * Results are returned by value, and angles are in degrees.
 */
#pragma once

#include "Engine/Math/Vector2.h"

namespace Engine {

struct Vector3 {
  float x = 0, y = 0, z = 0;

  constexpr Vector3() = default;
  constexpr Vector3(float x, float y, float z) : x(x), y(y), z(z) {}
  constexpr explicit Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
  constexpr Vector2 XY() const { return {x, y}; }

  static const Vector3 Zero, One, Up, Down, Left, Right, Forward, Back;

  // The component with this index, x being 0.
  constexpr float& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
  // There is no range check: each index but 0 and 1 reads z.
  constexpr float operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }

  constexpr bool operator==(const Vector3&) const = default;  // exact; see Approximately
  constexpr Vector3 operator-() const { return {-x, -y, -z}; }
  constexpr Vector3 operator+(Vector3 v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr Vector3 operator-(Vector3 v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr Vector3 operator*(float f) const { return {x * f, y * f, z * f}; }
  constexpr Vector3 operator/(float f) const { return {x / f, y / f, z / f}; }
  constexpr Vector3& operator+=(Vector3 v) { return *this = *this + v; }
  constexpr Vector3& operator-=(Vector3 v) { return *this = *this - v; }
  constexpr Vector3& operator*=(float f) { return *this = *this * f; }
  constexpr Vector3& operator/=(float f) { return *this = *this / f; }

  static constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
  // Square to both inputs, and zero if they are parallel. Swapping the inputs flips the result, so
  // order matters: Up with Forward gives Right, as Quaternion::LookRotation needs.
  static constexpr Vector3 Cross(Vector3 a, Vector3 b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
  }
  // Component by component.
  static constexpr Vector3 Scale(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
  static constexpr Vector3 Min(Vector3 a, Vector3 b) {
    return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y, a.z < b.z ? a.z : b.z};
  }
  static constexpr Vector3 Max(Vector3 a, Vector3 b) {
    return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y, a.z > b.z ? a.z : b.z};
  }
  constexpr float SquaredLength() const { return Dot(*this, *this); }
  float Length() const { return std::sqrt(SquaredLength()); }
  // Too short a vector has no direction and gives zero.
  Vector3 Normalized() const {
    const float length = Length();
    // The fallback must be exactly zero, since Quaternion::AngleAxis and others compare the result
    // with Zero to detect a missing direction.
    return length > 1e-5f ? *this / length : Vector3();
  }
  static float Distance(Vector3 a, Vector3 b) { return (a - b).Length(); }
  static constexpr Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t) { return a + (b - a) * t; }
  static constexpr Vector3 Lerp(Vector3 a, Vector3 b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
  // Ends on the target without overshooting, because the last step returns the target itself
  // instead of a computed sum.
  static Vector3 MoveTowards(Vector3 current, Vector3 target, float maxStep) {
    const Vector3 way = target - current;
    const float length = way.Length();
    return length <= maxStep || length == 0 ? target : current + way / length * maxStep;
  }
  // Only shortens: (0, 3, 4) with a limit of 2 becomes (0, 1.2, 1.6), and anything within the
  // limit comes back unchanged.
  static Vector3 ClampLength(Vector3 v, float maxLength) {
    const float length = v.Length();
    return length > maxLength ? v / length * maxLength : v;
  }
  // In degrees, 0 to 180; 0 if either vector is zero.
  static float Angle(Vector3 a, Vector3 b) {
    // The arc tangent stays precise near 0 and 180, where an arc cosine of the dot product would
    // lose digits.
    return std::atan2(Cross(a, b).Length(), Dot(a, b)) * DegreesPerRadian;
  }
  // Positive if a positive rotation about the axis takes a to b.
  static float SignedAngle(Vector3 a, Vector3 b, Vector3 axis) {
    // The axis settles only the sign; the angle is the full one between a and b, not between their
    // projections square to the axis. From Right to Forward about Up, the cross product is (0, -1,
    // 0), so the result is -90.
    return Dot(axis, Cross(a, b)) < 0 ? -Angle(a, b) : Angle(a, b);
  }
};

// These fix the axes for the whole engine's maths: x right, y up, z forward.
inline constexpr Vector3 Vector3::Zero{0, 0, 0};
inline constexpr Vector3 Vector3::One{1, 1, 1};
inline constexpr Vector3 Vector3::Up{0, 1, 0};
inline constexpr Vector3 Vector3::Down{0, -1, 0};
inline constexpr Vector3 Vector3::Left{-1, 0, 0};
inline constexpr Vector3 Vector3::Right{1, 0, 0};
inline constexpr Vector3 Vector3::Forward{0, 0, 1};
inline constexpr Vector3 Vector3::Back{0, 0, -1};

constexpr Vector3 operator*(float f, Vector3 v) { return v * f; }
// Compares squared distances, which spares the square root; a NaN in either vector gives false.
constexpr bool Approximately(Vector3 a, Vector3 b) { return (a - b).SquaredLength() < SameSquaredDistance; }

}  // namespace Engine
