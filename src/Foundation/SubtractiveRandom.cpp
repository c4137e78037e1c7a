#include "Foundation/SubtractiveRandom.h"

#include <cstdlib>

namespace Kelbo {

namespace {

// Wraps at 32 bits.
int32_t Minus(int32_t a, int32_t b) { return int32_t(uint32_t(a) - uint32_t(b)); }
int32_t NotNegative(int32_t value) { return value < 0 ? value + INT32_MAX : value; }

}  // namespace

SubtractiveRandom::SubtractiveRandom(int32_t seed) {
  int32_t last = Minus(161803398, seed == INT32_MIN ? INT32_MAX : std::abs(seed));
  int32_t value = 1;
  _state[55] = last;
  for (size_t i = 1; i < 55; ++i) {
    int32_t& place = _state[21 * i % 55];
    place = value;
    value = NotNegative(Minus(last, value));
    last = place;
  }
  for (int round = 0; round < 4; ++round)
    for (size_t i = 1; i < 56; ++i) _state[i] = NotNegative(Minus(_state[i], _state[1 + (i + 30) % 55]));
}

int32_t SubtractiveRandom::Next() {
  _next = _next % 55 + 1;
  _other = _other % 55 + 1;
  int32_t value = Minus(_state[_next], _state[_other]);
  if (value == INT32_MAX) --value;
  return _state[_next] = NotNegative(value);
}

}  // namespace Kelbo
