/*
 * Turns the theme's colours to and from text and hands out the one default theme. Get takes the
 * theme from the asset store if it is there, and otherwise parses theme.json and has the store
 * declare one from its entry. A colour that can't be read, or a file without the entry, ends in an
 * exception rather than in a substitute look.
 */
#include "Engine/Interface/Theme.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Paths.h"
#include "Engine/Interface/InterfaceSystem.h"

namespace Engine {

// The alpha is written even when it is full: what was read as "#FF8000" goes out as "#FF8000FF".
Value FieldCodec<HtmlColor>::Write(const HtmlColor& color) { return color.ToHtmlWithAlpha(); }

void FieldCodec<HtmlColor>::Read(HtmlColor& target, const Value& value, const FieldContext&) {
  auto color = Color::FromHtml(value.AsText());
  // Thrown before the target is touched, so it keeps its former colour.
  if (!color) throw FormatError("\"" + value.AsText() + "\" is no colour like \"#RRGGBB\".");
  target = *color;
}

void Theme::Describe(Fields<Theme>& f) {
  f.Field("background", &Theme::background).Field("surface", &Theme::surface).Field("field", &Theme::field);
  f.Field("line", &Theme::line).Field("text", &Theme::text).Field("mutedText", &Theme::mutedText);
  f.Field("glass", &Theme::glass).Field("onGlass", &Theme::onGlass).Field("shade", &Theme::shade);
  f.Field("shadow", &Theme::shadow).Field("accent", &Theme::accent).Field("onAccent", &Theme::onAccent);
  f.Field("paleAccent", &Theme::paleAccent).Field("play", &Theme::play).Field("danger", &Theme::danger);
  f.Field("waiting", &Theme::waiting).Field("gold", &Theme::gold).Field("success", &Theme::success);
  f.Field("warning", &Theme::warning).Field("valueWord", &Theme::valueWord);
  f.Field("thingWord", &Theme::thingWord).Field("settingWord", &Theme::settingWord);
  f.Field("actionWord", &Theme::actionWord).Field("conditionWord", &Theme::conditionWord);
  f.Field("flowWord", &Theme::flowWord).Field("noteWord", &Theme::noteWord);
  f.Field("smallText", &Theme::smallText).Field("bodyText", &Theme::bodyText);
  f.Field("titleText", &Theme::titleText).Field("headingText", &Theme::headingText);
  f.Field("controlHeight", &Theme::controlHeight).Field("largeControlHeight", &Theme::largeControlHeight);
  f.Field("smallControlHeight", &Theme::smallControlHeight).Field("iconSize", &Theme::iconSize);
  f.Field("radius", &Theme::radius).Field("surfaceRadius", &Theme::surfaceRadius);
  f.Field("spacing", &Theme::spacing).Field("padding", &Theme::padding).Field("lineWidth", &Theme::lineWidth);
  f.Field("lip", &Theme::lip).Field("moveTime", &Theme::moveTime);
}

const Theme& Theme::Get() {
  // The system makes themes known to data files.
  InterfaceSystem::Get();
  // A default theme that is already in the store wins; the file is not even opened then.
  AssetStore& assets = App::Current().assets;
  if (auto loaded = assets.Find<Theme>("default")) return *loaded;
  Value data = Json::Parse(Files::ReadText(Paths::DataFolder() + "/theme.json"));
  const Value* fields = data.Find("InterfaceTheme/default");
  // Without the entry nothing is declared, and the sizes that stand in the class as defaults don't
  // step in.
  if (!fields) throw MissingKeyError("theme.json has no \"InterfaceTheme/default\".");
  // The callback holds references to locals of this function, so it has to run before Get returns.
  return *assets.Declare<Theme>("default", [&](Theme& theme) { FromValue(theme, *fields); });
}

}  // namespace Engine
