/*
 * Fills the asset store with skies, horizons, camera filters and screen effects, all made from the
 * small tables and calls below; gradients and filter strips are painted pixel by pixel. Materials
 * and effects are declared under addresses, while filters and effects are also appended to lists
 * that the store already holds. Those lists only grow here, so registering twice would add their
 * entries twice. Guids come from the keys, so a changed key gives a thing another identity.
 */
#include "Content/WorldLooks.h"

#include "Content/Content.h"
#include "Content/ToyShape.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/Material.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/Template.h"
#include "Runtime/CameraManager.h"
#include "Runtime/ScreenEffects.h"
#include "Tables/MaterialData.h"

namespace Kelbo {
namespace {

using Engine::AssetStore;
using Engine::Color;
using Engine::Sprite;
using Engine::Texture;

// ---- Skies and horizons

struct TwoColors {
  // The second half of the address, and so part of the guid: "day" in the family "sky" becomes
  // "sky/day".
  const char* key;
  const char* title;
  const char* bottom;
  const char* top;
  // Looks that name no light get the full 1.
  float light = 1;
};

constexpr TwoColors Skies[] = {
    {"day", "Day", "#DFF3FF", "#6DB9F0"},
    {"dawn", "Dawn", "#FFD9B8", "#8FA6E8", 0.8f},
    {"sunset", "Sunset", "#FF9E6B", "#5B4A9C", 0.7f},
    {"night", "Night", "#2E3A66", "#0D1026", 0.55f},
    {"candy", "Candy", "#FFD1EC", "#B59CF5"},
    {"mist", "Mist", "#DDE3EA", "#A9B6C6"},
};
// Bottom and top are the same, so these icons are one flat colour.
constexpr TwoColors Horizons[] = {
    {"grass", "Grass", "#7CC46A", "#7CC46A"}, {"water", "Water", "#4FA8DC", "#4FA8DC"},
    {"sand", "Sand", "#EBCB95", "#EBCB95"},   {"snow", "Snow", "#F1F6FB", "#F1F6FB"},
    {"lava", "Lava", "#E8593B", "#E8593B"},   {"space", "Space", "#1B1C33", "#1B1C33"},
};

std::shared_ptr<Sprite> PaintGradient(Color bottom, Color top) {
  constexpr int size = 16;
  auto picture = std::make_shared<Texture>(size, size);
  // Dividing by 15 and not 16 lets row 0 have exactly the bottom colour and row 15 exactly the top
  // one; row 5 is a third of the way.
  for (int y = 0; y < size; ++y)
    for (int x = 0; x < size; ++x)
      picture->SetPixel(x, y, Color::Lerp(bottom, top, float(y) / (size - 1)).ToColor32());
  return std::make_shared<Sprite>(picture);
}

void AddMaterials(AssetStore& assets, const std::string& family, std::span<const TwoColors> looks,
                  Engine::Shader shader) {
  for (const TwoColors& look : looks) {
    const std::string address = family + "/" + look.key;
    const Color bottom = ToyColor(look.bottom), top = ToyColor(look.top);
    // Captures by reference, so it must run before this turn of the loop ends.
    assets.Declare<MaterialData>(address, [&](MaterialData& data) {
      data.guid = ContentGuid(address);
      data.displayName = look.title;
      data.light = look.light;
      data.icon = PaintGradient(bottom, top);
      // A sky stays white, so that its base does not tint the two colours set below; anything else
      // has the bottom colour as its base.
      data.material =
          std::make_shared<Engine::Material>(shader == Engine::Shader::Sky ? Color::White : bottom, shader);
      data.material->SetColor("_Bottom", bottom);
      data.material->SetColor("_Top", top);
    });
  }
}

// ---- Filters

Color Grey(const Color& color) {
  // The weights add up to 1, so white stays white and a grey keeps its value. Pure green becomes
  // 0.59, pure blue only 0.11.
  const float light = color.r * 0.3f + color.g * 0.59f + color.b * 0.11f;
  return {light, light, light};
}

struct Filter {
  const char* key;
  const char* title;
  // A plain function pointer, so the lambdas in the table can't capture anything.
  Color (*change)(const Color&);
};

// Results may leave the range from 0 to 1 before they are turned into pixels. Comic moves a colour
// away from its grey: pure red has a grey of 0.3, so its red becomes 0.3 + 0.7 * 1.6 = 1.42 and
// its green 0.3 - 0.3 * 1.6 = -0.18.
constexpr Filter Filters[] = {
    {"warm", "Warm", [](const Color& c) { return c * Color(1.08f, 1, 0.84f); }},
    {"cold", "Cold", [](const Color& c) { return c * Color(0.86f, 0.98f, 1.1f); }},
    {"film", "Black and White", Grey},
    {"memory", "Memory", [](const Color& c) { return Grey(c) * Color(1.1f, 0.94f, 0.74f); }},
    {"moonlight", "Moonlight",
     [](const Color& c) { return Color::Lerp(c, Grey(c), 0.6f) * Color(0.5f, 0.6f, 0.95f); }},
    {"comic", "Comic", [](const Color& c) { return Grey(c) + (c - Grey(c)) * 1.6f; }},
};

// Blue goes from square to square, red to the right, green upwards.
std::shared_ptr<Texture> PaintLookup(const Filter& filter) {
  constexpr int size = 16;
  // Makes the last of the 16 steps exactly 1, so that full colours are in the table too.
  constexpr float step = 1.0f / (size - 1);
  auto strip = std::make_shared<Texture>(size * size, size);
  // Sixteen squares side by side, 256 by 16 pixels. Blue 3 and red 5 land at x = 53 and hold what
  // the filter makes of red 1/3 and blue 0.2.
  for (int blue = 0; blue < size; ++blue)
    for (int green = 0; green < size; ++green)
      for (int red = 0; red < size; ++red)
        strip->SetPixel(blue * size + red, green,
                        filter.change(Color(red * step, green * step, blue * step)).ToColor32());
  return strip;
}

void AddFilters(AssetStore& assets) {
  // A reference, so that the filters land in the stored preset list and not in a copy.
  auto& presets = assets.Get<CameraFilterPresetSO>()->presets;
  for (const Filter& filter : Filters) {
    const auto strip = PaintLookup(filter);
    const float side = float(strip->Height());
    // The icon is the seventh square of the strip, from x = 96, where blue is 0.4: it shows what
    // the filter does without a picture of its own.
    presets.push_back({.name = filter.title,
                       .guid = ContentGuid(std::string("filter/") + filter.key),
                       .icon = std::make_shared<Sprite>(strip, Engine::Rect{side * 6, 0, side, side}),
                       .lutTexture = strip});
  }
}

// ---- Screen effects

void AddEffect(AssetStore& assets, const std::string& key, const std::string& title, std::string_view icon,
               const char* color, Engine::Template::Builder builder) {
  // The effect itself is declared under the bare key, such as "bump"; its template and its guid
  // use "screen/bump".
  const std::string address = "screen/" + key;
  auto effect = assets.Declare<ScreenEffectAsset>(key, [&](ScreenEffectAsset& asset) {
    asset.title = title;
    asset.guid = ContentGuid(address);
    asset.thumbnail = assets.Find<Sprite>("icon/" + std::string(icon));
    asset.iconColor = ToyColor(color);
    // The builder is moved into the template, so this may run only once for each effect.
    asset.effectTemplate = assets.Declare<Engine::Template>(
        address, [&](Engine::Template& made) { made.builder = std::move(builder); });
  });
  // The library lists the effects in the order of these calls.
  assets.Get<ScreenEffectsLibrary>()->effects.push_back(std::move(effect));
}

Engine::Template::Builder Tint(const char* color, float alpha, float seconds) {
  // Keeps the pointer to the colour's text and reads it when the effect is shown, so the text has
  // to live on, as a literal does.
  return [=](Engine::SceneObject& object) {
    Engine::Ui(object).Fill().Background(ToyColor(color).WithAlpha(alpha));
    object.AddComponent<ScreenEffectOverlay>().duration = seconds;
  };
}

void AddEffects(AssetStore& assets) {
  // The inner function copies both numbers, because it runs after this one has returned.
  const auto shake = [](float seconds, float amplitude) {
    return [=](Engine::SceneObject& object) {
      auto& effect = object.AddComponent<ScreenEffectCameraShake>();
      effect.duration = seconds;
      effect.amplitude = amplitude;
      effect.frequency = 4;
    };
  };
  AddEffect(assets, "bump", "Bump", "jump", "#8A5A3C", shake(0.3f, 0.4f));
  AddEffect(assets, "quake", "Earthquake", "world", "#8A5A3C", shake(2, 1));
  AddEffect(assets, "speed", "Speed Lines", "bolt", "#2E9BE6", [](Engine::SceneObject& object) {
    object.AddComponent<ScreenEffectSpeedlines>().duration = 1.5f;
  });
  AddEffect(assets, "flash", "Flash", "star", "#F2A900", Tint("#FFFFFF", 0.8f, 0.12f));
  AddEffect(assets, "hurt", "Hurt", "heart", "#E8384A", Tint("#E8384A", 0.35f, 0.3f));
}

}  // namespace

void RegisterWorldLooks(AssetStore& assets) {
  AddMaterials(assets, "sky", Skies, Engine::Shader::Sky);
  AddMaterials(assets, "horizon", Horizons, Engine::Shader::Lit);
  AddFilters(assets);
  AddEffects(assets);
}

}  // namespace Kelbo
