/*
 * Describes the ten characters of the catch world as plain data: an id, a title, a gait, a
 * palette, a tree of joints with their shapes, and two measures. The path of a joint names its
 * parent, and its place is relative to that parent. A shape takes its colour either from the
 * palette of its character by name or directly as a hex value. The functions keep no state and
 * build their character anew on each call; the list at the end is the only way out of here.
 */
#include "Scenes/Catch/Characters.h"

namespace Kelbo::Scenes {
namespace {

using Engine::Vector3;
using Gait = ToyCharacter::Gait;
using Shapes = std::vector<ToyShape>;

// Fixed colours, the same on whichever character uses them. Quoted names such as "Shell" are
// different: they have to match an entry in the palette of that same character.
constexpr auto Ink = "#3A3348", Blush = "#FF9E9E", Wood = "#8A5A3C", Mouth = "#A8434F";

// One ball and its mirror image, so `apart` is the distance of each cheek from the middle, not
// between the two. The place is relative to the head joint, which lies deep in some heads and on
// the surface of others; hence the very different depths passed in.
ToyShape Cheeks(float apart, float height, float depth) {
  return Ball(Blush, {apart, height, depth}, {.13f, .08f, .07f}, 6).Mirror();
}

// All in one piece, but for its face.
std::vector<ToyJoint> Hopper(Shapes body, Vector3 headPlace, Shapes head, Vector3 eyePlace, Shapes eyes) {
  // The body joint lies at the origin, so heights in `body` count from the ground. The arms have
  // no shapes, but their joints are there, so the tree has the same arm paths as the other
  // characters. Places add up along the path: the crab's head at .5 and its eyes at .37 put the
  // eyes .87 high.
  return {{"Rig", {}, {}},
          {"Rig/Body", {}, std::move(body)},
          {"Rig/Body/ArmL", {}, {}},
          {"Rig/Body/ArmR", {}, {}},
          {"Rig/Body/Head", headPlace, std::move(head)},
          {"Rig/Body/Head/Eyes", eyePlace, std::move(eyes)}};
}

// Legs, claws and eye stalks are given for one side and mirrored; the light spot on the shell is
// not, so it stays on one side. The pupils have to follow the white eyeballs: both are .17 from
// the middle, and the front of a ball at -.04 with half its depth of .22 lies at .07, exactly
// where the eyes are placed. Moving one without the other buries the pupils or lets them float.
ToyCharacter Crab() {
  return {"crab",
          "Crab",
          Gait::Hopper,
          {{"Shell", "#F2735A"}, {"Belly", "#FFD9B8"}},
          Hopper({Ball("Shell", {0, .42f, 0}, {1.1f, .6f, .8f}, 16),
                  Ball("Belly", {0, .28f, .08f}, {.9f, .36f, .7f}, 12),
                  Tube("Shell", {.46f, .16f, -.12f}, {.11f, .4f, .11f}, .03f, 8).Turn(0, 0, 34).Mirror(),
                  Tube("Shell", {.42f, .16f, .16f}, {.11f, .4f, .11f}, .03f, 8).Turn(14, 0, 30).Mirror(),
                  Tube("Shell", {.54f, .42f, .26f}, {.13f, .3f, .13f}, .03f, 8).Turn(0, 0, -60).Mirror(),
                  Ball("Shell", {.72f, .56f, .34f}, {.38f, .34f, .3f}, 12).Mirror(),
                  Ball("Belly", {.78f, .78f, .38f}, {.13f, .28f, .14f}, 8).Turn(0, 0, -22).Mirror(),
                  Ball("Belly", {.6f, .78f, .4f}, {.11f, .24f, .12f}, 8).Turn(0, 0, 18).Mirror(),
                  Ball("#FF9C7F", {-.2f, .68f, -.02f}, {.2f, .08f, .16f}, 8)},
                 {0, .5f, .3f},
                 {Tube("Shell", {.17f, .2f, -.06f}, {.09f, .28f, .09f}, .02f, 8).Mirror(),
                  Ball("#FFFFFF", {.17f, .36f, -.04f}, {.24f, .26f, .22f}, 10).Mirror(),
                  Ball(Mouth, {0, -.06f, .1f}, {.24f, .07f, .06f}, 8), Cheeks(.27f, 0, .04f)},
                 {0, .37f, .07f}, ToyEyes(.17f, {.12f, .16f, .06f})),
          .9f,
          .45f};
}

// Its id is "prickle", unlike its title, so look for that name. The head joint holds nothing but
// the face and sits at .34, just under the front of the body, which is .7 deep and so ends at .35.
// The green body reaches up to .74 + .5 = 1.24, and the flower at 1.26 rests on it; a taller body
// would swallow the flower.
ToyCharacter Cactus() {
  return {"prickle",
          "Cactus",
          Gait::Hopper,
          {{"Skin", "#63C287"}, {"Flower", "#FF8FB8"}, {"Pot", "#D98A57"}},
          Hopper({Tube("Pot", {0, .16f, 0}, {.66f, .32f, .66f}, .04f, 14).Top(1.2f),
                  Tube("Pot", {0, .32f, 0}, {.86f, .1f, .86f}, .03f, 14),
                  Ball("Skin", {0, .74f, 0}, {.72f, 1, .7f}, 14),
                  Ball("Skin", {.42f, .66f, 0}, {.34f, .2f, .22f}, 8).Mirror(),
                  Ball("Skin", {.54f, .82f, 0}, {.2f, .36f, .2f}, 8).Mirror(),
                  Ball("#B9EFC6", {.2f, 1, .22f}, {.05f, .12f, .05f}, 6).Mirror(),
                  Ball("#B9EFC6", {.3f, .56f, .16f}, {.05f, .12f, .05f}, 6).Mirror(),
                  Plate("Flower", FlowerOutline(), {0, 1.26f, 0}, {.44f, .44f, .14f}, .05f).Turn(60, 0, 0),
                  Ball("#FFD54A", {0, 1.29f, .04f}, {.15f, .12f, .15f}, 8)},
                 {0, .72f, .34f},
                 {Ball(Mouth, {0, -.1f, .02f}, {.16f, .08f, .06f}, 8), Cheeks(.22f, -.05f, -.03f)},
                 {0, .07f, .01f}, ToyEyes(.14f, {.12f, .18f, .07f})),
          1.3f,
          .42f};
}

ToyCharacter Turtle() {
  // One leg serves four times: as the two hind legs under the rig and as the two arms of the body,
  // which are the front legs. The body joint is .24 high and its arms add 0, so the four hang from
  // the same height. Each foot ends at .24 - .08 - .17 = -.01, just touching the ground. Raising
  // the body joint would lift the front feet alone.
  const Shapes leg = {Ball("Skin", {0, -.08f, 0}, {.28f, .34f, .3f}, 8)};
  return {"turtle",
          "Stone turtle",
          Gait::Walker,
          {{"Stone", "#A9A3B8"}, {"Skin", "#8CC7A1"}, {"Moss", "#6FB35F"}},
          {{"Rig", {}, {}},
           {"Rig/LegL", {-.32f, .24f, -.3f}, leg},
           {"Rig/LegR", {.32f, .24f, -.3f}, leg},
           {"Rig/Body",
            {0, .24f, 0},
            {Ball("Stone", {0, .34f, -.1f}, {1.16f, .94f, 1.16f}, 9).Facets(),
             Tube("Skin", {0, .08f, -.06f}, {1.02f, .16f, 1.04f}, .06f, 14),
             Ball("Moss", {.12f, .76f, -.1f}, {.5f, .16f, .44f}, 8),
             Tube("Stone", {-.26f, .8f, -.2f}, {.22f, .36f, .22f}, .02f, 6).Top(.1f).Turn(0, 0, 14),
             Ball("Skin", {0, .06f, -.68f}, {.16f, .12f, .26f}, 6)}},
           {"Rig/Body/ArmL", {-.36f, 0, .3f}, leg},
           {"Rig/Body/ArmR", {.36f, 0, .3f}, leg},
           {"Rig/Body/Head",
            {0, .2f, .56f},
            {Ball("Skin", {0, .12f, .1f}, {.56f, .5f, .5f}, 12),
             Ball(Mouth, {0, .01f, .34f}, {.16f, .05f, .05f}, 6), Cheeks(.2f, .04f, .27f)}},
           {"Rig/Body/Head/Eyes", {0, .2f, .32f}, ToyEyes(.13f, {.11f, .16f, .07f})}},
          1.1f,
          .5f};
}

// It hovers: the body joint is .66 high and the shaded underside reaches down to -.22 - .17 =
// -.39, which leaves .27 of air. The arms are written out for each side instead of being mirrored,
// because each belongs to a joint of its own; their shapes lean outwards by .06, so the sign
// changes from left to right.
ToyCharacter Puff() {
  return {"puff",
          "Puff",
          Gait::Floater,
          {{"Cloud", "#FFFFFF"}, {"Shade", "#CFE2F6"}},
          {{"Rig", {}, {}},
           {"Rig/Body",
            {0, .66f, 0},
            {Ball("Cloud", {0, .06f, 0}, {.86f, .8f, .74f}, 14),
             Ball("Cloud", {.36f, -.04f, 0}, {.56f, .52f, .54f}, 12).Mirror(),
             Ball("Cloud", {.18f, .34f, -.05f}, {.5f, .42f, .48f}, 10),
             Ball("Shade", {0, -.22f, 0}, {.8f, .34f, .6f}, 12),
             Ball("Shade", {-.5f, .38f, .1f}, {.12f, .12f, .12f}, 6)}},
           {"Rig/Body/ArmL", {-.56f, -.04f, .1f}, {Ball("Cloud", {-.06f, 0, 0}, {.3f, .24f, .26f}, 8)}},
           {"Rig/Body/ArmR", {.56f, -.04f, .1f}, {Ball("Cloud", {.06f, 0, 0}, {.3f, .24f, .26f}, 8)}},
           {"Rig/Body/Head",
            {0, .04f, .37f},
            {Ball("#5A7BA8", {0, -.11f, 0}, {.13f, .14f, .07f}, 8), Cheeks(.25f, -.05f, -.03f)}},
           {"Rig/Body/Head/Eyes", {0, .08f, .01f}, ToyEyes(.15f, {.13f, .17f, .08f})}},
          1.2f,
          .45f};
}

ToyCharacter Penguin() {
  // The shape hangs below its joint, from about .07 above it to .39 below, so the flipper swings
  // from the shoulder and not around its middle. It is centred sideways, which is why the same
  // list fits both arms.
  const Shapes flipper = {Ball("Coat", {0, -.16f, 0}, {.14f, .46f, .26f}, 8)};
  // Set .08 forward of the leg joint, so that the toes show in front of the belly. With the joint
  // at .2 the sole comes to -.02, at the ground.
  const Shapes foot = {Ball("Feet", {0, -.16f, .08f}, {.26f, .12f, .36f}, 8)};
  // The scarf is as high on the body as the head joint, .66, so it covers the seam where the head
  // turns.
  return {"penguin",
          "Penguin",
          Gait::Walker,
          {{"Coat", "#4A5FA0"}, {"Belly", "#FFF8EC"}, {"Feet", "#FFA63D"}, {"Scarf", "#F4645F"}},
          {{"Rig", {}, {}},
           {"Rig/LegL", {-.17f, .2f, 0}, foot},
           {"Rig/LegR", {.17f, .2f, 0}, foot},
           {"Rig/Body",
            {0, .14f, 0},
            {Ball("Coat", {0, .34f, 0}, {.82f, .86f, .72f}, 14),
             Ball("Belly", {0, .3f, .12f}, {.62f, .7f, .56f}, 12),
             Tube("Scarf", {0, .66f, 0}, {.64f, .15f, .6f}, .05f, 12),
             Box("Scarf", {.2f, .5f, .33f}, {.14f, .32f, .07f}, .03f).Turn(-10, 0, 8)}},
           {"Rig/Body/ArmL", {-.4f, .52f, 0}, flipper},
           {"Rig/Body/ArmR", {.4f, .52f, 0}, flipper},
           {"Rig/Body/Head",
            {0, .66f, 0},
            {Ball("Coat", {0, .26f, 0}, {.72f, .62f, .66f}, 14),
             Ball("Belly", {.13f, .24f, .14f}, {.32f, .4f, .4f}, 10).Mirror(),
             Tube("Feet", {0, .17f, .38f}, {.2f, .24f, .12f}, .03f, 8).Top(.1f).Turn(95, 0, 0),
             Cheeks(.23f, .14f, .29f)}},
           {"Rig/Body/Head/Eyes", {0, .3f, .32f}, ToyEyes(.13f, {.11f, .16f, .07f})}},
          1.3f,
          .4f};
}

// The upper snowball and the hat belong to the body, and the head joint carries just the nose,
// cheeks and eyes. Motion meant for the whole head therefore has to be small, or the face slides
// over the snow. The three parts of the hat share a tilt of -6 degrees, and their depths follow
// it: from the brim at 1.26 to the crown at 1.43, a lean of .17 × tan 6° is about .02, which is
// the step from -.02 to -.04. Change them together, or the hat comes apart.
ToyCharacter Snowman() {
  return {"snowman",
          "Snowman",
          Gait::Hopper,
          {{"Snow", "#FDFEFF"}, {"Shade", "#D4E6F8"}, {"Scarf", "#3FBFB2"}, {"Hat", "#5B5878"}},
          Hopper({Ball("Snow", {0, .38f, 0}, {.96f, .8f, .92f}, 16),
                  Ball("Shade", {0, .12f, 0}, {.8f, .26f, .78f}, 14),
                  Ball("Snow", {0, .98f, 0}, {.72f, .66f, .68f}, 14),
                  Tube("Scarf", {0, .72f, 0}, {.64f, .15f, .62f}, .05f, 12),
                  Box("Scarf", {-.2f, .56f, .39f}, {.14f, .3f, .07f}, .03f).Turn(-14, 0, -8),
                  Ball(Ink, {0, .46f, .45f}, {.09f, .09f, .06f}, 6),
                  Ball(Ink, {0, .28f, .45f}, {.09f, .09f, .06f}, 6),
                  Tube(Wood, {.58f, .66f, 0}, {.06f, .42f, .06f}, .01f, 6).Turn(0, 0, -56).Mirror(),
                  Tube("Hat", {0, 1.26f, -.02f}, {.7f, .07f, .68f}, .02f, 14).Turn(-6, 0, 0),
                  Tube("Hat", {0, 1.43f, -.04f}, {.44f, .34f, .44f}, .04f, 14).Turn(-6, 0, 0),
                  Tube("Scarf", {0, 1.32f, -.03f}, {.47f, .08f, .47f}, .02f, 14).Turn(-6, 0, 0)},
                 {0, .98f, .3f},
                 {Tube("#FF8A3D", {0, -.03f, .14f}, {.11f, .3f, .11f}, .02f, 8).Top(.1f).Turn(90, 0, 0),
                  Cheeks(.2f, -.05f, 0)},
                 {0, .08f, .02f}, ToyEyes(.13f, {.11f, .15f, .07f})),
          1.5f,
          .45f};
}

ToyCharacter Moth() {
  // Each wing has its own joint to flap around, so it cannot be made by mirroring one shape.
  // `side` is -1 for left and 1 for right and flips the x of each place and the turns around y and
  // z: .4 with turns of 15 and 25 becomes -.4 with -15 and -25. The return type has to be written
  // out, as it cannot be deduced from a list in braces.
  const auto wing = [](float side) -> Shapes {
    const auto at = [side](float x, float y, float z) { return Vector3(side * x, y, z); };
    return {Ball("Wings", at(.4f, .14f, -.05f), {.8f, .06f, .6f}, 12).Turn(0, side * 15, side * 25),
            Ball("Dots", at(.48f, .22f, -.03f), {.26f, .05f, .24f}, 8).Turn(0, side * 15, side * 25),
            Ball("Wings", at(.3f, -.06f, -.28f), {.5f, .05f, .4f}, 10).Turn(0, side * 30, side * 8)};
  };
  // The feelers are mirrored within the head, since they move with it as one; they take the colour
  // of the wings.
  return {"moth",
          "Moth",
          Gait::Flapper,
          {{"Fur", "#EFE7FF"}, {"Wings", "#8FB7F2"}, {"Dots", "#FFE58A"}},
          {{"Rig", {}, {}},
           {"Rig/Body",
            {0, .72f, 0},
            {Ball("Fur", {0, -.02f, -.12f}, {.5f, .5f, .74f}, 12),
             Ball("#FFFFFF", {0, .1f, .12f}, {.66f, .42f, .4f}, 12)}},
           {"Rig/Body/ArmL", {-.14f, .18f, -.05f}, wing(-1)},
           {"Rig/Body/ArmR", {.14f, .18f, -.05f}, wing(1)},
           {"Rig/Body/Head",
            {0, .16f, .28f},
            {Ball("Fur", {0, .04f, .04f}, {.58f, .52f, .46f}, 12), Cheeks(.2f, -.05f, .2f),
             Ball("Wings", {.18f, .42f, .02f}, {.1f, .36f, .06f}, 8).Turn(10, 0, -26).Mirror()}},
           {"Rig/Body/Head/Eyes", {0, .07f, .24f}, ToyEyes(.14f, {.15f, .2f, .08f})}},
          1.1f,
          .4f};
}

ToyCharacter Ember() {
  return {"ember",
          "Ember",
          Gait::Hopper,
          {{"Fire", "#F4582E"}, {"Glow", "#FFB23E"}},
          Hopper({Ball("Fire", {0, .42f, 0}, {.9f, .84f, .84f}, 14),
                  Tube("Fire", {.03f, .96f, -.02f}, {.56f, .62f, .54f}, .04f, 10).Top(.04f).Turn(0, 0, -8),
                  Tube("Fire", {.3f, .8f, 0}, {.34f, .44f, .3f}, .03f, 8).Top(.04f).Turn(0, 0, -24).Mirror(),
                  Ball("Glow", {0, .34f, .12f}, {.7f, .6f, .66f}, 12),
                  Tube("Glow", {0, .72f, .22f}, {.3f, .4f, .24f}, .03f, 8).Top(.05f),
                  Ball(Ink, {.2f, .05f, .1f}, {.24f, .12f, .3f}, 8).Mirror()},
                 {0, .4f, .42f}, {Ball("#8E2B1E", {0, -.12f, 0}, {.2f, .11f, .06f}, 8)}, {0, .06f, .01f},
                 ToyEyes(.16f, {.13f, .19f, .08f})),
          1.2f,
          .42f};
}

ToyCharacter Crystal() {
  // The arms are loose splinters beside the body. Placed at .62 and .09 wide to each side, they
  // begin at .53, while the body ends at .43, so a gap of about .1 stays open. The shape is
  // centred on its joint and alike on both sides, so one list does for both.
  const Shapes shard = {Ball("Crystal", {0, 0, 0}, {.18f, .42f, .18f}, 6).Facets()};
  return {"crystal",
          "Crystal",
          Gait::Floater,
          {{"Crystal", "#B58CF5"}, {"Light", "#E9D8FF"}},
          {{"Rig", {}, {}},
           {"Rig/Body",
            {0, .72f, 0},
            {Ball("Crystal", {0, 0, 0}, {.86f, 1.3f, .8f}, 7).Facets(),
             Ball("Light", {.22f, .28f, .2f}, {.16f, .3f, .1f}, 6).Turn(0, 0, 20).Facets(),
             Ball("Crystal", {.34f, -.34f, -.1f}, {.26f, .5f, .26f}, 6).Turn(0, 0, -30).Facets().Mirror()}},
           {"Rig/Body/ArmL", {-.62f, .06f, .05f}, shard},
           {"Rig/Body/ArmR", {.62f, .06f, .05f}, shard},
           {"Rig/Body/Head",
            {0, .02f, .38f},
            {Ball("#5A3B96", {0, -.12f, .01f}, {.15f, .07f, .06f}, 8), Cheeks(.2f, -.08f, -.02f)}},
           {"Rig/Body/Head/Eyes", {0, .06f, .02f}, ToyEyes(.13f, {.12f, .17f, .08f})}},
          1.4f,
          .42f};
}

// A snowflake with a fluffy middle.
ToyCharacter Flake() {
  // The fluffy ends of two points of the star, serving as arms.
  const Shapes tip = {Ball("Snow", {0, 0, 0}, {.2f, .2f, .16f}, 8)};
  // The large star is turned by 45 degrees around y, so its left and right points also differ in
  // depth; that is why the arms lie at z .4 and -.4. Their distance from the middle, the root of
  // .4² + .44² + .4², is about .72, close to the star's radius of .75. Turn the star and the arms
  // have to move with it. The small star is turned by another 30 degrees, half the 60 between two
  // points, so its points fall into the gaps of the large one.
  return {"flake",
          "Snowflake",
          Gait::Floater,
          {{"Ice", "#8FCBF5"}, {"Snow", "#FDFEFF"}},
          {{"Rig", {}, {}},
           {"Rig/Body",
            {0, .72f, 0},
            {Plate("Ice", StarOutline(6, .34f), {0, 0, -.06f}, {1.5f, 1.5f, .16f}, .04f).Turn(0, 45, 0),
             Plate("Snow", StarOutline(6, .5f), {0, 0, .02f}, {1.02f, 1.02f, .18f}, .04f).Turn(0, 45, 30),
             Ball("Snow", {0, 0, .08f}, {.7f, .68f, .5f}, 14)}},
           {"Rig/Body/ArmL", {-.4f, .44f, .4f}, tip},
           {"Rig/Body/ArmR", {.4f, .44f, -.4f}, tip},
           {"Rig/Body/Head",
            {0, -.02f, .32f},
            {Ball("#5A7BA8", {0, -.1f, 0}, {.12f, .12f, .07f}, 8), Cheeks(.2f, -.05f, -.03f)}},
           {"Rig/Body/Head/Eyes", {0, .07f, .01f}, ToyEyes(.13f, {.12f, .17f, .08f})}},
          1.3f,
          .42f};
}

}  // namespace

// The functions above cannot be called from elsewhere, so a new character exists for the rest of
// the program only once it is in this list. The ids are all different, and a new one should keep
// it that way.
std::vector<ToyCharacter> DescribeCatchCharacters() {
  return {Crab(), Cactus(), Turtle(), Puff(), Penguin(), Snowman(), Moth(), Ember(), Crystal(), Flake()};
}

}  // namespace Kelbo::Scenes
