#include "Runtime/RandomNumberGenerator.h"

#include <openssl/evp.h>

#include <cstdlib>
#include <limits>

#include "Engine/Core/App.h"
#include "Engine/Core/Errors.h"

namespace Kelbo {
namespace {

constexpr int32_t modulus = std::numeric_limits<int32_t>::max();
constexpr int32_t seedBase = 161803398;
constexpr double pi = Engine::Pi;  // in single precision, on purpose

int32_t Subtract(int32_t a, int32_t b) { return int32_t(uint32_t(a) - uint32_t(b)); }
int32_t SubtractModulo(int32_t a, int32_t b) {
  const int32_t difference = Subtract(a, b);
  return difference < 0 ? difference + modulus : difference;
}

}  // namespace

SeededGenerator::SeededGenerator(int32_t seed) {
  int32_t last = seedBase - (seed == std::numeric_limits<int32_t>::min() ? modulus : std::abs(seed));
  _state[55] = last;
  int32_t value = 1;
  for (int i = 1; i < 55; ++i) {
    int32_t& place = _state[size_t(21 * i % 55)];
    place = value;
    value = SubtractModulo(last, value);
    last = place;
  }
  for (int round = 0; round < 4; ++round)
    for (size_t i = 1; i < 56; ++i) _state[i] = SubtractModulo(_state[i], _state[1 + (i + 30) % 55]);
}

double SeededGenerator::Next() {
  const auto advance = [](int& index) { return size_t(index = index == 55 ? 1 : index + 1); };
  int32_t& place = _state[advance(_next)];
  int32_t value = Subtract(place, _state[advance(_nextPartner)]);
  if (value == modulus) --value;
  if (value < 0) value += modulus;
  place = value;
  return value * (1.0 / modulus);
}

int32_t RandomNumberGenerator::GetIntSeed(std::string_view text) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  if (!EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_md5(), nullptr))
    throw Engine::Error("The seed cannot be computed.");
  return int32_t(uint32_t(digest[0]) | uint32_t(digest[1]) << 8 | uint32_t(digest[2]) << 16 |
                 uint32_t(digest[3]) << 24);
}

void RandomNumberGenerator::SetSeed(std::string_view text) { _randomGenerator.emplace(GetIntSeed(text)); }

Number RandomNumberGenerator::GetRange(Number from, Number to) {
  if (!_randomGenerator) return Engine::App::Current().random.Range(from.value, to.value);
  return _randomGenerator->Next() * (to.value - from.value) + from.value;
}

int RandomNumberGenerator::GetRange(int from, int to) {
  if (!_randomGenerator) return Engine::App::Current().random.Range(from, to);
  return int(int64_t(_randomGenerator->Next() * double(int64_t(to) - from)) + from);
}

Engine::Vector2 RandomNumberGenerator::GetPointInsideUnitCircle() {
  if (!_randomGenerator) return Engine::App::Current().random.InsideUnitCircle();
  const double angle = _randomGenerator->Next() * pi * 2;
  const double radius = std::sqrt(_randomGenerator->Next());
  return {float(std::cos(angle) * radius), float(std::sin(angle) * radius)};
}

// The points gather towards the poles; games rely on the sequence as it is.
Engine::Vector3 RandomNumberGenerator::GetPointInsideUnitSphere() {
  if (!_randomGenerator) return Engine::App::Current().random.InsideUnitSphere();
  const double u = _randomGenerator->Next();
  const double phi = (u + u) * pi;
  const double theta = _randomGenerator->Next() * pi;
  const double radius = std::pow(_randomGenerator->Next(), 0.3333333333333333);
  return {float(std::cos(phi) * (std::sin(theta) * radius)),
          float(std::sin(phi) * (std::sin(theta) * radius)), float(std::cos(theta) * radius)};
}

}  // namespace Kelbo
