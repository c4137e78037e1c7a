#pragma once

#include "Engine/Math/Vector3.h"

namespace Engine {

// A rotation in a left-handed world. +90 about y takes forward to right,
// +90 about x takes forward down, +90 about z takes right up.
struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;

  constexpr Quaternion() = default;
  constexpr Quaternion(float x, float y, float z, float w) : x(x), y(y), z(z), w(w) {}

  static const Quaternion Identity;

  // Degrees; turns about z, then x, then y.
  static Quaternion Euler(Vector3 angles);
  static Quaternion Euler(float x, float y, float z) { return Euler({x, y, z}); }
  static Quaternion AngleAxis(float angle, Vector3 axis);
  // Takes forward to `forward`, and up as near to `up` as that allows. A zero direction gives identity.
  static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up);
  // The shortest rotation that takes one direction to the other.
  static Quaternion FromTo(Vector3 from, Vector3 to);

  static Quaternion Slerp(Quaternion a, Quaternion b, float t);
  static float Angle(Quaternion a, Quaternion b);  // degrees, 0 to 180
  static constexpr float Dot(Quaternion a, Quaternion b) {
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
  }

  // Each angle in 0 <= a < 360. Looking straight up or down, z is 0.
  Vector3 ToEuler() const;
  constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }
  Quaternion Normalized() const;

  constexpr bool operator==(const Quaternion&) const = default;
  constexpr Quaternion operator-() const { return {-x, -y, -z, -w}; }
  // The right one turns first.
  constexpr Quaternion operator*(Quaternion q) const {
    return {w * q.x + x * q.w + y * q.z - z * q.y, w * q.y + y * q.w + z * q.x - x * q.z,
            w * q.z + z * q.w + x * q.y - y * q.x, w * q.w - x * q.x - y * q.y - z * q.z};
  }
  constexpr Vector3 operator*(Vector3 v) const {
    const Vector3 axis{x, y, z};
    const Vector3 t = Vector3::Cross(axis, v) * 2;
    return v + t * w + Vector3::Cross(axis, t);
  }
};

inline constexpr Quaternion Quaternion::Identity{};

// The same rotation; a quaternion and its negative are.
inline bool Approximately(Quaternion a, Quaternion b) { return std::abs(Quaternion::Dot(a, b)) > 0.999999f; }

}  // namespace Engine
