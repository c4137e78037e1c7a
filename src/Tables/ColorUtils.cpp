/*
 * Turns colours into stored text and back, and derives related colours by way of HSV. A palette
 * colour is stored as its GUID, a mixed one as its digits.
 */
#include "Tables/ColorUtils.h"

#include "Tables/ColorLibrary.h"

namespace Kelbo::ColorUtils {

using Engine::Color;
using Engine::Hsv;

std::string SerializeColorData(const ColorData& colorData) {
  return colorData.guid.empty() ? colorData.color.ToHtmlWithAlpha() : colorData.guid;
}

std::shared_ptr<ColorData> ParseGuidOrHtml(std::string_view color, const ColorLibrary& library) {
  // Digits are tried first; text that does not parse as a colour is taken for a GUID, and an
  // unknown GUID ends up as noColor.
  if (auto mixed = Color::FromHtml(color)) return std::make_shared<ColorData>(*mixed);
  return library.GetColorData(color);
}

Color GetColorWithChangedValue(Color color, float valueChange) {
  Hsv hsv = color.ToHsv();
  // Clamped, so 0.8 raised by 0.5 gives 1.
  hsv.v = Engine::Clamp01(hsv.v + valueChange);
  return Color::FromHsv(hsv);
}

Color GetColorWithChangedSaturation(Color color, float valueChange) {
  Hsv hsv = color.ToHsv();
  hsv.s = Engine::Clamp01(hsv.s + valueChange);
  return Color::FromHsv(hsv);
}

Color GetComplementaryColor(Color color) {
  Hsv hsv = color.ToHsv();
  // Half a turn of the hue, wrapped into one turn: 0.75 becomes 1.25 and then 0.25.
  hsv.h = Engine::Repeat(hsv.h + 0.5f, 1);
  return Color::FromHsv(hsv);
}

}  // namespace Kelbo::ColorUtils
