/*
 * Holds a pair of whole numbers, made from a Vector2 by a chosen rounding and turned back by an
 * explicit cast. Its comparison and its hash let it serve as a key in sorted and in hashed
 * containers.
 */
#pragma once

#include <compare>
#include <cstdint>
#include <functional>

#include "Engine/Math/Vector2.h"

namespace Engine {

struct Vector2Int {
  int x = 0, y = 0;

  constexpr Vector2Int() = default;
  constexpr Vector2Int(int x, int y) : x(x), y(y) {}
  // Explicit because a float cannot hold every int: 16777217 becomes 16777216.
  constexpr explicit operator Vector2() const { return {static_cast<float>(x), static_cast<float>(y)}; }
  static Vector2Int Round(Vector2 v) { return {RoundToInt(v.x), RoundToInt(v.y)}; }
  static Vector2Int Floor(Vector2 v) { return {FloorToInt(v.x), FloorToInt(v.y)}; }
  static Vector2Int Ceil(Vector2 v) { return {CeilToInt(v.x), CeilToInt(v.y)}; }

  static const Vector2Int Zero, One, Up, Down, Left, Right;

  // Orders by x, then by y, and brings == along: (1, 9) comes before (2, 0).
  constexpr auto operator<=>(const Vector2Int&) const = default;
  constexpr Vector2Int operator-() const { return {-x, -y}; }
  constexpr Vector2Int operator+(Vector2Int v) const { return {x + v.x, y + v.y}; }
  constexpr Vector2Int operator-(Vector2Int v) const { return {x - v.x, y - v.y}; }
  constexpr Vector2Int operator*(int f) const { return {x * f, y * f}; }
  constexpr Vector2Int& operator+=(Vector2Int v) { return *this = *this + v; }
  constexpr Vector2Int& operator-=(Vector2Int v) { return *this = *this - v; }
};

inline constexpr Vector2Int Vector2Int::Zero{0, 0};
inline constexpr Vector2Int Vector2Int::One{1, 1};
inline constexpr Vector2Int Vector2Int::Up{0, 1};
inline constexpr Vector2Int Vector2Int::Down{0, -1};
inline constexpr Vector2Int Vector2Int::Left{-1, 0};
inline constexpr Vector2Int Vector2Int::Right{1, 0};

}  // namespace Engine

template <>
struct std::hash<Engine::Vector2Int> {
  std::size_t operator()(Engine::Vector2Int v) const noexcept {
    std::uint64_t hash = 0;
    for (int part : {v.x, v.y}) {
      // The cast keeps a negative part to its 32 bits; extended by its sign, -1 would flip the
      // upper half of the hash as well.
      hash = (hash ^ static_cast<std::uint32_t>(part)) * 0x9E3779B97F4A7C15u;
      hash ^= hash >> 32;
    }
    return hash;
  }
};
