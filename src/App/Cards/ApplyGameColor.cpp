#include "App/Cards/ApplyGameColor.h"

#include <cmath>
#include <map>

#include "Database/CurrentGame.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Math/Functions.h"
#include "Storage/GameData.h"

namespace Kelbo {

using Engine::Color;

std::optional<Color> ApplyGameColor::Parse(const std::string& text) {
  static const std::map<std::string, const char*> names = {
      {"red", "#FF0000"},      {"cyan", "#00FFFF"},      {"aqua", "#00FFFF"},    {"blue", "#0000FF"},
      {"darkblue", "#0000A0"}, {"lightblue", "#ADD8E6"}, {"purple", "#800080"},  {"yellow", "#FFFF00"},
      {"lime", "#00FF00"},     {"fuchsia", "#FF00FF"},   {"magenta", "#FF00FF"}, {"white", "#FFFFFF"},
      {"silver", "#C0C0C0"},   {"grey", "#808080"},      {"black", "#000000"},   {"orange", "#FFA500"},
      {"brown", "#A52A2A"},    {"maroon", "#800000"},    {"green", "#008000"},   {"olive", "#808000"},
      {"navy", "#000080"},     {"teal", "#008080"}};
  const auto name = names.find(text);
  return Color::FromHtml(name == names.end() ? text : name->second);
}

Color ApplyGameColor::GetColorWithChangedValue(const Color& color, float change) {
  Engine::Hsv hsv = color.ToHsv();
  hsv.v = Engine::Clamp01(hsv.v + change);
  return Color::FromHsv(hsv);
}

Color ApplyGameColor::GetColorWithChangedSaturation(const Color& color, float change) {
  Engine::Hsv hsv = color.ToHsv();
  hsv.s = Engine::Clamp01(hsv.s + change);
  return Color::FromHsv(hsv);
}

Color ApplyGameColor::GetComplementaryColor(const Color& color) {
  Engine::Hsv hsv = color.ToHsv();
  hsv.h = std::fmod(hsv.h + 0.5f, 1.0f);
  return Color::FromHsv(hsv);
}

Color ApplyGameColor::GetColorShade(Shade shade, const Color& color) {
  switch (shade) {
    case Shade::Darker:
      return GetColorWithChangedValue(color, -0.2f);
    case Shade::Lighter:
      return GetColorWithChangedSaturation(color, -0.3f);
    case Shade::Gradient:
      return GetColorWithChangedSaturation(color, -0.5f);
    case Shade::Complementary:
      return GetComplementaryColor(color);
    case Shade::None:
    case Shade::Original:
      break;
  }
  return color;
}

void ApplyGameColor::ApplyColor(const GameData& game) {
  const auto color = Parse(game.color);
  if (!color) return;
  const Color shaded = GetColorShade(shade, *color);
  if (image) image->color = shaded;
  if (text) text->color = shaded;
  if (shadow) shadow->color = GetColorWithChangedValue(GetComplementaryColor(*color), -0.2f);
  if (gradient) gradient->first = GetColorWithChangedSaturation(*color, -0.3f);
}

void ApplyGameColor::OnStart() {
  if (currentGame) StartRoutine(ApplyWhenLoaded());
}

Engine::Routine ApplyGameColor::ApplyWhenLoaded() {
  while (!currentGame->IsLoaded()) co_await Engine::Wait::Frame();
  ApplyColor(*currentGame->GetGameData());
}

}  // namespace Kelbo
