/*
 * Draws an index in proportion to weights by walking along them, and reports lists whose sizes
 * differ.
 */
#include "Foundation/RandomChoice.h"

#include "Engine/Core/Log.h"

namespace Kelbo {

int SampleIndex(std::span<const float> weights, size_t count) {
  float total = 0;
  for (float weight : weights) total += weight;
  float rest = Engine::App::Current().random.Range(0.0f, total);
  for (size_t i = 0; i < count; ++i) {
    if (i >= weights.size()) throw Engine::IndexError("An element has no weight.");
    if (rest <= weights[i]) return int(i);
    // With weights 1, 3 and 2, a draw of 2.5 leaves 1.5 after the first, which lies within 3, so
    // index 1 is returned.
    rest -= weights[i];
  }
  Engine::Log::Error("Didn't find a value to return...");
  return -1;
}

void LogWeightCount(size_t values, size_t weights) {
  Engine::Log::Error("Size of weights and values do not match; values has " + std::to_string(values) +
                     " and weights has " + std::to_string(weights));
}

}  // namespace Kelbo
