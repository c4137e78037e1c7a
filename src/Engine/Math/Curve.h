#pragma once

#include <vector>

namespace Engine {

struct CurveKey {
  float time = 0, value = 0;
  // Slopes, in value per time. An infinite one holds the value until the next key.
  float inTangent = 0, outTangent = 0;
  bool operator==(const CurveKey&) const = default;
};

// A smooth line through keys; before the first and after the last it keeps their values.
class Curve {
 public:
  Curve() = default;
  explicit Curve(std::vector<CurveKey> keys);
  static Curve Linear(float startTime, float startValue, float endTime, float endValue);
  static Curve EaseInOut(float startTime, float startValue, float endTime, float endValue);

  float Evaluate(float time) const;  // 0 without keys
  float LastTime() const { return _keys.empty() ? 0 : _keys.back().time; }
  const std::vector<CurveKey>& Keys() const { return _keys; }  // by time

  bool operator==(const Curve&) const = default;

 private:
  std::vector<CurveKey> _keys;
};

}  // namespace Engine
