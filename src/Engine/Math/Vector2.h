/*
 * Provides a two-dimensional float vector that is passed by value, with its arithmetic, lengths,
 * angles and stepping. Arithmetic returns new vectors, while the compound assignments and the
 * writable index change one in place. Lengths and distances come down to Dot, and angles are given
 * in degrees.
 */
#pragma once

#include "Engine/Math/Functions.h"

namespace Engine {

struct Vector2 {
  float x = 0, y = 0;

  constexpr Vector2() = default;
  constexpr Vector2(float x, float y) : x(x), y(y) {}

  static const Vector2 Zero, One, Up, Down, Left, Right;

  // The component with this index, x being 0.
  constexpr float& operator[](int i) { return i == 0 ? x : y; }
  // There is no range check: each index but 0 reads y.
  constexpr float operator[](int i) const { return i == 0 ? x : y; }

  constexpr bool operator==(const Vector2&) const = default;  // exact; see Approximately
  constexpr Vector2 operator-() const { return {-x, -y}; }
  constexpr Vector2 operator+(Vector2 v) const { return {x + v.x, y + v.y}; }
  constexpr Vector2 operator-(Vector2 v) const { return {x - v.x, y - v.y}; }
  constexpr Vector2 operator*(float f) const { return {x * f, y * f}; }
  constexpr Vector2 operator/(float f) const { return {x / f, y / f}; }
  constexpr Vector2& operator+=(Vector2 v) { return *this = *this + v; }
  constexpr Vector2& operator-=(Vector2 v) { return *this = *this - v; }
  constexpr Vector2& operator*=(float f) { return *this = *this * f; }
  constexpr Vector2& operator/=(float f) { return *this = *this / f; }

  static constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
  // Component by component.
  static constexpr Vector2 Scale(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
  static constexpr Vector2 Min(Vector2 a, Vector2 b) {
    return {a.x < b.x ? a.x : b.x, a.y < b.y ? a.y : b.y};
  }
  static constexpr Vector2 Max(Vector2 a, Vector2 b) {
    return {a.x > b.x ? a.x : b.x, a.y > b.y ? a.y : b.y};
  }
  constexpr float SquaredLength() const { return Dot(*this, *this); }
  float Length() const { return std::sqrt(SquaredLength()); }
  // Too short a vector has no direction and gives zero.
  Vector2 Normalized() const {
    const float length = Length();
    return length > 1e-5f ? *this / length : Vector2();
  }
  static float Distance(Vector2 a, Vector2 b) { return (a - b).Length(); }
  // With t outside 0 to 1 it runs past the ends: from (0, 0) to (2, 0), t = 1.5 gives (3, 0).
  static constexpr Vector2 LerpUnclamped(Vector2 a, Vector2 b, float t) { return a + (b - a) * t; }
  static constexpr Vector2 Lerp(Vector2 a, Vector2 b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
  // Gives the target itself once it is within maxStep, so repeated calls land on it exactly. From
  // (0, 0) to (3, 4) the way is 5 long, and a step of 2 gives (1.2, 1.6). A negative step leads
  // away from the target.
  static Vector2 MoveTowards(Vector2 current, Vector2 target, float maxStep) {
    const Vector2 way = target - current;
    const float length = way.Length();
    // The test for 0 counts when maxStep is negative, as there is no length to divide by then.
    return length <= maxStep || length == 0 ? target : current + way / length * maxStep;
  }
  static Vector2 ClampLength(Vector2 v, float maxLength) {
    const float length = v.Length();
    return length > maxLength ? v / length * maxLength : v;
  }
  // In degrees, 0 to 180; 0 if either vector is zero.
  static float Angle(Vector2 a, Vector2 b) {
    // Cross and dot product are sine and cosine times the same two lengths, which cancel, so
    // neither vector needs normalising.
    return std::atan2(std::abs(a.x * b.y - a.y * b.x), Dot(a, b)) * DegreesPerRadian;
  }
  // Positive if the turn from a to b is anticlockwise.
  static float SignedAngle(Vector2 a, Vector2 b) {
    // Compares the two halves of the cross product: from (1, 0) to (0, -1) it is -1 < 0, hence
    // -90. Opposite vectors give +180.
    return a.x * b.y < a.y * b.x ? -Angle(a, b) : Angle(a, b);
  }
};

inline constexpr Vector2 Vector2::Zero{0, 0};
inline constexpr Vector2 Vector2::One{1, 1};
inline constexpr Vector2 Vector2::Up{0, 1};
inline constexpr Vector2 Vector2::Down{0, -1};
inline constexpr Vector2 Vector2::Left{-1, 0};
inline constexpr Vector2 Vector2::Right{1, 0};

constexpr Vector2 operator*(float f, Vector2 v) { return v * f; }
constexpr bool Approximately(Vector2 a, Vector2 b) { return (a - b).SquaredLength() < SameSquaredDistance; }

}  // namespace Engine
