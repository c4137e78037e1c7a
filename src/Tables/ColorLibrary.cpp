#include "Tables/ColorLibrary.h"

#include "Engine/Core/Fields.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void ColorData::Describe(Engine::Fields<ColorData>& f) {
  f.Field("displayName", &ColorData::displayName)
      .Field("guid", &ColorData::guid)
      .Field("color", &ColorData::color)
      .Field("icon", &ColorData::icon);
}

// ToHtml starts with a hash sign, which substr drops. The guid stays empty, and SerializeColorData
// relies on that to store the colour's digits.
ColorData::ColorData(Engine::Color mixed) : displayName(mixed.ToHtml().substr(1)), color(mixed) {}

void ColorLibrary::Describe(Engine::Fields<ColorLibrary>& f) {
  f.Field("colors", &ColorLibrary::colors).Field("noColor", &ColorLibrary::noColor);
}

ColorLibrary::ColorLibrary() : noColor(std::make_shared<ColorData>()) {
  noColor->displayName = "No colour";
  // IsValid compares against this GUID, so no palette entry may share it.
  noColor->guid = "df20ad1a-ba8b-57b1-b1a9-48f0ff8a1cff";
  noColor->color = Engine::Color::White;
}

const std::shared_ptr<ColorData>& ColorLibrary::GetColorData(std::string_view guid) const {
  for (const auto& entry : colors)
    if (entry->guid == guid) return entry;
  return noColor;
}

}  // namespace Kelbo
