/*
 * Builds, combines and inverts 4x4 matrices that act on column vectors, with the translation in
 * the last column. Points go through with a w of 1 and directions with 0, which decides whether
 * the translation counts. The projections map the visible range to -1..1 on each axis.
 */
#include "Engine/Math/Matrix4.h"

namespace Engine {

// Scales first, then rotates, then moves: the first three columns are the rotated axes, each times
// its scale. The last row stays as a new matrix has it.
Matrix4 Matrix4::TRS(Vector3 position, Quaternion rotation, Vector3 scale) {
  const Vector3 columns[] = {rotation * Vector3::Right * scale.x, rotation * Vector3::Up * scale.y,
                             rotation * Vector3::Forward * scale.z, position};
  Matrix4 m;
  for (int column = 0; column < 4; ++column)
    for (int row = 0; row < 3; ++row) m.At(row, column) = columns[column][row];
  return m;
}

// The view looks along +z. Near and far must differ, and the aspect must not be 0.
Matrix4 Matrix4::Perspective(float verticalDegrees, float aspect, float near, float far) {
  const float scale = 1 / std::tan(verticalDegrees * RadiansPerDegree / 2);
  Matrix4 m = Zero;
  m.At(0, 0) = scale / aspect;
  m.At(1, 1) = scale;
  // After the division by w, near lands on -1 and far on 1. With 1 and 3 the two entries are 2 and
  // -3: z = 1 gives -1 / 1, z = 3 gives 3 / 3.
  m.At(2, 2) = (far + near) / (far - near);
  m.At(2, 3) = -2 * far * near / (far - near);
  // Copies z into w, so that the later division makes distant things smaller.
  m.At(3, 2) = 1;
  return m;
}

Matrix4 Matrix4::Orthographic(float left, float right, float bottom, float top, float near, float far) {
  const Vector3 low(left, bottom, near), high(right, top, far);
  Matrix4 m;
  for (int i = 0; i < 3; ++i) {
    // A range from 0 to 800 gives 1/400 and -1, so 600 lands on 0.5. An empty range would divide
    // by 0.
    m.At(i, i) = 2 / (high[i] - low[i]);
    m.At(i, 3) = -(high[i] + low[i]) / (high[i] - low[i]);
  }
  return m;
}

// The right one acts first: each of its columns is sent through this matrix.
Matrix4 Matrix4::operator*(const Matrix4& m) const {
  Matrix4 product;
  for (int i = 0; i < 4; ++i) {
    const Vector4 column = *this * m.Column(i);
    product.At(0, i) = column.x;
    product.At(1, i) = column.y;
    product.At(2, i) = column.z;
    product.At(3, i) = column.w;
  }
  return product;
}

Vector4 Matrix4::operator*(Vector4 v) const {
  return Column(0) * v.x + Column(1) * v.y + Column(2) * v.z + Column(3) * v.w;
}

Vector3 Matrix4::MultiplyPoint(Vector3 point) const {
  const Vector4 result = *this * Vector4(point, 1);
  // With a w of 0 there is nothing to divide by, and the bare coordinates come back.
  return result.w == 1 || result.w == 0 ? result.XYZ() : result.XYZ() / result.w;
}

Vector3 Matrix4::MultiplyVector(Vector3 vector) const { return (*this * Vector4(vector, 0)).XYZ(); }

Matrix4 Matrix4::Transposed() const {
  Matrix4 m;
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column) m.At(row, column) = At(column, row);
  return m;
}

// Divides the transposed cofactors by the determinant. A matrix that has no inverse, or one too
// large for floats, gives Zero, so callers can test for that.
Matrix4 Matrix4::Inverse() const {
  // Double precision, or small scales would lose the determinant.
  double m[4][4], minors[4][4];
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column) m[row][column] = At(row, column);

  // The signed determinant of what is left without one row and column, taken cyclically.
  const auto cofactor = [&m](int row, int column) {
    const auto at = [&](int r, int c) { return m[(row + r) % 4][(column + c) % 4]; };
    const double minor = at(1, 1) * (at(2, 2) * at(3, 3) - at(2, 3) * at(3, 2)) -
                         at(1, 2) * (at(2, 1) * at(3, 3) - at(2, 3) * at(3, 1)) +
                         at(1, 3) * (at(2, 1) * at(3, 2) - at(2, 2) * at(3, 1));
    // Taking the three remaining rows and columns cyclically is an even reordering, so it leaves
    // the minor's sign alone; the checkerboard sign still has to be applied.
    return (row + column) % 2 ? -minor : minor;
  };
  double determinant = 0;
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column) minors[row][column] = cofactor(row, column);
  // Expanded along the first row, with the cofactors already at hand.
  for (int column = 0; column < 4; ++column) determinant += m[0][column] * minors[0][column];

  Matrix4 inverse;
  for (int row = 0; row < 4; ++row) {
    for (int column = 0; column < 4; ++column) {
      // Row and column are swapped on purpose: the inverse needs the transposed cofactors.
      const auto value = determinant == 0 ? 0 : static_cast<float>(minors[column][row] / determinant);
      if (determinant == 0 || !std::isfinite(value)) return Zero;
      inverse.At(row, column) = value;
    }
  }
  return inverse;
}

}  // namespace Engine
