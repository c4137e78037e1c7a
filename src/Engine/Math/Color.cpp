/*
 * Converts colours between floats, bytes, hue form and HTML text. Text goes through Color32 both
 * ways, so it holds 8 bits a channel.
 */
#include "Engine/Math/Color.h"

#include <algorithm>
#include <charconv>

namespace Engine {

// Any hue is wrapped into one turn, then counted in sixths. A hue of 1/3 gives 2: green's place is
// 5 and takes nothing off the value, while red at 1 and blue at 3 both lose the full v * s.
Color Color::FromHsv(Hsv hsv, float alpha) {
  const float hue = (hsv.h - std::floor(hsv.h)) * 6;
  const auto channel = [&](float offset) {
    const float place = std::fmod(hue + offset, 6.0f);
    return hsv.v - hsv.v * hsv.s * Clamp01(std::fmin(place, 4 - place));
  };
  return {channel(5), channel(3), channel(1), alpha};
}

Hsv Color::ToHsv() const {
  const float high = std::max({r, g, b}), spread = high - std::min({r, g, b});
  // Greys have no hue, and the divisions below need a spread above 0.
  if (spread <= 0) return {0, 0, high};
  // Below 0 where red is highest and blue exceeds green: (1, 0, 0.5) gives -0.5, which becomes 5.5
  // sixths.
  const float sector = high == r ? (g - b) / spread : high == g ? 2 + (b - r) / spread : 4 + (r - g) / spread;
  return {(sector < 0 ? sector + 6 : sector) / 6, spread / high, high};
}

Color32 Color::ToColor32() const {
  const auto byte = [](float value) { return static_cast<std::uint8_t>(RoundToInt(Clamp01(value) * 255)); };
  return {byte(r), byte(g), byte(b), byte(a)};
}

std::optional<Color> Color::FromHtml(std::string_view text) {
  if ((text.size() != 7 && text.size() != 9) || text[0] != '#') return std::nullopt;
  std::uint32_t bits = 0;
  const char* end = text.data() + text.size();
  // Stopping before the end means a character that is no hex digit. Eight digits just fill the 32
  // bits.
  if (std::from_chars(text.data() + 1, end, bits, 16).ptr != end) return std::nullopt;
  if (text.size() == 7) bits = bits << 8 | 0xFF;
  const auto byte = [bits](int shift) { return static_cast<std::uint8_t>(bits >> shift); };
  return Color32{byte(24), byte(16), byte(8), byte(0)};
}

std::string Color::ToHtmlWithAlpha() const {
  const Color32 c = ToColor32();
  std::string text = "#";
  for (std::uint8_t byte : {c.r, c.g, c.b, c.a}) {
    text += "0123456789ABCDEF"[byte >> 4];
    text += "0123456789ABCDEF"[byte & 15];
  }
  return text;
}

std::string Color::ToHtml() const { return ToHtmlWithAlpha().substr(0, 7); }

}  // namespace Engine
