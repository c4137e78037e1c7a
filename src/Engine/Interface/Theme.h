#pragma once

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Fields.h"
#include "Engine/Math/Color.h"

namespace Engine {

// A colour that data files write as "#RRGGBB" or "#RRGGBBAA".
struct HtmlColor : Color {
  HtmlColor() = default;
  HtmlColor(const Color& color) : Color(color) {}
};

template <>
struct FieldCodec<HtmlColor> {
  static Value Write(const HtmlColor& color);
  static void Read(HtmlColor& target, const Value& value, const FieldContext& context);
};

// The common look of all screens. Its values stand in data/theme.json.
class Theme final : public Asset {
 public:
  static void Describe(Fields<Theme>& f);
  // The entry "InterfaceTheme/default"; read from its file where no data was loaded.
  static const Theme& Get();

  HtmlColor background, surface, field, line;
  HtmlColor text, mutedText;
  // One family: the colour itself, what stands on it, and a pale one for what is chosen.
  HtmlColor accent, onAccent, paleAccent;
  HtmlColor danger, success, warning;
  // Behind dialogs.
  HtmlColor shade;

  float smallText = 13, bodyText = 16, titleText = 20, headingText = 28;
  float controlHeight = 44, smallControlHeight = 32, iconSize = 22;
  float radius = 12, spacing = 12, padding = 16, lineWidth = 1.5f;
};

}  // namespace Engine
