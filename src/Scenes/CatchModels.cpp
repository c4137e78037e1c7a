/*
 * Describes the toy models of the catching game as lists of painted tubes, balls, boxes and
 * plates. Small functions return parts such as a hull, a mast or a cog, and the plus operator
 * joins them, so the three ships share one hull and differ in what is added to it.
 * DescribeCatchModels pairs each finished list with a key, a title and a frame number.
 */
#include "Scenes/CatchModels.h"

namespace Kelbo::Scenes {
namespace {

using Shapes = std::vector<ToyShape>;

constexpr auto Wood = "#C98A55", DarkWood = "#9A633C", Cream = "#FFF1CF", Red = "#F4645F", Gold = "#FFC83D",
               Steel = "#D3DBEA", Dark = "#5B5878", Teal = "#3FBFB2", Ink = "#3A3348";

// The left list is taken by value and grows, so a chain such as Hull() + Mast(2.3f) + Sail() keeps
// the order of its parts. A bare brace list can't be an operand, which is why some sums below name
// Shapes.
Shapes operator+(Shapes shapes, const Shapes& more) {
  shapes.insert(shapes.end(), more.begin(), more.end());
  return shapes;
}

// A layer of a boat, whose bow is at the right.
ToyShape Planks(const char* paint, const Engine::Vector3& at, const Engine::Vector3& size, float top) {
  // Replaces the tube's outline with 13 points in shares of the size: a length of 3.5 puts the bow
  // at 1.75. The sides mirror each other, as {.24, .32} and {.24, -.32} do, so move points in
  // pairs.
  ToyShape planks = Tube(paint, at, size, .04f).Top(top);
  planks.outline = {{.5f, 0},      {.4f, .16f},   {.24f, .32f},  {.02f, .44f}, {-.2f, .46f},
                    {-.4f, .4f},   {-.5f, .26f},  {-.5f, -.26f}, {-.4f, -.4f}, {-.2f, -.46f},
                    {.02f, -.44f}, {.24f, -.32f}, {.4f, -.16f}};
  return planks;
}

// It flies.
Shapes Hull() {
  // The layers overlap in height so that no gap shows. The rim reaches up to 1.1 + .08 = 1.18, and
  // the lighter deck on it to 1.17 + .04 = 1.21, so the deck stays visible. The blue balls lie .04
  // further out than their gold rings.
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
  // The centre rises by half the height, so the foot stays at 1.1. A height of .7 ends at 1.8, and
  // 2.3 at 3.4.
  return {Tube(DarkWood, {.1f, 1.1f + height / 2, 0}, {.15f, height, .15f}, .02f, 8)};
}

Shapes Sail() {
  // These heights fit Mast(2.3f), which ends at 3.4, where the flag is; a shorter mast would leave
  // the sail hanging in the air. The sail's front is at -.12 - .07 = -.19 and the star reaches
  // -.26, so it stands out from the cloth.
  return {Box(Cream, {.1f, 2.35f, -.12f}, {1.75f, 1.25f, .14f}, .07f),
          Plate(Red, StarOutline(), {.1f, 2.36f, -.22f}, {.78f, .78f, .08f}, .02f),
          Tube(DarkWood, {.1f, 3, -.08f}, {.11f, 2, .11f}, .02f, 8).Turn(0, 0, 90),
          Plate(Red, TriangleOutline(), {.42f, 3.4f, 0}, {.36f, .55f, .06f}, .01f).Turn(0, 0, -90)};
}

Shapes Engine() {
  // Turning by 90 lays the tube along x, from -1.85 to -1.05. The two crossed blades begin at
  // -1.86, just behind it.
  return {Tube(Steel, {-1.45f, 1.4f, 0}, {.62f, .8f, .62f}, .08f, 14).Turn(0, 0, 90),
          Tube(Teal, {-1.4f, 1.4f, 0}, {.68f, .2f, .68f}, .04f, 14).Turn(0, 0, 90),
          Ball(Red, {-1.92f, 1.4f, 0}, {.24f, .24f, .24f}, 8),
          Box(Gold, {-1.9f, 1.4f, 0}, {.08f, 1.25f, .2f}, .03f),
          Box(Gold, {-1.9f, 1.4f, 0}, {.08f, .2f, 1.25f}, .03f),
          Tube(Dark, {-1.2f, 1.95f, 0}, {.2f, .5f, .2f}, .04f, 8)};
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
// The pale end of a log. Log is 1.2 long, so one at x = 0 ends at .6, and this disc reaches .62 to
// show beyond it. There is no x here: a log that is moved along x would leave its cut behind.
ToyShape Cut(float y, float z) {
  return Tube(Cream, {.6f, y, z}, {.27f, .04f, .27f}, .01f, 12).Turn(0, 0, 90);
}

// The notched star gives the teeth. The plate's front is at -.21 and the hub's at -.25, so the hub
// isn't buried in it.
Shapes Cog(float x, float y, float size, const char* color) {
  return {Plate(color, StarOutline(9, .76f), {x, y, -.1f}, {size, size, .22f}, .04f),
          Tube(Dark, {x, y, -.2f}, {size * .3f, .1f, size * .3f}, .02f, 10).Turn(90, 0, 0)};
}

}  // namespace

std::vector<CatchModel> DescribeCatchModels() {
  const auto make = [](const char* key, const char* title, Shapes shapes, float frame) {
    return CatchModel{{key, title, {}, std::move(shapes)}, frame};
  };
  // In the pile, the lower logs have their centres at .18, which is their radius, so they rest on
  // the ground. The upper one is about .38 from each of them, just over the diameter of .36, so it
  // seems to lie on both.
  return {
      make("ship-0", "Wreck", Hull() + Wreck() + Mast(.7f), 4.6f),
      make("ship-1", "Ship with a sail", Hull() + Mast(2.3f) + Sail(), 4.6f),
      make("ship-2", "Ship with sail and engine", Hull() + Mast(2.3f) + Sail() + Engine(), 4.6f),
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
