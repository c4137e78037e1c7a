#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Engine/Math/Color.h"

namespace Kelbo {
class ColorData;
class ColorLibrary;
}  // namespace Kelbo

namespace Kelbo::ColorUtils {

// How the map colours what belongs together.
enum class Shade { None, Original, Darker, Lighter, Gradient, Complementary };

// The stored text of a colour: the GUID of a palette entry, or "#RRGGBBAA".
std::string SerializeColorData(const ColorData& colorData);
std::shared_ptr<ColorData> ParseGuidOrHtml(std::string_view color, const ColorLibrary& library);

// All three give opaque colours.
Engine::Color GetColorWithChangedValue(Engine::Color color, float valueChange);
Engine::Color GetColorWithChangedSaturation(Engine::Color color, float valueChange);
Engine::Color GetComplementaryColor(Engine::Color color);

}  // namespace Kelbo::ColorUtils
