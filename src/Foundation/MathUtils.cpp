/*
 * Finds extremes and averages of spans of numbers and draws random truth values and signs from the
 * app's random stream. The two integer extremes share one check for emptiness, because the
 * iterator found in an empty span must not be read.
 */
#include "Foundation/MathUtils.h"

#include <algorithm>
#include <numeric>

#include "Engine/Core/App.h"

namespace Kelbo::MathUtils {

namespace {
void RequireValues(std::span<const int> values) {
  if (values.empty()) throw Engine::IndexError("There are no values to compare.");
}
}  // namespace

int MinInt(std::span<const int> values) {
  RequireValues(values);
  return *std::min_element(values.begin(), values.end());
}
int MaxInt(std::span<const int> values) {
  RequireValues(values);
  return *std::max_element(values.begin(), values.end());
}

float GeometricMean(std::span<const float> values) {
  float product = 1;
  int count = 0;
  for (float value : values) {
    // The count leaves out the same zeros as the product, so the root fits: 2, 0 and -8 give 16
    // from two values, and so 4.
    if (value == 0) continue;
    product *= std::abs(value);
    ++count;
  }
  return count ? std::pow(product, 1.0f / float(count)) : 1;
}
float Mean(std::span<const float> values) {
  return std::accumulate(values.begin(), values.end(), 0.0f) / float(values.size());
}

bool RandomBool(float chanceTrue) { return Engine::App::Current().random.Value() < chanceTrue; }
float RandomSign() { return RandomBool() ? 1 : -1; }

}  // namespace Kelbo::MathUtils
