#include "Scenes/Catch/Models.h"

namespace Kelbo::Scenes {
namespace {

using Shapes = std::vector<ToyShape>;

constexpr auto Wood = "#C98A55", DarkWood = "#9A633C", Cream = "#FFF1CF", Red = "#F4645F", Gold = "#FFC83D",
               Steel = "#D3DBEA", Dark = "#5B5878", Teal = "#3FBFB2", Ink = "#3A3348";

Shapes operator+(Shapes shapes, const Shapes& more) {
  shapes.insert(shapes.end(), more.begin(), more.end());
  return shapes;
}

// A layer of a boat, whose bow is at the right.
ToyShape Planks(const char* paint, const Engine::Vector3& at, const Engine::Vector3& size, float top) {
  ToyShape planks = Tube(paint, at, size, .04f).Top(top);
  planks.outline = {{.5f, 0},      {.4f, .16f},   {.24f, .32f},  {.02f, .44f}, {-.2f, .46f},
                    {-.4f, .4f},   {-.5f, .26f},  {-.5f, -.26f}, {-.4f, -.4f}, {-.2f, -.46f},
                    {.02f, -.44f}, {.24f, -.32f}, {.4f, -.16f}};
  return planks;
}

// It flies.
Shapes Hull() {
  return {Planks(Wood, {0, .68f, 0}, {2.4f, .8f, 1.1f}, 1.4f),
          Planks(DarkWood, {0, 1.1f, 0}, {3.5f, .16f, 1.64f}, 1),
          Planks("#E2B07A", {-.04f, 1.17f, 0}, {3.15f, .08f, 1.36f}, 1),
          Planks(Teal, {0, .82f, 0}, {3.14f, .12f, 1.47f}, 1.03f),
          Tube(Gold, {.55f, .72f, -.68f}, {.34f, .1f, .34f}, .03f, 12).Turn(80, 0, 0),
          Ball("#8FD3F4", {.55f, .72f, -.72f}, {.25f, .25f, .08f}, 10),
          Tube(Gold, {-.35f, .72f, -.73f}, {.34f, .1f, .34f}, .03f, 12).Turn(80, 0, 0),
          Ball("#8FD3F4", {-.35f, .72f, -.77f}, {.25f, .25f, .08f}, 10),
          Ball(Gold, {1.72f, 1.2f, 0}, {.3f, .3f, .3f}, 10),
          Tube(DarkWood, {-1, .14f, 0}, {.2f, .4f, 1.1f}, .04f, 8),
          Tube(DarkWood, {1, .14f, 0}, {.2f, .4f, 1.1f}, .04f, 8)};
}

Shapes Mast(float height) {
  return {Tube(DarkWood, {.1f, 1.1f + height / 2, 0}, {.15f, height, .15f}, .02f, 8)};
}

Shapes Sail() {
  return {Box(Cream, {.1f, 2.35f, -.12f}, {1.75f, 1.25f, .14f}, .07f),
          Plate(Red, StarOutline(), {.1f, 2.36f, -.22f}, {.78f, .78f, .08f}, .02f),
          Tube(DarkWood, {.1f, 3, -.08f}, {.11f, 2, .11f}, .02f, 8).Turn(0, 0, 90),
          Plate(Red, TriangleOutline(), {.42f, 3.4f, 0}, {.36f, .55f, .06f}, .01f).Turn(0, 0, -90)};
}

Shapes Engine() {
  return {Tube(Steel, {-1.45f, 1.4f, 0}, {.62f, .8f, .62f}, .08f, 14).Turn(0, 0, 90),
          Tube(Teal, {-1.4f, 1.4f, 0}, {.68f, .2f, .68f}, .04f, 14).Turn(0, 0, 90),
          Ball(Red, {-1.92f, 1.4f, 0}, {.24f, .24f, .24f}, 8),
          Box(Gold, {-1.9f, 1.4f, 0}, {.08f, 1.25f, .2f}, .03f),
          Box(Gold, {-1.9f, 1.4f, 0}, {.08f, .2f, 1.25f}, .03f),
          Tube(Dark, {-1.2f, 1.95f, 0}, {.2f, .5f, .2f}, .04f, 8)};
}

// What has been mended shows on her, whatever her level: each part at its place, a second
// time with gold.
Shapes Jib(const char* cloth) {
  return {Plate(cloth, TriangleOutline(), {1, 1.9f, -.3f}, {.95f, 1.3f, .08f}, .02f).Turn(0, 0, -8),
          Tube(DarkWood, {.62f, 1.9f, -.26f}, {.08f, 1.6f, .08f}, .01f, 6)};
}
// On top of the mast.
Shapes SmallCrown() {
  Shapes crown = {Tube(Gold, {.1f, 3.48f, -.1f}, {.5f, .18f, .5f}, .02f, 14)};
  for (const float x : {-.08f, .1f, .28f}) {
    crown.push_back(Tube(Gold, {x, 3.64f, -.25f}, {.15f, .24f, .12f}, .01f, 8).Top(.1f));
    crown.push_back(Ball(Red, {x, 3.77f, -.25f}, {.09f, .09f, .09f}, 8));
  }
  return crown;
}
Shapes SmallEngine(const char* metal) {
  return {Tube(metal, {-1.35f, 1.4f, -.2f}, {.5f, .66f, .5f}, .08f, 14).Turn(0, 0, 90),
          Tube(Teal, {-1.3f, 1.4f, -.2f}, {.56f, .16f, .56f}, .04f, 14).Turn(0, 0, 90),
          Ball(Red, {-1.76f, 1.4f, -.2f}, {.22f, .22f, .22f}, 8),
          Box(Gold, {-1.74f, 1.4f, -.2f}, {.07f, 1.05f, .17f}, .03f).Turn(40, 0, 0),
          Tube(Dark, {-1.15f, 1.85f, -.2f}, {.16f, .42f, .16f}, .04f, 8)};
}
Shapes Patches(const char* paint) {
  Shapes patches = {Box(paint, {1, .6f, -.7f}, {.66f, .2f, .08f}, .03f),
                    Box("#E2B07A", {.98f, .8f, -.74f}, {.7f, .18f, .08f}, .03f)};
  for (const float x : {.74f, 1.26f})
    for (const float y : {.6f, .8f}) patches.push_back(Ball(Gold, {x, y, -.8f}, {.08f, .08f, .06f}, 6));
  return patches;
}
Shapes Rudder(const char* paint) {
  return {Box(paint, {-1.82f, .62f, -.1f}, {.5f, .8f, .12f}, .05f),
          Box(paint, {-1.95f, .36f, -.1f}, {.5f, .4f, .12f}, .05f),
          Tube(DarkWood, {-1.6f, .95f, -.1f}, {.12f, .8f, .12f}, .02f, 8)};
}
Shapes Lantern(const char* paint) {
  return {Tube(DarkWood, {1.5f, 1.6f, -.1f}, {.09f, .9f, .09f}, .01f, 6),
          Tube(paint, {1.5f, 2.02f, -.1f}, {.32f, .07f, .32f}, .02f, 10),
          Ball("#FFE58A", {1.5f, 2.2f, -.1f}, {.28f, .32f, .28f}, 10),
          Tube(paint, {1.5f, 2.42f, -.1f}, {.34f, .14f, .34f}, .02f, 10).Top(.2f)};
}
Shapes Compass(const char* paint) {
  return {Tube(DarkWood, {-.45f, 1.34f, -.4f}, {.2f, .36f, .2f}, .03f, 8),
          Tube(paint, {-.45f, 1.56f, -.42f}, {.38f, .1f, .38f}, .03f, 14).Turn(-50, 0, 0),
          Tube(Cream, {-.45f, 1.58f, -.47f}, {.29f, .05f, .29f}, .01f, 14).Turn(-50, 0, 0),
          Box(Red, {-.45f, 1.6f, -.51f}, {.05f, .2f, .04f}, .01f).Turn(-50, 0, 30)};
}
Shapes Runners(const char* paint) {
  return {Tube(paint, {0, .06f, -.85f}, {.16f, 3.3f, .16f}, .04f, 8).Turn(0, 0, 90),
          Tube(paint, {1.74f, .2f, -.85f}, {.15f, .45f, .15f}, .04f, 8).Turn(0, 0, -40)};
}
Shapes Stove(const char* paint) {
  return {Box(paint, {-.8f, 1.45f, -.3f}, {.6f, .55f, .45f}, .05f),
          Ball("#FF8A3D", {-.8f, 1.42f, -.54f}, {.3f, .26f, .08f}, 10),
          Tube(Dark, {-.95f, 1.95f, -.25f}, {.16f, .6f, .16f}, .03f, 8)};
}
Shapes Prism(const char* paint) {
  return {Tube(DarkWood, {1.3f, 1.3f, -.1f}, {.3f, .3f, .3f}, .03f, 8),
          Ball(paint, {1.3f, 1.8f, -.1f}, {.42f, .8f, .4f}, 6).Turn(0, 30, 8).Facets()};
}

Shapes Picnic() {
  Shapes picnic = {Box("#F4645F", {0, .02f, 0}, {2, .04f, 1.4f}, .02f)};
  for (const float x : {-.75f, -.25f, .25f, .75f})
    picnic.push_back(Box(Cream, {x, .03f, 0}, {.22f, .05f, 1.4f}, .01f));
  const Shapes cake = {Tube(Cream, {0, .08f, 0}, {.95f, .06f, .95f}, .02f, 18),
                       Tube(Wood, {0, .25f, 0}, {.74f, .3f, .74f}, .04f, 18),
                       Tube("#FF9AC4", {0, .42f, 0}, {.78f, .12f, .78f}, .05f, 18),
                       Ball(Red, {0, .56f, 0}, {.18f, .18f, .18f}, 8),
                       Ball(Red, {-.24f, .52f, -.12f}, {.13f, .13f, .13f}, 8),
                       Ball(Red, {.24f, .52f, -.12f}, {.13f, .13f, .13f}, 8)};
  return picnic + cake;
}

Shapes Wreck() {
  return {Box(DarkWood, {-.75f, 1.25f, -.2f}, {.8f, .1f, .2f}, .02f).Turn(0, 0, 28),
          Box(Wood, {-.6f, .55f, -.76f}, {.7f, .2f, .08f}, .02f).Turn(0, 0, -14),
          Box(Ink, {1, .6f, -.6f}, {.42f, .34f, .1f}, .06f).Turn(0, 0, 20),
          Tube(DarkWood, {1.15f, .13f, -.95f}, {.14f, 1.1f, .14f}, .02f, 8).Turn(0, 20, 90)};
}

ToyShape Log(float x, float y, float z) {
  return Tube(Wood, {x, y, z}, {.36f, 1.2f, .36f}, .04f, 12).Turn(0, 0, 90);
}
ToyShape Cut(float y, float z) {
  return Tube(Cream, {.6f, y, z}, {.27f, .04f, .27f}, .01f, 12).Turn(0, 0, 90);
}

Shapes Cog(float x, float y, float size, const char* color) {
  return {Plate(color, StarOutline(9, .76f), {x, y, -.1f}, {size, size, .22f}, .04f),
          Tube(Dark, {x, y, -.2f}, {size * .3f, .1f, size * .3f}, .02f, 10).Turn(90, 0, 0)};
}

// ---- Buildings

Shapes House(const char* wall, const char* roof, float width) {
  return {Box("#B9B3A6", {0, .12f, 0}, {width + .3f, .24f, 1.5f}, .05f),
          Box(wall, {0, .75f, 0}, {width, 1.1f, 1.2f}, .06f),
          Box(roof, {0, 1.52f, -.32f}, {width + .4f, .14f, 1}, .04f).Turn(-34, 0, 0),
          Box(roof, {0, 1.52f, .32f}, {width + .4f, .14f, 1}, .04f).Turn(34, 0, 0),
          Box(DarkWood, {-width * .22f, .6f, -.62f}, {.46f, .8f, .08f}, .03f),
          Ball(Gold, {-width * .22f + .13f, .6f, -.69f}, {.08f, .08f, .08f}, 8)};
}

Shapes Sawmill() {
  return House(Wood, Red, 1.9f) +
         Shapes{Plate(Steel, StarOutline(14, .84f), {.45f, .85f, -.72f}, {.8f, .8f, .06f}, .01f),
                Tube(Dark, {.45f, .85f, -.78f}, {.18f, .08f, .18f}, .02f, 10).Turn(90, 0, 0),
                Tube(Wood, {1.2f, .2f, -.5f}, {.32f, .9f, .32f}, .03f, 10).Turn(90, 0, 0),
                Tube(Wood, {1.2f, .48f, -.5f}, {.3f, .9f, .3f}, .03f, 10).Turn(90, 0, 0)};
}

Shapes Workshop() {
  return House(Cream, Teal, 1.8f) + Cog(.5f, .9f, .62f, Steel) +
         Shapes{Tube("#8A93AC", {.62f, 1.9f, .2f}, {.34f, 1, .34f}, .04f, 12),
                Tube(Dark, {.62f, 2.42f, .2f}, {.42f, .14f, .42f}, .03f, 12),
                Ball("#F3F5FA", {.7f, 2.72f, .2f}, {.36f, .3f, .3f}, 10)};
}

// A large game console with a screen and a stick.
Shapes Arcade() {
  return {Box("#7F5BF0", {0, 1.05f, .1f}, {1.7f, 2.1f, 1}, .16f),
          Box("#FFC83D", {0, 2.1f, -.1f}, {1.8f, .42f, 1.1f}, .12f),
          Plate(Red, StarOutline(), {0, 2.12f, -.7f}, {.36f, .36f, .08f}, .02f),
          Box(Ink, {0, 1.42f, -.4f}, {1.36f, .9f, .12f}, .08f),
          Box("#8FE3D2", {0, 1.42f, -.46f}, {1.16f, .7f, .06f}, .05f),
          Ball("#F4645F", {-.2f, 1.4f, -.52f}, {.3f, .3f, .06f}, 12),
          Box("#6CC364", {.06f, 1.2f, -.5f}, {1, .16f, .05f}, .02f),
          Box("#5C3FC0", {0, .72f, -.62f}, {1.6f, .2f, .66f}, .08f),
          Tube(Dark, {-.42f, .95f, -.66f}, {.08f, .34f, .08f}, .01f, 8),
          Ball(Red, {-.42f, 1.14f, -.66f}, {.24f, .24f, .24f}, 10),
          Dome(Gold, {.22f, .82f, -.7f}, {.22f, .12f, .22f}, 10),
          Dome(Teal, {.52f, .82f, -.6f}, {.22f, .12f, .22f}, 10)};
}

Shapes BuildingSite() {
  Shapes site = {Box("#B9B3A6", {0, .08f, 0}, {2.2f, .16f, 1.4f}, .05f),
                 Box(Wood, {.1f, .26f, -.2f}, {1.2f, .1f, .24f}, .02f).Turn(0, 12, 0),
                 Box("#BE7F4B", {.15f, .36f, -.15f}, {1.1f, .1f, .24f}, .02f).Turn(0, -8, 0)};
  for (const float x : {-.95f, .95f})
    for (const float z : {-.55f, .55f})
      site.push_back(Tube(DarkWood, {x, .6f, z}, {.13f, 1.1f, .13f}, .02f, 8));
  return site + Shapes{Box(Gold, {0, 1.02f, -.58f}, {2.1f, .13f, .06f}, .02f)};
}

// A hill with a way in.
Shapes Burrow() {
  Shapes hill = {Dome("#7BA05B", {0, .5f, .3f}, {2.6f, 1.9f, 1.9f}, 18),
                 Ball(Ink, {0, .48f, -.52f}, {1, 1.1f, .5f}, 14),
                 Box(DarkWood, {0, 1.05f, -.78f}, {1.3f, .17f, .2f}, .04f),
                 Ball("#B9B3A6", {-1, .14f, -.7f}, {.5f, .34f, .4f}, 8),
                 Ball("#A9A294", {1.05f, .12f, -.6f}, {.4f, .3f, .36f}, 8),
                 Ball("#FFE58A", {-.18f, .5f, -.8f}, {.12f, .16f, .06f}, 8),
                 Ball("#FFE58A", {.18f, .5f, -.8f}, {.12f, .16f, .06f}, 8)};
  for (const float x : {-.56f, .56f})
    hill.push_back(Tube(DarkWood, {x, .5f, -.78f}, {.16f, 1, .16f}, .03f, 8));
  return hill;
}

// With a ribbon around it.
Shapes Present() {
  return {Box("#8E5BC9", {0, .5f, 0}, {1.3f, 1, 1.1f}, .08f),
          Box("#A57BD9", {0, 1.06f, 0}, {1.44f, .26f, 1.24f}, .06f),
          Box(Gold, {0, .6f, -.58f}, {.26f, 1.22f, .12f}, .02f),
          Box(Gold, {0, 1.2f, 0}, {.26f, .06f, 1.26f}, .02f),
          Ball(Gold, {-.26f, 1.36f, -.1f}, {.46f, .3f, .24f}, 10),
          Ball(Gold, {.26f, 1.36f, -.1f}, {.46f, .3f, .24f}, 10),
          Ball("#FFF1CF", {0, 1.32f, -.18f}, {.2f, .2f, .2f}, 8)};
}

Shapes Crown() {
  Shapes crown = {Tube(Gold, {0, .2f, 0}, {.9f, .3f, .9f}, .03f, 16),
                  Ball(Red, {0, .2f, -.46f}, {.16f, .2f, .08f}, 8)};
  for (const float x : {-.36f, 0.f, .36f}) {
    const float z = x == 0 ? -.4f : -.2f;
    crown.push_back(Tube(Gold, {x, .48f, z}, {.24f, .4f, .2f}, .02f, 8).Top(.1f));
    crown.push_back(Ball("#FFF1CF", {x, .7f, z}, {.13f, .13f, .13f}, 8));
  }
  return crown;
}

// Rises out of the sea, and bends to the left.
Shapes LongTentacle() {
  Shapes arm;
  constexpr int rings = 18;
  for (int i = 0; i < rings; ++i) {
    const float share = float(i) / (rings - 1), size = .95f - .65f * share;
    const Engine::Vector3 at(.5f * std::sin(share * 3.4f) - .5f * share * share, .2f + 2.7f * share, 0);
    arm.push_back(Ball("#8E5BC9", at, {size, size * .9f, size}, 12));
    if (i % 2 == 0) continue;
    const Engine::Vector3 sucker = at + Engine::Vector3(-size * .28f, 0, -size * .42f);
    arm.push_back(Ball("#F5C6E8", sucker, {size * .34f, size * .34f, size * .14f}, 8));
  }
  return arm;
}

// ---- Of the further islands

Shapes Boulder(const char* stone, const char* vein) {
  return {Ball(stone, {0, .34f, 0}, {1, .78f, .84f}, 8).Turn(0, 20, 0).Top(.85f).Facets(),
          Ball(stone, {.46f, .18f, -.2f}, {.46f, .4f, .42f}, 7).Facets(),
          Ball(vein, {-.12f, .5f, -.32f}, {.2f, .16f, .14f}, 6).Facets(),
          Ball(vein, {.2f, .32f, -.38f}, {.14f, .14f, .12f}, 6).Facets()};
}

ToyShape Shard(const char* paint, const Engine::Vector3& at, float height, float lean) {
  return Ball(paint, at, {height * .42f, height, height * .4f}, 6).Top(.5f).Turn(0, 30, lean).Facets();
}

Shapes Crystals(const char* paint, const char* light) {
  return {Shard(paint, {0, .55f, 0}, 1.2f, 0), Shard(paint, {.36f, .34f, -.08f}, .8f, -22),
          Shard(paint, {-.36f, .36f, -.04f}, .86f, 20), Shard(light, {.1f, .24f, -.34f}, .5f, -8),
          Shard(light, {-.22f, .2f, -.36f}, .4f, 14)};
}

Shapes Mint() {
  return House("#F0DDB4", "#E07A4B", 1.9f) +
         Shapes{Tube(Gold, {.42f, .85f, -.7f}, {.72f, .12f, .72f}, .03f, 16).Turn(90, 0, 0),
                Plate("#FFE58A", StarOutline(), {.42f, .85f, -.8f}, {.4f, .4f, .06f}, .02f),
                Tube(Gold, {1.2f, .1f, -.55f}, {.46f, .16f, .46f}, .03f, 12),
                Tube("#FFE58A", {1.22f, .26f, -.55f}, {.46f, .14f, .46f}, .03f, 12),
                Tube(Gold, {1.18f, .41f, -.53f}, {.46f, .14f, .46f}, .03f, 12)};
}

Shapes Quarry() {
  return Boulder("#A9A3B8", "#8F88A0") +
         Shapes{Ball("#B9B3C6", {-.8f, .4f, .3f}, {1, .95f, .8f}, 8).Top(.8f).Facets(),
                Tube(DarkWood, {.7f, 1, .2f}, {.15f, 2, .15f}, .02f, 8),
                Tube(Wood, {.25f, 1.9f, .2f}, {.13f, 1.5f, .13f}, .02f, 8).Turn(0, 0, 78),
                Tube(Cream, {-.4f, 1.5f, .2f}, {.04f, .6f, .04f}, 0, 6),
                Box(Wood, {-.4f, 1.14f, .2f}, {.5f, .3f, .4f}, .04f),
                Ball("#A9A3B8", {-.4f, 1.3f, .2f}, {.36f, .26f, .3f}, 7).Facets()};
}

Shapes Forge() {
  return House("#8A93AC", "#5B5878", 1.8f) +
         Shapes{Ball("#FF8A3D", {.46f, .62f, -.6f}, {.6f, .6f, .2f}, 12),
                Ball("#FFE58A", {.46f, .56f, -.68f}, {.36f, .4f, .14f}, 10),
                Tube("#6B6F92", {.6f, 1.95f, .2f}, {.42f, 1.1f, .42f}, .04f, 12),
                Ball("#FFB23E", {.6f, 2.56f, .2f}, {.3f, .24f, .3f}, 8),
                Box(Dark, {1.28f, .3f, -.5f}, {.5f, .2f, .3f}, .04f),
                Tube(Dark, {1.28f, .12f, -.5f}, {.2f, .24f, .2f}, .03f, 8)};
}

// Made of snow, with smoke.
Shapes Igloo() {
  Shapes home = {Dome("#F4F9FF", {0, .55f, .2f}, {2.3f, 1.6f, 1.9f}, 18),
                 Tube("#E3EEFA", {0, .42f, -.72f}, {1.05f, .7f, .9f}, .1f, 14).Turn(90, 0, 0),
                 Ball(Ink, {0, .4f, -1.08f}, {.66f, .66f, .2f}, 12)};
  for (const float x : {-.7f, .7f}) home.push_back(Ball("#FFE58A", {x, .75f, -.62f}, {.26f, .26f, .12f}, 10));
  return home;
}

// ---- What gives an island its character

Shapes Tent() {
  return {Tube("#F4645F", {0, .8f, .2f}, {2.1f, 1.6f, 1.9f}, .04f, 4).Top(.06f).Turn(0, 45, 0),
          Tube("#FFF1CF", {0, .5f, -.16f}, {1.1f, 1, 1.5f}, .02f, 4).Top(.05f).Turn(0, 45, 0),
          Tube(Ink, {0, .4f, -.28f}, {.8f, .8f, 1.4f}, .02f, 4).Top(.05f).Turn(0, 45, 0),
          Tube(DarkWood, {0, 1.7f, .2f}, {.08f, .4f, .08f}, .01f, 6),
          Plate(Gold, TriangleOutline(), {.18f, 1.8f, .2f}, {.24f, .34f, .05f}, .01f).Turn(0, 0, -90)};
}

Shapes Fire() {
  Shapes fire = {Ball("#FF8A3D", {0, .36f, 0}, {.5f, .7f, .44f}, 8).Top(.4f),
                 Ball("#FFE58A", {0, .3f, -.12f}, {.3f, .44f, .3f}, 8)};
  for (const float turn : {0.f, 60.f, 120.f})
    fire.push_back(Tube(DarkWood, {0, .1f, 0}, {.15f, .95f, .15f}, .02f, 6).Turn(90, turn, 0));
  for (int i = 0; i < 7; ++i) {
    const float angle = float(i) * .9f;
    fire.push_back(
        Ball("#A9A3B8", {std::cos(angle) * .6f, .08f, std::sin(angle) * .6f}, {.24f, .18f, .22f}, 6));
  }
  return fire;
}

Shapes Sandcastle() {
  constexpr auto sand = "#EBCB8B", dark = "#D4AE6C";
  Shapes castle = {Tube(dark, {0, .1f, 0}, {2, .2f, 1.5f}, .06f, 14),
                   Box(sand, {0, .42f, .1f}, {1.2f, .6f, .8f}, .05f),
                   Ball(Ink, {0, .3f, -.32f}, {.3f, .5f, .1f}, 8),
                   Plate(Red, TriangleOutline(), {.2f, 1.62f, .1f}, {.26f, .34f, .05f}, .01f).Turn(0, 0, -90),
                   Tube(DarkWood, {.04f, 1.4f, .1f}, {.06f, .7f, .06f}, .01f, 6),
                   Tube(sand, {0, .86f, .1f}, {.5f, .5f, .5f}, .03f, 10)};
  for (const float x : {-.64f, .64f}) {
    castle.push_back(Tube(sand, {x, .5f, -.1f}, {.5f, .8f, .5f}, .03f, 10).Top(.85f));
    castle.push_back(Tube(dark, {x, .98f, -.1f}, {.5f, .26f, .5f}, .02f, 10).Top(.05f));
  }
  return castle;
}

Shapes Starfish() {
  return {Plate("#FF8FB8", StarOutline(5, .5f), {0, .08f, 0}, {.7f, .7f, .16f}, .05f).Turn(80, 0, 0),
          Ball("#FFD9E6", {0, .16f, 0}, {.12f, .08f, .12f}, 6)};
}

// Somebody piles them up.
Shapes Cairn() {
  const char* stones[] = {"#A9A3B8", "#B9B3C6", "#9C95AC", "#C6C0D4", "#A9A3B8"};
  Shapes pile;
  float height = 0, size = 1.1f;
  for (int i = 0; i < 5; ++i, size *= .78f) {
    const float thick = size * .42f;
    pile.push_back(Ball(stones[i], {(i % 2 ? .07f : -.05f), height + thick / 2, 0},
                        {size, thick * 1.25f, size * .85f}, 8)
                       .Turn(0, float(i) * 40, i % 2 ? 4 : -4));
    height += thick;
  }
  return pile;
}

// With a rod that somebody has forgotten.
Shapes IceHole() {
  return {Tube("#F4FBFF", {0, .05f, 0}, {1.6f, .12f, 1.3f}, .05f, 16),
          Tube("#3E6FA8", {0, .1f, 0}, {1.2f, .06f, .94f}, .01f, 16),
          Ball("#7FB2E0", {-.2f, .13f, .08f}, {.44f, .02f, .16f}, 8),
          Tube(DarkWood, {.72f, .5f, -.1f}, {.07f, 1.3f, .07f}, .01f, 6).Turn(0, 0, 34),
          Tube(Cream, {.34f, .6f, -.1f}, {.02f, .95f, .02f}, 0, 4),
          Ball(Red, {.34f, .16f, -.1f}, {.14f, .14f, .14f}, 8),
          Tube("#8A93AC", {-.95f, .2f, .1f}, {.4f, .4f, .4f}, .03f, 10).Top(1.2f),
          Ball("#F2A65A", {-.95f, .42f, .1f}, {.3f, .14f, .14f}, 8)};
}

Shapes Vent() {
  return {Tube("#5E4A54", {0, .36f, 0}, {1.5f, .72f, 1.3f}, .08f, 9).Top(.46f).Facets(),
          Ball("#FF8A3D", {0, .72f, 0}, {.6f, .16f, .5f}, 10),
          Ball("#FFE58A", {0, .77f, 0}, {.36f, .1f, .3f}, 8),
          Tube("#FF8A3D", {.26f, .42f, -.44f}, {.13f, .56f, .08f}, .02f, 6).Turn(-32, 0, -14),
          Tube("#FFB23E", {-.2f, .3f, -.54f}, {.1f, .4f, .08f}, .02f, 6).Turn(-32, 0, 10),
          Ball("#6E5864", {.76f, .14f, -.2f}, {.4f, .3f, .36f}, 7).Facets()};
}

Shapes GlowCaps() {
  Shapes caps;
  const Engine::Vector3 places[] = {{0, 1.15f, 0}, {.5f, .66f, -.1f}, {-.46f, .5f, -.16f}};
  for (const Engine::Vector3& at : places) {
    const float size = .34f + at.y * .5f;
    caps.push_back(Tube("#E9D8FF", {at.x, at.y / 2, at.z}, {size * .24f, at.y, size * .24f}, .02f, 8));
    caps.push_back(Dome("#46D6C4", at, {size, size * .62f, size}, 12));
    caps.push_back(
        Ball("#D8FFF4", {at.x - size * .16f, at.y + size * .34f, at.z - size * .28f}, {.13f, .11f, .07f}, 6));
    caps.push_back(
        Ball("#D8FFF4", {at.x + size * .2f, at.y + size * .24f, at.z - size * .32f}, {.1f, .09f, .06f}, 6));
  }
  return caps;
}

// What the ship has lost.
Shapes LostLantern() {
  return {Tube(Dark, {0, .1f, 0}, {.62f, .18f, .62f}, .04f, 12),
          Ball("#FFE58A", {0, .46f, 0}, {.5f, .6f, .5f}, 12),
          Tube(Gold, {0, .82f, 0}, {.62f, .24f, .62f}, .04f, 12).Top(.4f),
          Hoop(Gold, {0, 1, 0}, {.34f, .07f, .34f}, .16f, 12).Turn(90, 0, 0)};
}
Shapes LostRunner() {
  return {Tube(Red, {-.1f, .16f, 0}, {.17f, 1.3f, .17f}, .04f, 8).Turn(0, 0, 90),
          Tube(Red, {.66f, .32f, 0}, {.16f, .5f, .16f}, .04f, 8).Turn(0, 0, -40),
          Tube(Steel, {-.4f, .36f, 0}, {.1f, .4f, .1f}, .02f, 8),
          Tube(Steel, {.2f, .36f, 0}, {.1f, .4f, .1f}, .02f, 8),
          Ball("#D8F2FF", {-.2f, .1f, -.1f}, {1.1f, .2f, .5f}, 8)};
}

// On three legs, and it points out to sea.
Shapes Spyglass() {
  Shapes glass = {Tube(Gold, {0, 1.25f, 0}, {.28f, .7f, .28f}, .03f, 12).Top(1.25f).Turn(62, 0, 0),
                  Tube(DarkWood, {0, 1.46f, .42f}, {.22f, .5f, .22f}, .03f, 12).Turn(62, 0, 0),
                  Ball("#8FD3F4", {0, 1.06f, -.38f}, {.28f, .28f, .1f}, 10),
                  Ball(DarkWood, {0, 1.02f, 0}, {.24f, .24f, .24f}, 8)};
  for (const float turn : {0.f, 120.f, 240.f})
    glass.push_back(Tube(Wood,
                         {.22f * std::sin(turn * Engine::RadiansPerDegree), .5f,
                          .22f * std::cos(turn * Engine::RadiansPerDegree)},
                         {.1f, 1.05f, .1f}, .02f, 6)
                        .Turn(-24, turn, 0));
  return glass;
}

Shapes Thorns() {
  Shapes thorns;
  for (int i = 0; i < 5; ++i) {
    const float angle = float(i) * 1.26f;
    const Engine::Vector3 at(std::cos(angle) * .34f, .26f, std::sin(angle) * .3f);
    thorns.push_back(Hoop("#5B6B3A", at, {.62f, .1f, .62f}, .14f, 12).Turn(70, float(i) * 72, 20));
    for (int spike = 0; spike < 4; ++spike)
      thorns.push_back(Tube("#F4645F", at + Engine::Vector3(0, .1f + float(spike % 2) * .14f, -.06f),
                            {.09f, .34f, .09f}, .01f, 5)
                           .Top(.05f)
                           .Turn(float(spike) * 35 - 50, float(i) * 72, float(spike) * 40 - 60));
  }
  return thorns;
}

Shapes Stump() {
  return {Tube(DarkWood, {0, .3f, 0}, {1, .6f, .9f}, .05f, 12).Top(.86f),
          Tube(Cream, {0, .61f, 0}, {.76f, .04f, .68f}, .01f, 12),
          Tube(Wood, {0, .63f, 0}, {.44f, .03f, .4f}, .01f, 12),
          Ball(DarkWood, {.46f, .12f, -.2f}, {.5f, .26f, .3f}, 8),
          Ball(DarkWood, {-.44f, .12f, -.16f}, {.44f, .24f, .3f}, 8),
          Ball("#6FB35F", {-.3f, .5f, -.36f}, {.36f, .26f, .14f}, 8),
          Dome(Red, {.36f, .5f, -.42f}, {.26f, .16f, .26f}, 10)};
}

}  // namespace

std::vector<CatchModel> DescribeCatchModels() {
  const auto make = [](const char* key, const char* title, Shapes shapes, float frame) {
    return CatchModel{{key, title, {}, std::move(shapes)}, frame};
  };
  return {
      make("ship-0", "Wreck", Hull() + Wreck() + Mast(.7f), 4.6f),
      make("ship-1", "Ship with a sail", Hull() + Mast(2.3f) + Sail(), 4.6f),
      make("ship-2", "Ship with sail and engine", Hull() + Mast(2.3f) + Sail() + Engine(), 4.6f),
      make("part-sail-1", "Small sail", Jib(Cream), 4.6f),
      make("part-sail-2", "Golden sail", Jib(Gold) + SmallCrown(), 4.6f),
      make("part-engine-1", "Engine", SmallEngine(Steel), 4.6f),
      make("part-engine-2", "Golden engine", SmallEngine(Gold), 4.6f),
      make("part-hull-1", "Patched hull", Patches(Wood), 4.6f),
      make("part-hull-2", "Golden patches", Patches(Gold), 4.6f),
      make("part-rudder-1", "Rudder", Rudder(Red), 4.6f),
      make("part-rudder-2", "Golden rudder", Rudder(Gold), 4.6f),
      make("part-lantern-1", "Lantern", Lantern(Dark), 4.6f),
      make("part-lantern-2", "Golden lantern", Lantern(Gold), 4.6f),
      make("part-compass-1", "Compass", Compass(Steel), 4.6f),
      make("part-compass-2", "Golden compass", Compass(Gold), 4.6f),
      make("part-runners-1", "Runners", Runners(Red), 4.6f),
      make("part-runners-2", "Golden runners", Runners(Gold), 4.6f),
      make("part-stove-1", "Stove", Stove(Dark), 4.6f),
      make("part-stove-2", "Golden stove", Stove(Gold), 4.6f),
      make("part-prism-1", "Prism", Prism("#9AD6FF"), 4.6f),
      make("part-prism-2", "Golden prism", Prism(Gold), 4.6f),
      make("picnic", "Picnic", Picnic(), 2.6f),
      make("logs", "Logs",
           {Log(0, .18f, -.2f), Log(0, .18f, .2f), Log(0, .5f, 0), Cut(.18f, -.2f), Cut(.18f, .2f),
            Cut(.5f, 0), Ball("#63BD6B", {-.5f, .12f, -.3f}, {.3f, .2f, .24f}, 8)},
           1.7f),
      make("scrap", "Scrap",
           Cog(-.3f, .42f, .8f, Steel) + Cog(.4f, .3f, .56f, Gold) +
               Shapes{Box("#8A93AC", {.05f, .16f, .25f}, {1.1f, .34f, .5f}, .06f),
                      Tube(Red, {.5f, .75f, .2f}, {.12f, .6f, .12f}, .02f, 8).Turn(0, 0, -24)},
           1.7f),
      make("plank", "Wood", {Log(0, .3f, 0), Cut(.3f, 0)}, 1.4f),
      make("cog", "Ship part", Cog(0, .42f, .8f, Steel), 1.2f),
      make("sawmill", "Sawmill", Sawmill(), 3.6f),
      make("workshop", "Workshop", Workshop(), 3.6f),
      make("machine", "Machine", Arcade(), 3.2f),
      make("boulder", "Boulder", Boulder("#A9A3B8", "#D3CCE2"), 1.7f),
      make("stone", "Stone", {Ball("#B9B3C6", {0, .28f, 0}, {.76f, .56f, .66f}, 8).Facets()}, 1.2f),
      make("crystals", "Crystals", Crystals("#7FC4F5", "#D8F2FF"), 1.7f),
      make("shard", "Crystal", {Shard("#9AD6FF", {0, .36f, 0}, .8f, 12)}, 1.2f),
      make("mint", "Mint", Mint(), 3.6f),
      make("quarry", "Quarry", Quarry(), 3.6f),
      make("forge", "Forge", Forge(), 3.6f),
      make("igloo", "Igloo", Igloo(), 3.4f),
      make("site", "Building site", BuildingSite(), 3),
      make("tent", "Tent", Tent(), 2.8f),
      make("fire", "Camp fire", Fire(), 1.7f),
      make("sandcastle", "Sandcastle", Sandcastle(), 2.8f),
      make("starfish", "Starfish", Starfish(), 1),
      make("cairn", "Cairn", Cairn(), 2.2f),
      make("ice-hole", "Hole in the ice", IceHole(), 2.6f),
      make("vent", "Vent", Vent(), 2.2f),
      make("glowcaps", "Glowing mushrooms", GlowCaps(), 2.2f),
      make("stump", "Stump", Stump(), 1.6f),
      make("spyglass", "Spyglass", Spyglass(), 2.2f),
      make("thorns", "Thorns", Thorns(), 1.7f),
      make("lantern", "Ship's lantern", LostLantern(), 1.5f),
      make("runner", "Ship's runner", LostRunner(), 1.7f),
      make("burrow", "Burrow", Burrow(), 3.4f),
      make("present", "Present", Present(), 2.6f),
      make("crown", "Crown", Crown(), 1.4f),
      make("tentacle", "Tentacle", LongTentacle(), 3.8f),
      make("gun", "Gun",
           {Tube(Teal, {.05f, .3f, 0}, {.3f, .62f, .3f}, .05f, 12).Turn(0, 0, 90),
            Tube(Gold, {.38f, .3f, 0}, {.38f, .12f, .38f}, .03f, 12).Turn(0, 0, 90),
            Ball(Red, {-.28f, .3f, 0}, {.34f, .34f, .34f}, 10),
            Box(Dark, {-.1f, .07f, 0}, {.14f, .26f, .14f}, .03f).Turn(0, 0, 14)},
           1),
      make("hook", "Hook",
           {Ball(Steel, {-.05f, .3f, 0}, {.26f, .26f, .26f}, 10),
            Tube(Steel, {.12f, .43f, 0}, {.1f, .32f, .1f}, .02f, 8).Turn(0, 0, -65),
            Tube(Steel, {.12f, .17f, 0}, {.1f, .32f, .1f}, .02f, 8).Turn(0, 0, -115),
            Ball(Steel, {.28f, .44f, 0}, {.12f, .2f, .12f}, 8).Turn(0, 0, 40),
            Ball(Steel, {.28f, .16f, 0}, {.12f, .2f, .12f}, 8).Turn(0, 0, -40)},
           .8f),
  };
}

}  // namespace Kelbo::Scenes
