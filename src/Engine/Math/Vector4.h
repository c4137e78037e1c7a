/*
 * Provides a four-component float vector, the form in which Matrix4 multiplies and hands out its
 * columns. All operations treat w like the other components, lengths included; giving it a meaning
 * as a point or a direction is left to the caller.
 */
#pragma once

#include "Engine/Math/Vector3.h"

namespace Engine {

struct Vector4 {
  float x = 0, y = 0, z = 0, w = 0;

  constexpr Vector4() = default;
  constexpr Vector4(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}
  // With w at its default of 0, a matrix adds no translation, which suits a direction; a point
  // needs w = 1.
  constexpr explicit Vector4(Vector3 v, float w = 0) : x(v.x), y(v.y), z(v.z), w(w) {}
  // Drops w without dividing by it, so after a perspective matrix the division has to be done
  // separately.
  constexpr Vector3 XYZ() const { return {x, y, z}; }

  static const Vector4 Zero, One;

  constexpr bool operator==(const Vector4&) const = default;  // exact; see Approximately
  constexpr Vector4 operator-() const { return {-x, -y, -z, -w}; }
  constexpr Vector4 operator+(Vector4 v) const { return {x + v.x, y + v.y, z + v.z, w + v.w}; }
  constexpr Vector4 operator-(Vector4 v) const { return {x - v.x, y - v.y, z - v.z, w - v.w}; }
  constexpr Vector4 operator*(float f) const { return {x * f, y * f, z * f, w * f}; }
  constexpr Vector4 operator/(float f) const { return {x / f, y / f, z / f, w / f}; }
  constexpr Vector4& operator+=(Vector4 v) { return *this = *this + v; }
  constexpr Vector4& operator-=(Vector4 v) { return *this = *this - v; }
  constexpr Vector4& operator*=(float f) { return *this = *this * f; }
  constexpr Vector4& operator/=(float f) { return *this = *this / f; }

  static constexpr float Dot(Vector4 a, Vector4 b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
  // Component by component.
  static constexpr Vector4 Scale(Vector4 a, Vector4 b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w};
  }
  constexpr float SquaredLength() const { return Dot(*this, *this); }
  float Length() const { return std::sqrt(SquaredLength()); }
  // Too short a vector has no direction and gives zero.
  Vector4 Normalized() const {
    const float length = Length();
    // The length includes w: (3, 0, 0, 4) becomes (0.6, 0, 0, 0.8), so its XYZ part is not of
    // length 1.
    return length > 1e-5f ? *this / length : Vector4();
  }
  static float Distance(Vector4 a, Vector4 b) { return (a - b).Length(); }
  static constexpr Vector4 LerpUnclamped(Vector4 a, Vector4 b, float t) { return a + (b - a) * t; }
  static constexpr Vector4 Lerp(Vector4 a, Vector4 b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
};

inline constexpr Vector4 Vector4::Zero{0, 0, 0, 0};
inline constexpr Vector4 Vector4::One{1, 1, 1, 1};

constexpr Vector4 operator*(float f, Vector4 v) { return v * f; }
// A difference in w counts as much as one in x, y or z.
constexpr bool Approximately(Vector4 a, Vector4 b) { return (a - b).SquaredLength() < SameSquaredDistance; }

}  // namespace Engine
