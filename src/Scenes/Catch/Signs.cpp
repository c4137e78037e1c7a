/*
 * Draws five small signs from simple shapes and declares them as sprites named "catch/snowflake",
 * "catch/sun" and so on. Each sign is a list of stamps around the middle of the picture, reaching
 * about 0.5 to either side; a stamp with `cuts` set takes away instead of adding.
 * DeclareCatchSigns paints each list once and hands texture and rect to the sprite.
 */
#include "Content/ToyPicture.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Math/Functions.h"
#include "Engine/Rendering/Sprite.h"
#include "Scenes/Catch/Things.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Vector2;
using Signs = std::vector<ToyStamp>;

ToyStamp SignLine(const Vector2& at, const Vector2& size, float turn = 0, bool cuts = false) {
  return {SquareOutline(), at, size, turn, cuts};
}
ToyStamp SignDot(const Vector2& at, float size, bool cuts = false) {
  return {CircleOutline(28), at, {size, size}, 0, cuts};
}

Signs Snowflake() {
  Signs flake;
  for (int i = 0; i < 6; ++i) {
    // An unturned line stands upright, hence the 90: at i = 0 the way is (0, 1). An arm 0.48 long,
    // centred at 0.24, then starts exactly in the middle.
    const float turn = float(i) * 60, angle = (turn + 90) * Engine::RadiansPerDegree;
    const Vector2 way(std::cos(angle), std::sin(angle));
    flake.push_back(SignLine(way * 0.24f, {0.09f, 0.48f}, turn));
    flake.push_back(SignLine(way * 0.31f, {0.3f, 0.075f}, turn));
  }
  return flake;
}

Signs Sun() {
  Signs sun = {SignDot({}, 0.46f)};
  for (int i = 0; i < 8; ++i) {
    const float turn = float(i) * 45, angle = (turn + 90) * Engine::RadiansPerDegree;
    // Each ray runs from 0.30 to 0.48 away from the middle, clear of the disc.
    sun.push_back(SignLine(Vector2(std::cos(angle), std::sin(angle)) * 0.39f, {0.09f, 0.18f}, turn));
  }
  return sun;
}

Signs Basket() {
  const ToyOutline body = {{-0.36f, -0.46f}, {0.36f, -0.46f}, {0.48f, 0.08f}, {-0.48f, 0.08f}};
  // The two discs leave a ring as the handle. The body overlaps the hole and so has to come after
  // it, and the slits after the body.
  return {SignDot({0, 0.06f}, 0.84f),
          SignDot({0, 0.06f}, 0.62f, true),
          {body, {}},
          SignLine({0, -0.08f}, {1, 0.05f}, 0, true),
          SignLine({0, -0.26f}, {1, 0.05f}, 0, true)};
}

// It runs: its wind is behind it.
Signs Boot() {
  // The long cut parts the sole from the foot. The three short lines on the left are the wind.
  return {SignLine({0.06f, 0.1f}, {0.34f, 0.74f}),
          {SquareOutline(0.1f, 0.25f), {0.17f, -0.27f}, {0.58f, 0.4f}},
          SignLine({0.1f, -0.35f}, {0.9f, 0.045f}, 0, true),
          SignLine({-0.32f, 0.26f}, {0.28f, 0.09f}),
          SignLine({-0.36f, 0.04f}, {0.22f, 0.09f}),
          SignLine({-0.34f, -0.18f}, {0.22f, 0.09f})};
}

Signs Ticket() {
  // The notches sit on the left and right edges at 0.49, so half of each disc bites into the card.
  return {{SquareOutline(0.06f, 0.1f), {}, {0.98f, 0.62f}},
          SignDot({-0.49f, 0}, 0.24f, true),
          SignDot({0.49f, 0}, 0.24f, true),
          {StarOutline(), {}, {0.42f, 0.42f}, 0, true}};
}

}  // namespace

void DeclareCatchSigns(Engine::AssetStore& assets) {
  // Only the first entry spells out std::pair: the list takes its type from it, and the braces
  // after it convert.
  for (const auto& [name, stamps] : {std::pair("snowflake", Snowflake()),
                                     {"sun", Sun()},
                                     {"basket", Basket()},
                                     {"boot", Boot()},
                                     {"ticket", Ticket()}}) {
    const auto painted = PaintToyPicture(stamps);
    assets.Declare<Engine::Sprite>(std::string("catch/") + name, [&](Engine::Sprite& sprite) {
      sprite.texture = painted->texture;
      sprite.rect = painted->rect;
    });
  }
}

}  // namespace Kelbo::Scenes
