#pragma once

#include <cmath>
#include <limits>
#include <type_traits>

namespace Engine {

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float RadiansPerDegree = Pi / 180;
inline constexpr float DegreesPerRadian = 180 / Pi;

// Two vectors or colours whose squared distance is below this are the same.
inline constexpr float SameSquaredDistance = 9.9999994e-11f;

template <class T>
constexpr T Clamp(T value, std::type_identity_t<T> low, std::type_identity_t<T> high) {
  return value < low ? low : value > high ? high : value;
}
constexpr float Clamp01(float value) { return Clamp(value, 0, 1); }

constexpr float LerpUnclamped(float a, float b, float t) { return a + (b - a) * t; }
constexpr float Lerp(float a, float b, float t) { return LerpUnclamped(a, b, Clamp01(t)); }
// Where `value` lies between `a` and `b`, from 0 to 1; 0 if they are equal.
constexpr float InverseLerp(float a, float b, float value) {
  return a == b ? 0 : Clamp01((value - a) / (b - a));
}

// `value` wrapped into 0..length.
inline float Repeat(float value, float length) {
  return length > 0 ? Clamp(value - std::floor(value / length) * length, 0, length) : 0;
}
// Runs from 0 up to length and back.
inline float PingPong(float value, float length) {
  return length - std::abs(Repeat(value, length * 2) - length);
}
// The shortest turn from one angle to another, -180 < d <= 180.
inline float DeltaAngle(float from, float to) {
  const float delta = Repeat(to - from, 360);
  return delta > 180 ? delta - 360 : delta;
}
inline float MoveTowards(float current, float target, float maxStep) {
  return std::abs(target - current) <= maxStep ? target : current + std::copysign(maxStep, target - current);
}
// Follows the target like a damped spring that never overshoots.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime,
                 float maxSpeed = std::numeric_limits<float>::infinity());

inline bool Approximately(float a, float b) {
  const float relative = 1e-6f * std::fmax(std::abs(a), std::abs(b));
  return std::abs(b - a) < std::fmax(relative, 8 * std::numeric_limits<float>::denorm_min());
}

// Conversions to integers clamp; not-a-number gives 0.
constexpr int TruncateToInt(double value) {
  constexpr double low = std::numeric_limits<int>::min(), high = std::numeric_limits<int>::max();
  return value != value ? 0 : static_cast<int>(Clamp(value, low, high));
}
inline int RoundToInt(double value) { return TruncateToInt(std::nearbyint(value)); }  // halves to even
inline int FloorToInt(double value) { return TruncateToInt(std::floor(value)); }
inline int CeilToInt(double value) { return TruncateToInt(std::ceil(value)); }

// Smooth noise from 0 to 1 with one feature per unit; the same everywhere.
float Noise(float x, float y);

}  // namespace Engine
