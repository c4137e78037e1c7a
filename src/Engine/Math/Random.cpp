#include "Engine/Math/Random.h"

#include <algorithm>
#include <bit>

namespace Engine {

Random::Random(std::uint64_t seed) : _state(seed) {
  // Neighbouring seeds must not start with neighbouring numbers.
  _state = (_state ^ _state >> 30) * 0xBF58476D1CE4E5B9u;
  _state = (_state ^ _state >> 27) * 0x94D049BB133111EBu;
  _state ^= _state >> 31;
  Next();
}

// A permuted congruential generator: 64 bits of state, 32 of them mixed into each number.
std::uint32_t Random::Next() {
  const std::uint64_t state = _state;
  _state = state * 6364136223846793005u + 1442695040888963407u;
  return std::rotr(static_cast<std::uint32_t>((state ^ state >> 18) >> 27), static_cast<int>(state >> 59));
}

float Random::Value() { return static_cast<float>(Next() >> 8) / 0xFFFFFF; }

float Random::Range(float min, float max) {
  const float t = Value();
  return std::clamp(min * (1 - t) + max * t, std::min(min, max), std::max(min, max));
}

int Random::Range(int min, int max) {
  if (min == max) return min;
  const auto from = static_cast<std::uint32_t>(min), to = static_cast<std::uint32_t>(max);
  const std::uint32_t count = min < max ? to - from : from - to;
  // The high half of the product is the result; the few low halves that would favour some are drawn again.
  std::uint64_t product;
  do product = std::uint64_t{Next()} * count;
  while (static_cast<std::uint32_t>(product) < -count % count);
  const auto step = static_cast<std::uint32_t>(product >> 32);
  return static_cast<int>(min < max ? from + step : from - step);
}

// Points are drawn from the square or cube until one fits: sine and cosine may differ between machines.
Vector2 Random::InsideUnitCircle() {
  while (true) {
    const float x = Range(-1.0f, 1.0f), y = Range(-1.0f, 1.0f);
    if (x * x + y * y <= 1) return {x, y};
  }
}

Vector2 Random::OnUnitCircle() {
  while (true) {
    const Vector2 direction = InsideUnitCircle().Normalized();
    if (direction != Vector2::Zero) return direction;
  }
}

Vector3 Random::InsideUnitSphere() {
  while (true) {
    const float x = Range(-1.0f, 1.0f), y = Range(-1.0f, 1.0f), z = Range(-1.0f, 1.0f);
    if (x * x + y * y + z * z <= 1) return {x, y, z};
  }
}

Quaternion Random::Rotation() {
  // Two independent points of the disc give a point of the sphere in four dimensions.
  const Vector2 a = InsideUnitCircle(), direction = OnUnitCircle();
  const float rest = std::sqrt(std::fmax(0, 1 - a.SquaredLength()));
  return Quaternion(a.x, a.y, direction.x * rest, direction.y * rest).Normalized();
}

}  // namespace Engine
