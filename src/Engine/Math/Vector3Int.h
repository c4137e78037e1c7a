/*
 * Holds three whole numbers, rounded from a Vector3 in one of three ways and cast back explicitly.
 * Comparison and hash both use all three parts, so equal vectors hash alike and the type can be a
 * key in sorted and hashed containers.
 */
#pragma once

#include <compare>
#include <cstdint>
#include <functional>

#include "Engine/Math/Vector2Int.h"
#include "Engine/Math/Vector3.h"

namespace Engine {

struct Vector3Int {
  int x = 0, y = 0, z = 0;

  constexpr Vector3Int() = default;
  constexpr Vector3Int(int x, int y, int z) : x(x), y(y), z(z) {}
  constexpr explicit operator Vector3() const {
    return {static_cast<float>(x), static_cast<float>(y), static_cast<float>(z)};
  }
  static Vector3Int Round(Vector3 v) { return {RoundToInt(v.x), RoundToInt(v.y), RoundToInt(v.z)}; }
  static Vector3Int Floor(Vector3 v) { return {FloorToInt(v.x), FloorToInt(v.y), FloorToInt(v.z)}; }
  static Vector3Int Ceil(Vector3 v) { return {CeilToInt(v.x), CeilToInt(v.y), CeilToInt(v.z)}; }

  static const Vector3Int Zero, One, Up, Down, Left, Right, Forward, Back;

  // Compares x first, then y, then z; this is an order for sorting and says nothing about length.
  constexpr auto operator<=>(const Vector3Int&) const = default;
  // The lowest int has no positive counterpart, so no part may hold it here.
  constexpr Vector3Int operator-() const { return {-x, -y, -z}; }
  constexpr Vector3Int operator+(Vector3Int v) const { return {x + v.x, y + v.y, z + v.z}; }
  constexpr Vector3Int operator-(Vector3Int v) const { return {x - v.x, y - v.y, z - v.z}; }
  constexpr Vector3Int operator*(int f) const { return {x * f, y * f, z * f}; }
  constexpr Vector3Int& operator+=(Vector3Int v) { return *this = *this + v; }
  constexpr Vector3Int& operator-=(Vector3Int v) { return *this = *this - v; }
};

inline constexpr Vector3Int Vector3Int::Zero{0, 0, 0};
inline constexpr Vector3Int Vector3Int::One{1, 1, 1};
inline constexpr Vector3Int Vector3Int::Up{0, 1, 0};
inline constexpr Vector3Int Vector3Int::Down{0, -1, 0};
inline constexpr Vector3Int Vector3Int::Left{-1, 0, 0};
inline constexpr Vector3Int Vector3Int::Right{1, 0, 0};
inline constexpr Vector3Int Vector3Int::Forward{0, 0, 1};
inline constexpr Vector3Int Vector3Int::Back{0, 0, -1};

}  // namespace Engine

template <>
struct std::hash<Engine::Vector3Int> {
  std::size_t operator()(Engine::Vector3Int v) const noexcept {
    std::uint64_t hash = 0;
    for (int part : {v.x, v.y, v.z}) {
      // Each part enters the mixed hash of those before it, so order counts; a plain xor of the
      // parts would give (1, 2, 3) and (3, 2, 1) the same value.
      hash = (hash ^ static_cast<std::uint32_t>(part)) * 0x9E3779B97F4A7C15u;
      // Multiplying carries differences only upwards, so the upper half is folded back into the
      // lower bits, which tables often use to pick a bucket.
      hash ^= hash >> 32;
    }
    return hash;
  }
};
