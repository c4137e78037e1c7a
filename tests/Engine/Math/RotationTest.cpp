/*
 * Fixes the handedness, the order of turns and the matrix layout that the rotation and matrix code
 * must agree on. Rotations are mostly judged by where they take known vectors, or by the angle
 * between two of them, because different Euler angles and a quaternion's negative can mean the
 * same turn. Matrices are checked against the same work done step by step with vectors and
 * quaternions.
 */
#include <gmock/gmock.h>

#include "Engine/Math/Matrix4.h"

namespace Engine {
namespace {

// Measures the distance between the points, not each coordinate, and prints both points, since a
// failed comparison alone would show only the distance.
void ExpectNear(Vector3 actual, Vector3 expected, float tolerance = 1e-5f) {
  EXPECT_LE(Vector3::Distance(actual, expected), tolerance)
      << actual.x << ", " << actual.y << ", " << actual.z << " instead of " << expected.x << ", "
      << expected.y << ", " << expected.z;
}

TEST(Rotation, IsLeftHanded) {
  ExpectNear(Quaternion::Euler(0, 90, 0) * Vector3::Forward, Vector3::Right);
  ExpectNear(Quaternion::Euler(90, 0, 0) * Vector3::Forward, Vector3::Down);
  ExpectNear(Quaternion::Euler(0, 0, 90) * Vector3::Right, Vector3::Up);
  EXPECT_FLOAT_EQ(Vector3::SignedAngle(Vector3::Forward, Vector3::Right, Vector3::Up), 90);
  // In the plane, counterclockwise is positive, so from up to right is -90.
  EXPECT_FLOAT_EQ(Vector2::SignedAngle(Vector2::Up, Vector2::Right), -90);
}

TEST(Rotation, EulerTurnsAboutZThenXThenY) {
  // Up goes to left about z, x leaves it there, y takes it to forward.
  ExpectNear(Quaternion::Euler(90, 90, 90) * Vector3::Up, Vector3::Forward);
  // x takes up to forward, then y takes forward to right. Were y first, it would leave up in place
  // and the result would be forward.
  ExpectNear(Quaternion::Euler(90, 90, 0) * Vector3::Up, Vector3::Right);
}

TEST(Rotation, EulerReadsBackOverAGrid) {
  for (int x = -90; x <= 90; x += 15) {
    for (int y = 0; y < 360; y += 15) {
      for (int z = 0; z < 360; z += 15) {
        const auto rotation = Quaternion::Euler(x, y, z);
        const Vector3 read = rotation.ToEuler();
        // A tiny negative angle plus 360 can round to exactly 360 in a float, which is outside of
        // the range.
        for (int i = 0; i < 3; ++i) ASSERT_TRUE(read[i] >= 0 && read[i] < 360) << read[i];
        ASSERT_LT(Quaternion::Angle(Quaternion::Euler(read), rotation), 1e-3f) << x << " " << y << " " << z;
        // Looking straight up or down, y and z turn about the same line and cannot be told apart.
        // The reading puts the whole turn into y and leaves z at 0, so only the rotation compared
        // above has to agree.
        if (std::abs(x) == 90) {
          ASSERT_EQ(read.z, 0);
          continue;
        }
        // Readings run from 0 to 360, so -15 is read as 345.
        ASSERT_NEAR(read.x, (x + 360) % 360, 1e-3f);
        ASSERT_NEAR(read.y, y, 1e-3f);
        ASSERT_NEAR(read.z, z, 1e-3f);
      }
    }
  }
}

// Near the poles small rounding errors make large changes in y and z, so the turns are compared
// instead of the angles.
TEST(Rotation, EulerStaysCloseNearThePoles) {
  for (float x : {89.9f, 89.99f, 89.999f, 89.9999f, -89.99f, -89.9999f}) {
    const auto rotation = Quaternion::Euler(x, 70, 20);
    EXPECT_LT(Quaternion::Angle(Quaternion::Euler(rotation.ToEuler()), rotation), 2e-3f) << x;
  }
}

TEST(Rotation, LooksAlongADirection) {
  const Vector3 directions[] = {{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {1e-4f, 0, -1}, {1, 2, -3}, {-1, -5, 0.1f}};
  for (Vector3 direction : directions) {
    for (Vector3 up : {Vector3::Up, Vector3(0.3f, -1, 0.2f)}) {
      const auto look = Quaternion::LookRotation(direction, up);
      ExpectNear(look * Vector3::Forward, direction.Normalized());
      // Up need not be perpendicular to the direction; it only settles the roll, by keeping right
      // level to it and the top on its side.
      EXPECT_NEAR(Vector3::Dot(look * Vector3::Right, up), 0, 1e-5f);
      EXPECT_GT(Vector3::Dot(look * Vector3::Up, up), 0);
    }
  }
  // Along the vertical the roll is open, so only forward is checked.
  ExpectNear(Quaternion::LookRotation(Vector3::Up) * Vector3::Forward, Vector3::Up);
  ExpectNear(Quaternion::LookRotation(Vector3::Down) * Vector3::Forward, Vector3::Down);
  EXPECT_EQ(Quaternion::LookRotation(Vector3::Zero), Quaternion::Identity);
}

// Each is paired with each, itself included. Exact opposites have no cross product to take an axis
// from, and the last two are almost opposite.
TEST(Rotation, FromOneDirectionToAnother) {
  const Vector3 directions[] = {{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {1, 2, 3}, {-1, -2, -3.001f}};
  for (Vector3 from : directions)
    for (Vector3 to : directions)
      ExpectNear(Quaternion::FromTo(from, to) * from.Normalized(), to.Normalized());
}

// From 350 to 30 it is 40 through 0, and the minus sign does not change the turn. Three quarters
// of the way is 350 + 30, or 20.
TEST(Rotation, GoesTheShortWay) {
  const auto from = Quaternion::Euler(0, 350, 0), to = -Quaternion::Euler(0, 30, 0);
  EXPECT_NEAR(Quaternion::Angle(from, to), 40, 1e-3f);
  EXPECT_NEAR(Quaternion::Slerp(from, to, 0.75f).ToEuler().y, 20, 1e-3f);
}

TEST(Matrix, ScalesThenTurnsThenMoves) {
  const auto rotation = Quaternion::Euler(20, 130, 250);
  const Vector3 position(5, -6, 7), scale(2, 3, 0.01f), point(1, -2, 3);
  const Matrix4 m = Matrix4::TRS(position, rotation, scale);
  ExpectNear(m.MultiplyPoint(point), position + rotation * Vector3::Scale(scale, point));
  ExpectNear(m.MultiplyVector(point), rotation * Vector3::Scale(scale, point));
  // Undoing the scale of 0.01 magnifies rounding errors a hundredfold, hence the wider tolerance.
  ExpectNear(m.Inverse().MultiplyPoint(m.MultiplyPoint(point)), point, 1e-3f);
  const Matrix4 other = Matrix4::TRS({1, 2, 3}, Quaternion::Euler(0, 90, 0), {1, 1, 2});
  ExpectNear((m * other).MultiplyPoint(point), m.MultiplyPoint(other.MultiplyPoint(point)));
  // Columns lie one after the other, so the position starts at element 12.
  EXPECT_EQ(m.Data()[12], 5);
  EXPECT_EQ(m.Transposed().At(3, 0), 5);
}

// The determinant of the tiny scale is about 1e-18 and must still count as invertible; a true 0
// gives the zero matrix.
TEST(Matrix, InverseOfTinyAndFlatScales) {
  const Matrix4 tiny = Matrix4::TRS({}, {}, Vector3::One * 1e-6f);
  ExpectNear(tiny.Inverse().MultiplyPoint({1e-6f, 0, 0}), Vector3::Right);
  EXPECT_EQ(Matrix4::TRS({1, 2, 3}, {}, {1, 0, 1}).Inverse(), Matrix4::Zero);
}

TEST(Matrix, ProjectsWhatLiesAhead) {
  const Matrix4 view = Matrix4::Perspective(90, 2, 1, 100);
  ExpectNear(view.MultiplyPoint({0, 0, 1}), {0, 0, -1});
  // At depth 100, half of 90 degrees reaches 100 up, and the aspect of 2 makes that 200 to the
  // side: the far corner of the view.
  ExpectNear(view.MultiplyPoint({200, 100, 100}), {1, 1, 1});
  const Matrix4 flat = Matrix4::Orthographic(-2, 6, 0, 10, -5, 5);
  ExpectNear(flat.MultiplyPoint({-2, 10, 5}), {-1, 1, 1});
  ExpectNear(flat.MultiplyPoint({2, 5, 0}), {});
}

}  // namespace
}  // namespace Engine
