#pragma once

#include <compare>
#include <concepts>
#include <string>
#include <string_view>

#include "Engine/Math/Functions.h"

namespace Kelbo {

template <class T>
concept PlainNumber = std::integral<T> && !std::same_as<T, bool> || std::floating_point<T>;

// The number of rules and parameters. It computes like a float, but compares
// with a small tolerance; so never use it as a key or to sort by.
struct Number {
  float value = 0;

  constexpr Number() = default;
  constexpr Number(PlainNumber auto number) : value(float(number)) {}
  constexpr operator float() const { return value; }
  // Halves go to the even number; what does not fit is clamped, but +infinity
  // gives the smallest integer and not-a-number 0.
  int ToInt() const;
  explicit operator int() const { return ToInt(); }

  // -1, 0 or 1; not-a-number stands below every number.
  int CompareTo(float other) const {
    if (Engine::Approximately(value, other) || value == other) return 0;
    if (value < other) return -1;
    if (value > other) return 1;
    return int(value == value) - int(other == other);
  }

  // Seven digits, or in a numeric format such as "F2".
  std::string ToText() const;
  std::string ToText(std::string_view format) const;
  size_t Hash() const { return std::hash<float>()(value); }

  friend bool operator==(Number a, Number b) { return a.CompareTo(b.value) == 0; }
  friend bool operator==(Number a, PlainNumber auto b) { return a.CompareTo(float(b)) == 0; }
  friend std::weak_ordering operator<=>(Number a, Number b) { return a.CompareTo(b.value) <=> 0; }
  friend std::weak_ordering operator<=>(Number a, PlainNumber auto b) { return a.CompareTo(float(b)) <=> 0; }
};

}  // namespace Kelbo
