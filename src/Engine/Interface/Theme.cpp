#include "Engine/Interface/Theme.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Json.h"
#include "Engine/Core/Paths.h"
#include "Engine/Interface/InterfaceSystem.h"

namespace Engine {

Value FieldCodec<HtmlColor>::Write(const HtmlColor& color) { return color.ToHtmlWithAlpha(); }

void FieldCodec<HtmlColor>::Read(HtmlColor& target, const Value& value, const FieldContext&) {
  auto color = Color::FromHtml(value.AsText());
  if (!color) throw FormatError("\"" + value.AsText() + "\" is no colour like \"#RRGGBB\".");
  target = *color;
}

void Theme::Describe(Fields<Theme>& f) {
  f.Field("background", &Theme::background).Field("surface", &Theme::surface);
  f.Field("field", &Theme::field).Field("line", &Theme::line);
  f.Field("text", &Theme::text).Field("mutedText", &Theme::mutedText);
  f.Field("accent", &Theme::accent).Field("onAccent", &Theme::onAccent);
  f.Field("paleAccent", &Theme::paleAccent).Field("shade", &Theme::shade);
  f.Field("danger", &Theme::danger).Field("success", &Theme::success).Field("warning", &Theme::warning);
  f.Field("smallText", &Theme::smallText).Field("bodyText", &Theme::bodyText);
  f.Field("titleText", &Theme::titleText).Field("headingText", &Theme::headingText);
  f.Field("controlHeight", &Theme::controlHeight);
  f.Field("smallControlHeight", &Theme::smallControlHeight).Field("iconSize", &Theme::iconSize);
  f.Field("radius", &Theme::radius).Field("spacing", &Theme::spacing);
  f.Field("padding", &Theme::padding).Field("lineWidth", &Theme::lineWidth);
}

const Theme& Theme::Get() {
  // The system makes themes known to data files.
  InterfaceSystem::Get();
  AssetStore& assets = App::Current().assets;
  if (auto loaded = assets.Find<Theme>("default")) return *loaded;
  Value data = Json::Parse(Files::ReadText(Paths::DataFolder() + "/theme.json"));
  const Value* fields = data.Find("InterfaceTheme/default");
  if (!fields) throw MissingKeyError("theme.json has no \"InterfaceTheme/default\".");
  return *assets.Declare<Theme>("default", [&](Theme& theme) { FromValue(theme, *fields); });
}

}  // namespace Engine
