#include "Engine/Math/Quaternion.h"

namespace Engine {

Quaternion Quaternion::Euler(Vector3 angles) {
  return AngleAxis(angles.y, Vector3::Up) * AngleAxis(angles.x, Vector3::Right) *
         AngleAxis(angles.z, Vector3::Forward);
}

Quaternion Quaternion::AngleAxis(float angle, Vector3 axis) {
  const float half = angle * RadiansPerDegree / 2;
  const Vector3 unit = axis.Normalized();
  if (unit == Vector3::Zero) return Identity;
  const Vector3 v = unit * std::sin(half);
  return {v.x, v.y, v.z, std::cos(half)};
}

Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
  forward = forward.Normalized();
  if (forward == Vector3::Zero) return Identity;
  const float turn = std::atan2(forward.x, forward.z);
  const float tilt = std::atan2(-forward.y, std::hypot(forward.x, forward.z));
  const Quaternion look = Euler(tilt * DegreesPerRadian, turn * DegreesPerRadian, 0);
  // Rolls it so that the right side is square to `up`; there is nothing to level if that is where it looks.
  const Vector3 right = Vector3::Cross(up.Normalized(), forward).Normalized(), now = look * Vector3::Right;
  const float roll = std::atan2(Vector3::Dot(Vector3::Cross(now, right), forward), Vector3::Dot(now, right));
  return AngleAxis(roll * DegreesPerRadian, forward) * look;
}

Quaternion Quaternion::FromTo(Vector3 from, Vector3 to) {
  from = from.Normalized();
  to = to.Normalized();
  if (from == Vector3::Zero || to == Vector3::Zero) return Identity;
  const Vector3 axis = Vector3::Cross(from, to);
  const float cosine = Vector3::Dot(from, to);
  const float angle = std::atan2(axis.Length(), cosine) * DegreesPerRadian;
  if (cosine > 0 || axis.Normalized() != Vector3::Zero) return AngleAxis(angle, axis);
  // Opposite directions: half a turn about anything square to them.
  const Vector3 other = std::abs(from.y) < 0.9f ? Vector3::Up : Vector3::Right;
  return AngleAxis(180, Vector3::Cross(other, from));
}

Quaternion Quaternion::Normalized() const {
  const float length = std::sqrt(Dot(*this, *this));
  return length > 1e-5f ? Quaternion(x / length, y / length, z / length, w / length) : Identity;
}

Quaternion Quaternion::Slerp(Quaternion a, Quaternion b, float t) {
  t = Clamp01(t);
  if (Dot(a, b) < 0) b = -b;
  const float angle = Angle(a, b) * RadiansPerDegree / 2;
  float fromA = 1 - t, fromB = t;
  if (angle > 1e-3f) {  // below, the straight line is as good and does not divide by nearly 0
    fromA = std::sin(fromA * angle) / std::sin(angle);
    fromB = std::sin(fromB * angle) / std::sin(angle);
  }
  return Quaternion(a.x * fromA + b.x * fromB, a.y * fromA + b.y * fromB, a.z * fromA + b.z * fromB,
                    a.w * fromA + b.w * fromB)
      .Normalized();
}

float Quaternion::Angle(Quaternion a, Quaternion b) {
  // The arc tangent stays exact for small angles, where an arc cosine of the dot product would not.
  const Quaternion turn = a.Inverse() * b;
  return 2 * std::atan2(Vector3(turn.x, turn.y, turn.z).Length(), std::abs(turn.w)) * DegreesPerRadian;
}

Vector3 Quaternion::ToEuler() const {
  // With half angles X, Y, Z, the sums below are (cos X + sin X) and (cos X - sin X) times the cosine or sine
  // of Y - Z and Y + Z. So nothing cancels near the poles, where only one of the two can be told.
  const float difference = std::atan2(y - z, w + x), sum = std::atan2(y + z, w - x);
  const float up = std::hypot(w + x, y - z), down = std::hypot(w - x, y + z);
  Vector3 angles(2 * std::atan2(up - down, up + down), sum + difference, sum - difference);
  constexpr float Pole = 1e-5f;
  if (down < Pole) angles = {Pi / 2, 2 * difference, 0};
  if (up < Pole) angles = {-Pi / 2, 2 * sum, 0};

  const auto wrap = [](float radians) {
    const float angle = Repeat(radians * DegreesPerRadian, 360);
    return angle > 359.9999f ? 0 : angle;  // rounding noise around 0 reads as 0
  };
  return {wrap(angles.x), wrap(angles.y), wrap(angles.z)};
}

}  // namespace Engine
