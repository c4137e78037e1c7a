/*
 * Paints small pictures as coverage masks and describes the icons made with them. A stamp's
 * outline is scaled, turned and moved into pixel space, then cut into spans by horizontal lines,
 * and the spans add up to a share of cover for each pixel. The stamps are laid over each other in
 * list order, so a cutting stamp only removes what earlier ones left, and a later one can fill the
 * hole again. Describing the icons paints nothing; their stamps still have to go through the
 * painter.
 */
#include "Content/ToyPicture.h"

#include "Engine/Math/Functions.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

using Engine::Vector2;

namespace {

// Along a line the cover is exact, but from line to line it is only sampled, so a level edge can
// give no finer steps than a quarter.
constexpr int Lines = 4;  // for each row of pixels

// Size comes first, along the shape's own sides, then the turn, then the move, so a turned bar
// keeps its right angles. Adding 0.5 shifts the range from -0.5..0.5 to 0..1: an unturned stamp of
// size 1 in the middle puts its point (0.5, 0.5) at (64, 64) in a picture of 64.
ToyOutline Place(const ToyStamp& stamp, int size) {
  const float angle = stamp.turn * Engine::RadiansPerDegree, c = std::cos(angle), s = std::sin(angle);
  ToyOutline placed;
  for (const Vector2& point : stamp.outline) {
    const Vector2 p(point.x * stamp.size.x, point.y * stamp.size.y);
    placed.push_back({(stamp.at.x + p.x * c - p.y * s + 0.5f) * float(size),
                      (stamp.at.y + p.x * s + p.y * c + 0.5f) * float(size)});
  }
  return placed;
}

// Where the line enters and leaves the shape, from left to right.
std::vector<float> Crossings(const ToyOutline& outline, float y) {
  std::vector<float> crossings;
  for (size_t i = 0; i < outline.size(); ++i) {
    const Vector2 a = outline[i], b = outline[(i + 1) % outline.size()];
    // An end on the line counts as below it. A corner that the line touches is thus counted
    // consistently, the number of crossings stays even, and a level edge never gets to the
    // division by zero. From (0, 0) to (10, 20), y = 5 gives x = 2.5.
    if ((a.y <= y) != (b.y <= y)) crossings.push_back(a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y));
  }
  std::sort(crossings.begin(), crossings.end());
  return crossings;
}

// How much of each pixel the shape covers.
std::vector<float> Cover(const ToyOutline& outline, int size) {
  std::vector<float> covered(size_t(size) * size);
  for (int line = 0; line < size * Lines; ++line) {
    const auto crossings = Crossings(outline, (float(line) + 0.5f) / Lines);
    // Sorted crossings pair up as in and out, so the gap between two points of a star stays empty.
    // Writing i + 1 also covers an empty list, where size() - 1 would wrap around.
    for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
      // A stamp may hang over the border: a span wholly outside shrinks to nothing, and x stays
      // within the row.
      const float from = Engine::Clamp(crossings[i], 0, float(size)),
                  to = Engine::Clamp(crossings[i + 1], 0, float(size));
      // The first and last pixels count only by the part inside the span. From 2.25 to 4.5, pixel
      // 2 gets 0.75 / 4, pixel 3 gets 1 / 4 and pixel 4 gets 0.5 / 4.
      for (int x = int(from); x < size && float(x) < to; ++x)
        covered[size_t(line / Lines) * size + x] +=
            (std::min(to, float(x + 1)) - std::max(from, float(x))) / Lines;
    }
  }
  return covered;
}

ToyStamp Bar(Vector2 at, Vector2 size, float turn = 0, bool cuts = false) {
  // The corners are a quarter of the shorter side. They are divided by each side because the
  // outline is stretched by the size later: for 0.5 by 0.12 the cut is 0.03, passed as 0.06 and
  // 0.25, which becomes 0.03 both ways again.
  const float cut = std::min(size.x, size.y) * 0.25f;
  return {SquareOutline(cut / size.x, cut / size.y), at, size, turn, cuts};
}

ToyStamp Dot(Vector2 at, float size, bool cuts = false) {
  return {CircleOutline(28), at, {size, size}, 0, cuts};
}

}  // namespace

