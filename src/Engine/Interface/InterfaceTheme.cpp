/*
 * Ties the theme's members to their names in data files and hands out the common theme. `Get`
 * takes the theme from the asset store, or else reads theme.json and declares it there, filling it
 * through the names in `Describe`. Colours pass through the codec as text.
 */
#include "Engine/Interface/InterfaceTheme.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Paths.h"
#include "Engine/Interface/InterfaceSystem.h"

namespace Engine {

Value FieldCodec<HtmlColor>::Write(const HtmlColor& color) { return color.ToHtmlWithAlpha(); }

// Bad text throws before the assignment, so the target keeps its old colour.
void FieldCodec<HtmlColor>::Read(HtmlColor& target, const Value& value, const FieldContext&) {
  auto color = Color::FromHtml(value.AsText());
  if (!color) throw FormatError("\"" + value.AsText() + "\" is no colour like \"#RRGGBB\".");
  target = *color;
}

// The quoted names are the keys in the data, so renaming one here needs the same change there. A
// new member needs a line here to be filled from data.
void InterfaceTheme::Describe(Fields<InterfaceTheme>& f) {
  f.Field("background", &InterfaceTheme::background)
      .Field("surface", &InterfaceTheme::surface)
      .Field("field", &InterfaceTheme::field);
  f.Field("line", &InterfaceTheme::line)
      .Field("text", &InterfaceTheme::text)
      .Field("mutedText", &InterfaceTheme::mutedText);
  f.Field("glass", &InterfaceTheme::glass)
      .Field("onGlass", &InterfaceTheme::onGlass)
      .Field("shade", &InterfaceTheme::shade);
  f.Field("shadow", &InterfaceTheme::shadow)
      .Field("accent", &InterfaceTheme::accent)
      .Field("onAccent", &InterfaceTheme::onAccent);
  f.Field("paleAccent", &InterfaceTheme::paleAccent)
      .Field("play", &InterfaceTheme::play)
      .Field("danger", &InterfaceTheme::danger);
  f.Field("waiting", &InterfaceTheme::waiting)
      .Field("gold", &InterfaceTheme::gold)
      .Field("success", &InterfaceTheme::success);
  f.Field("warning", &InterfaceTheme::warning).Field("valueWord", &InterfaceTheme::valueWord);
  f.Field("thingWord", &InterfaceTheme::thingWord).Field("settingWord", &InterfaceTheme::settingWord);
  f.Field("actionWord", &InterfaceTheme::actionWord).Field("conditionWord", &InterfaceTheme::conditionWord);
  f.Field("flowWord", &InterfaceTheme::flowWord).Field("noteWord", &InterfaceTheme::noteWord);
  // The sizes have starting values in the header, while the colours above start as a plain
  // `Color`.
  f.Field("smallText", &InterfaceTheme::smallText).Field("bodyText", &InterfaceTheme::bodyText);
  f.Field("titleText", &InterfaceTheme::titleText).Field("headingText", &InterfaceTheme::headingText);
  f.Field("controlHeight", &InterfaceTheme::controlHeight)
      .Field("largeControlHeight", &InterfaceTheme::largeControlHeight);
  f.Field("smallControlHeight", &InterfaceTheme::smallControlHeight)
      .Field("iconSize", &InterfaceTheme::iconSize);
  f.Field("radius", &InterfaceTheme::radius).Field("surfaceRadius", &InterfaceTheme::surfaceRadius);
  f.Field("spacing", &InterfaceTheme::spacing)
      .Field("padding", &InterfaceTheme::padding)
      .Field("lineWidth", &InterfaceTheme::lineWidth);
  f.Field("lip", &InterfaceTheme::lip).Field("moveTime", &InterfaceTheme::moveTime);
}

const InterfaceTheme& InterfaceTheme::Get() {
  // The system makes themes known to data files.
  InterfaceSystem::Get();
  AssetStore& assets = App::Current().assets;
  // The caller gets a reference and no share in the ownership, so it holds just as long as the
  // asset lives.
  if (auto loaded = assets.Find<InterfaceTheme>("default")) return *loaded;
  Value data = Json::Parse(Files::ReadText(Paths::DataFolder() + "/theme.json"));
  // The whole string is one key, made of the registered kind and the asset's name, not a path
  // through nested objects.
  const Value* fields = data.Find("InterfaceTheme/default");
  // Without the entry this throws rather than showing screens in unset colours.
  if (!fields) throw MissingKeyError("theme.json has no \"InterfaceTheme/default\".");
  // The lambda borrows `fields`, which points into the local `data`, so it has to run before this
  // function returns.
  return *assets.Declare<InterfaceTheme>("default",
                                         [&](InterfaceTheme& theme) { FromValue(theme, *fields); });
}

}  // namespace Engine
