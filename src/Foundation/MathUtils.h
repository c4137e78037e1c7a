#pragma once

#include <cstdint>
#include <span>

#include "Engine/Math/Functions.h"

// Arithmetic beyond Engine/Math/Functions.h.
namespace Kelbo {

namespace IntUtils {
// The quotient, rounded up; for positive numbers. Anything by 0 is 1.
constexpr int CeilDiv(int numerator, int denominator) {
  return denominator == 0 ? 1 : int((int64_t(numerator) - 1) / denominator + 1);
}
}  // namespace IntUtils

namespace MathfUtility {
// Where `value` lies between `a` and `b`, also outside; 0 if they are equal.
constexpr float InverseLerpUnclamped(float a, float b, float value) {
  return a == b ? 0 : (value - a) / (b - a);
}
constexpr bool IsPowerOfTwo(int x) { return x != 0 && (uint32_t(x) & (uint32_t(x) - 1)) == 0; }
}  // namespace MathfUtility

// How the editor's handles and sliders snap.
namespace FloatExtensions {
// Always down, to a multiple of `nearest`; `MathUtils` has the one that really rounds.
inline float RoundToNearest(float value, float nearest) {
  const float steps = 1 / nearest;
  return std::floor(value * steps) / steps;
}
}  // namespace FloatExtensions

namespace MathUtils {

// `value`, moved from one range to another.
constexpr float Remap(float value, float minIn, float maxIn, float minOut, float maxOut) {
  return maxIn == minIn ? minOut : (value - minIn) / (maxIn - minIn) * (maxOut - minOut) + minOut;
}
constexpr float ClampedRemap(float value, float minIn, float maxIn, float minOut, float maxOut) {
  return Remap(Engine::Clamp(value, minIn, maxIn), minIn, maxIn, minOut, maxOut);
}
constexpr float Sign(float f) { return f > 0 ? 1 : f < 0 ? -1 : 0; }
constexpr int SignInt(int i) { return i > 0 ? 1 : i < 0 ? -1 : 0; }
// A negative power gives f itself.
constexpr float Pow(float f, int power) {
  float result = power == 0 ? 1 : f;
  for (; power > 1; --power) result *= f;
  return result;
}

// Halves go up.
inline int RoundToInt(float f) { return Engine::FloorToInt(double(f) + 0.5); }
// To the multiples of a grid size; halves go to the even one.
inline float RoundToNearest(float f, float gridSize) { return std::nearbyint(f / gridSize) * gridSize; }
inline float FloorToNearest(float f, float gridSize) { return std::floor(f / gridSize) * gridSize; }
inline float CeilToNearest(float f, float gridSize) { return std::ceil(f / gridSize) * gridSize; }

constexpr float ConditionalClamp(float f, bool clampMin, bool clampMax, float min, float max) {
  return clampMin && f < min ? min : clampMax && f > max ? max : f;
}
// Throw IndexError if there is no value.
int MinInt(std::span<const int> values);
int MaxInt(std::span<const int> values);
// Of their sizes, leaving out zeros; 1 if nothing is left.
float GeometricMean(std::span<const float> values);
float Mean(std::span<const float> values);

// `x` wrapped into 0..max-1.
constexpr int Repeat(int x, int max) { return x % max < 0 ? x % max + max : x % max; }
// The angle between two directions, 0 to 180.
inline float DeltaAngle(float angle1, float angle2) { return std::abs(Engine::DeltaAngle(angle1, angle2)); }

bool RandomBool(float chanceTrue = 0.5f);
float RandomSign();

}  // namespace MathUtils
}  // namespace Kelbo
