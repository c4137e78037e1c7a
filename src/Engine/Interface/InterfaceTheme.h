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
class InterfaceTheme final : public Asset {
 public:
  static void Describe(Fields<InterfaceTheme>& f);
  // The entry "InterfaceTheme/default"; read from its file where no data was loaded.
  static const InterfaceTheme& Get();

  // ---- Grounds, from the back to the front
  HtmlColor background, surface, field, line;
  HtmlColor text, mutedText;
  // Over a picture or a running game, with what stands on it.
  HtmlColor glass, onGlass;
  // Behind dialogs, and below what floats.
  HtmlColor shade, shadow;

  // ---- What a thing does
  // The next step, what stands on strong colours, and a pale one for what is chosen.
  HtmlColor accent, onAccent, paleAccent;
  HtmlColor play, danger, waiting, gold;
  // Of texts that tell how something went.
  HtmlColor success, warning;

  // ---- Words of the rule language, by family
  HtmlColor valueWord, thingWord, settingWord, actionWord, conditionWord, flowWord, noteWord;

  // ---- Sizes
  float smallText = 13, bodyText = 16, titleText = 20, headingText = 28;
  float controlHeight = 44, largeControlHeight = 52, smallControlHeight = 32, iconSize = 22;
  // Of controls, and of the surfaces that hold them.
  float radius = 12, surfaceRadius = 16;
  float spacing = 12, padding = 16, lineWidth = 1.5f;
  // How far a button's lower edge shows; pressing hides it.
  float lip = 3;
  // How long a panel takes to come or go, in seconds.
  float moveTime = 0.2f;
};

}  // namespace Engine
