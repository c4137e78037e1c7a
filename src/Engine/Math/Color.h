/*
 * Keeps colours as four floats for arithmetic and as four bytes for compact exchange. Sums and
 * products may leave the range from 0 to 1; they are clamped only on the way to bytes, which the
 * text forms use too. The named colours are constants defined after the class.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "Engine/Math/Functions.h"

namespace Engine {

struct Color32 {
  std::uint8_t r = 0, g = 0, b = 0, a = 255;
  constexpr bool operator==(const Color32&) const = default;
};

// Hue, saturation and value, each from 0 to 1.
struct Hsv {
  float h = 0, s = 0, v = 0;
};

struct Color {
  float r = 0, g = 0, b = 0, a = 1;

  constexpr Color() = default;
  constexpr Color(float r, float g, float b, float a = 1) : r(r), g(g), b(b), a(a) {}
  // Implicit on purpose of use: FromHtml returns a Color32 where a Color is expected.
  constexpr Color(Color32 c) : r(c.r / 255.0f), g(c.g / 255.0f), b(c.b / 255.0f), a(c.a / 255.0f) {}
  static Color FromHsv(Hsv hsv, float alpha = 1);
  // Takes "#RRGGBB" and "#RRGGBBAA" in either letter case.
  static std::optional<Color> FromHtml(std::string_view text);

  // Only declared here, as the class is still incomplete at this point; the constexpr definitions
  // follow it.
  static const Color White, Black, Clear, Gray, Red, Green, Blue, Yellow, Cyan, Magenta;

  Color32 ToColor32() const;
  Hsv ToHsv() const;
  std::string ToHtml() const;           // "#RRGGBB"
  std::string ToHtmlWithAlpha() const;  // "#RRGGBBAA"
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }

  constexpr bool operator==(const Color&) const = default;  // exact; see Approximately
  // The operators treat alpha like the other channels and don't clamp: White + White has 2 in all
  // four.
  constexpr Color operator+(Color c) const { return {r + c.r, g + c.g, b + c.b, a + c.a}; }
  constexpr Color operator-(Color c) const { return {r - c.r, g - c.g, b - c.b, a - c.a}; }
  constexpr Color operator*(Color c) const { return {r * c.r, g * c.g, b * c.b, a * c.a}; }
  constexpr Color operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
  static constexpr Color Lerp(Color a, Color b, float t) { return a + (b - a) * Clamp01(t); }
};

inline constexpr Color Color::White{1, 1, 1}, Color::Black{0, 0, 0}, Color::Clear{0, 0, 0, 0},
    Color::Gray{0.5f, 0.5f, 0.5f}, Color::Red{1, 0, 0}, Color::Green{0, 1, 0}, Color::Blue{0, 0, 1},
    Color::Yellow{1, 1, 0}, Color::Cyan{0, 1, 1}, Color::Magenta{1, 0, 1};

// Compares the squared distance over all four channels. One byte step in one channel is about
// 0.004, squared 0.000015, far above the limit, so neighbouring byte colours stay different.
constexpr bool Approximately(Color a, Color b) {
  const Color d = a - b;
  return d.r * d.r + d.g * d.g + d.b * d.b + d.a * d.a < SameSquaredDistance;
}

}  // namespace Engine
