#pragma once

#include <cstdint>

// Noise without state: the same numbers give the same hash on every machine.
namespace Kelbo::Squirrel3 {

constexpr uint64_t ComputeHash(uint64_t value, uint64_t seed) {
  uint64_t h = value * 0xB5297A4D9A126CD9u + seed;
  h ^= h >> 8;
  h += 0x68E31DA46C8C525Du;
  h ^= h << 8;
  h *= 0x1B56C4E97E19C4A9u;
  return h ^ h >> 8;
}

constexpr uint64_t Pack(int low, int high) { return uint64_t(uint32_t(high)) << 32 | uint32_t(low); }

constexpr uint64_t ComputeHash(int value, uint64_t seed) { return ComputeHash(Pack(value, 0), seed); }
constexpr uint64_t ComputeHash(int a, int b, uint64_t seed) { return ComputeHash(Pack(a, b), seed); }
constexpr uint64_t ComputeHash(int a, int b, int c, int seed) {
  return ComputeHash(Pack(a, b), Pack(c, seed));
}

}  // namespace Kelbo::Squirrel3
