/*
 * Evaluates a smooth curve through keys. The constructor sorts them once, and Evaluate relies on
 * that order for its binary search.
 */
#include "Engine/Math/Curve.h"

#include <algorithm>
#include <cmath>

namespace Engine {

static bool Earlier(const CurveKey& a, const CurveKey& b) { return a.time < b.time; }

Curve::Curve(std::vector<CurveKey> keys) : _keys(std::move(keys)) {
  std::stable_sort(_keys.begin(), _keys.end(), Earlier);
}

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue) {
  // Equal times would divide by 0.
  const float slope = startTime == endTime ? 0 : (endValue - startValue) / (endTime - startTime);
  return Curve({{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}});
}

Curve Curve::EaseInOut(float startTime, float startValue, float endTime, float endValue) {
  return Curve({{startTime, startValue}, {endTime, endValue}});
}

float Curve::Evaluate(float time) const {
  if (_keys.empty()) return 0;
  // Written with a negation so that a time that is not a number also ends here.
  if (!(time > _keys.front().time)) return _keys.front().value;
  if (time >= _keys.back().time) return _keys.back().value;
  // The first key strictly later than the time. The checks above ensure one on each side, so the
  // length below is more than 0.
  const auto next = std::upper_bound(_keys.begin(), _keys.end(), CurveKey{time}, Earlier);
  const CurveKey &a = *(next - 1), &b = *next;
  if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;

  const float length = b.time - a.time, t = (time - a.time) / length, rest = 1 - t;
  // Cubic Hermite form: values 0 and 10 at times 0 and 2 with flat tangents give 1.5625 at time
  // 0.5.
  return a.value + (b.value - a.value) * t * t * (3 - 2 * t) +
         length * t * rest * (a.outTangent * rest - b.inTangent * t);
}

}  // namespace Engine
