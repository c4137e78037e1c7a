#pragma once

#include "Engine/Math/Quaternion.h"
#include "Engine/Math/Vector4.h"

namespace Engine {

// Multiplies column vectors: the translation stands in column 3.
struct Matrix4 {
  // Column after column, as GL takes it.
  float values[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};

  static const Matrix4 Identity, Zero;

  // Scales, then turns, then moves.
  static Matrix4 TRS(Vector3 position, Quaternion rotation, Vector3 scale);
  // Both take camera space (x right, y up, z forward) straight to GL's clip space, near plane at -1, so
  // the view matrix is just the inverse of the camera's: no axis needs a flip.
  static Matrix4 Perspective(float verticalDegrees, float aspect, float near, float far);
  static Matrix4 Orthographic(float left, float right, float bottom, float top, float near, float far);

  constexpr float& At(int row, int column) { return values[column * 4 + row]; }
  constexpr float At(int row, int column) const { return values[column * 4 + row]; }
  constexpr const float* Data() const { return values; }
  constexpr Vector4 Column(int i) const {
    return {values[i * 4], values[i * 4 + 1], values[i * 4 + 2], values[i * 4 + 3]};
  }

  Matrix4 operator*(const Matrix4& m) const;
  Vector4 operator*(Vector4 v) const;
  Vector3 MultiplyPoint(Vector3 point) const;    // with the perspective division
  Vector3 MultiplyVector(Vector3 vector) const;  // without translation

  Matrix4 Transposed() const;
  // Zero if there is none, as with a scale of 0.
  Matrix4 Inverse() const;

  constexpr bool operator==(const Matrix4&) const = default;
};

inline constexpr Matrix4 Matrix4::Identity{};
inline constexpr Matrix4 Matrix4::Zero{{}};

}  // namespace Engine
