#pragma once

#include <array>
#include <cstdint>

namespace Kelbo {

// Knuth's subtractive generator: the same seed gives the same numbers on every
// machine, for good.
class SubtractiveRandom {
 public:
  explicit SubtractiveRandom(int32_t seed);

  // From 0 up to but not including 2147483647.
  int32_t Next();

 private:
  std::array<int32_t, 56> _state{};  // the first is not used
  size_t _next = 0;
  size_t _other = 21;
};

}  // namespace Kelbo