std::shared_ptr<Engine::Sprite> PaintToyPicture(std::span<const ToyStamp> stamps, int size) {
  // Starts out clear, so a cutting stamp at the head of the list has nothing to remove.
  std::vector<float> alpha(size_t(size) * size);
  for (const ToyStamp& stamp : stamps) {
    const auto covered = Cover(Place(stamp, size), size);
    // Taking the larger value keeps overlapping shapes from adding up at their soft edges. Cutting
    // scales what is there: 0.8 under a cover of 0.25 becomes 0.6.
    for (size_t i = 0; i < alpha.size(); ++i)
      alpha[i] = stamp.cuts ? alpha[i] * (1 - covered[i]) : std::max(alpha[i], covered[i]);
  }
  std::vector<Engine::Color32> pixels;
  // The quarters are sums of floats and may end a little above 1, which would not fit into a byte
  // after scaling.
  for (float a : alpha) pixels.push_back({255, 255, 255, uint8_t(Engine::Clamp01(a) * 255)});
  return std::make_shared<Engine::Sprite>(std::make_shared<Engine::Texture>(size, size, std::move(pixels)));
}

// The order of the stamps matters: the coin is a disc, a smaller hole, a disc inside that hole and
// a star cut out of it. Outlines written as bare points keep the size of 1 by 1, so those points
// are places in the picture.
std::vector<ToyIcon> DescribeToyIcons() {
  const ToyStamp head = Dot({0, .2f}, .42f);
  // The turn is counter-clockwise, so 90 makes the upward arrow point left and -90 makes it point
  // right.
  const auto arrow = [](float turn) { return ToyStamp{ArrowOutline(), {}, {.95f, .85f}, turn}; };
  return {
      {"heart", "Heart", {{HeartOutline(), {}, {.9f, .86f}}}},
      {"star", "Star", {{StarOutline(5, .52f), {0, -.03f}, {1, 1}}}},
      {"coin",
       "Coin",
       {Dot({}, .9f), Dot({}, .7f, true), Dot({}, .62f), {StarOutline(), {}, {.44f, .44f}, 0, true}}},
      {"gem",
       "Gem",
       {{{{0, -.45f}, {.47f, .12f}, {.27f, .4f}, {-.27f, .4f}, {-.47f, .12f}}, {}},
        Bar({0, .12f}, {1, .05f}, 0, true)}},
      {"key",
       "Key",
       {Dot({-.22f, 0}, .46f), Dot({-.22f, 0}, .2f, true), Bar({.18f, 0}, {.5f, .12f}),
        Bar({.36f, -.1f}, {.11f, .22f}), Bar({.2f, -.08f}, {.1f, .18f})}},
      {"crown",
       "Crown",
       {{{{-.38f, -.36f}, {.38f, -.36f}, {.47f, .26f}, {.2f, .02f}, {0, .38f}, {-.2f, .02f}, {-.47f, .26f}},
         {}},
        Bar({0, -.24f}, {1, .04f}, 0, true)}},
      {"trophy",
       "Trophy",
       {Dot({0, .14f}, .68f),
        Dot({0, .14f}, .5f, true),
        {{{-.26f, .42f}, {-.2f, 0}, {0, -.12f}, {.2f, 0}, {.26f, .42f}}, {}},
        Bar({0, -.2f}, {.12f, .3f}),
        Bar({0, -.36f}, {.5f, .14f})}},
      {"bolt", "Lightning", {{BoltOutline(), {}, {1, .95f}}}},
      {"flame",
       "Flame",
       {{DropOutline(), {0, .04f}, {.95f, .95f}}, {DropOutline(), {0, -.12f}, {.42f, .42f}, 0, true}}},
      {"drop", "Drop", {{DropOutline(), {0, .04f}, {.9f, .95f}}}},
      {"leaf", "Leaf", {{LeafOutline(), {}, {1.3f, 1}, -40}, Bar({-.04f, -.04f}, {.04f, .8f}, -40, true)}},
      {"flower", "Flower", {{FlowerOutline(), {}, {.95f, .95f}}, Dot({}, .26f, true)}},
      {"shield",
       "Shield",
       {{ShieldOutline(), {}, {1, .95f}}, {StarOutline(), {0, .06f}, {.42f, .42f}, 0, true}}},
      {"sword",
       "Sword",
       {{BladeOutline(), {.12f, .12f}, {.17f, .72f}, -45},
        Bar({-.17f, -.17f}, {.44f, .1f}, -45),
        Bar({-.29f, -.29f}, {.1f, .28f}, -45)}},
      {"bow",
       "Bow",
       {Dot({-.15f, 0}, .9f),
        Dot({-.24f, 0}, .84f, true),
        Bar({-.04f, 0}, {.05f, .84f}),
        {ArrowOutline(), {.1f, 0}, {.36f, .74f}, -90}}},
      {"wand", "Wand", {Bar({-.14f, -.14f}, {.1f, .62f}, -45), {StarOutline(), {.2f, .2f}, {.5f, .5f}}}},
      {"bomb",
       "Bomb",
       {Dot({-.05f, -.09f}, .72f),
        Bar({.22f, .22f}, {.2f, .16f}, -45),
        {StarOutline(6, .4f), {.36f, .36f}, {.26f, .26f}}}},
      {"jump", "Jump", {{ArrowOutline(), {0, .1f}, {.8f, .68f}}, Bar({0, -.36f}, {.7f, .13f})}},
      {"up", "Up", {arrow(0)}},
      {"left", "Left", {arrow(90)}},
      {"down", "Down", {arrow(180)}},
      {"right", "Right", {arrow(-90)}},
      {"play", "Play", {{TriangleOutline(), {.04f, 0}, {.85f, .8f}, -90}}},
      {"pause", "Pause", {Bar({-.19f, 0}, {.24f, .76f}), Bar({.19f, 0}, {.24f, .76f})}},
      {"plus", "Plus", {{CrossOutline(.3f), {}, {.85f, .85f}}}},
      {"cross", "Cross", {{CrossOutline(.26f), {}, {.98f, .98f}, 45}}},
      {"tick", "Tick", {Bar({-.2f, -.11f}, {.17f, .42f}, 45), Bar({.12f, .03f}, {.17f, .76f}, -40)}},
      {"hand",
       "Hand",
       {Dot({0, -.14f}, .5f), Bar({-.16f, .14f}, {.12f, .5f}), Bar({-.02f, .2f}, {.12f, .56f}),
        Bar({.12f, .15f}, {.12f, .5f}), Bar({.3f, -.05f}, {.13f, .42f}, -35)}},
      {"player",
       "Player",
       {head,
        {{{-.4f, -.44f}, {.4f, -.44f}, {.34f, -.12f}, {.16f, -.03f}, {-.16f, -.03f}, {-.34f, -.12f}}, {}}}},
      {"skull",
       "Skull",
       {Dot({0, .08f}, .78f), Bar({0, -.28f}, {.4f, .3f}), Dot({-.16f, .04f}, .2f, true),
        Dot({.16f, .04f}, .2f, true), Bar({-.07f, -.36f}, {.04f, .2f}, 0, true),
        Bar({.07f, -.36f}, {.04f, .2f}, 0, true)}},
      {"clock",
       "Clock",
       {Dot({}, .9f), Dot({}, .7f, true), Bar({0, .12f}, {.09f, .32f}), Bar({.1f, 0}, {.28f, .09f})}},
      {"flag", "Flag", {Bar({-.3f, 0}, {.1f, .92f}), {TriangleOutline(), {.07f, .18f}, {.52f, .66f}, -90}}},
      {"door", "Door", {Bar({0, 0}, {.56f, .9f}), Dot({.15f, 0}, .1f, true)}},
      {"gear", "Settings", {{StarOutline(9, .74f), {}, {.96f, .96f}}, Dot({}, .32f, true)}},
      {"sound",
       "Sound",
       {{{{-.42f, -.14f}, {-.25f, -.14f}, {0, -.36f}, {0, .36f}, {-.25f, .14f}, {-.42f, .14f}}, {}},
        Bar({.16f, 0}, {.09f, .3f}),
        Bar({.32f, 0}, {.09f, .54f})}},
      {"speech",
       "Speech",
       {{SquareOutline(.16f, .2f), {0, .09f}, {.92f, .66f}},
        {{{-.2f, -.18f}, {.06f, -.18f}, {-.24f, -.45f}}, {}}}},
  };
}

}  // namespace Kelbo
