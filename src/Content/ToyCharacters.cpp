/*
 * Describes the built-in figures as data: joints with shapes, paints, sizes and a way of moving.
 * DescribeToyCharacters gathers three families; walking figures get their joints from Walker,
 * while the slime and the flying ones list theirs by hand. A shape has either a fixed colour or
 * the name of a paint that the same figure lists. Limbs and faces are built around their joint's
 * own origin, so they turn with it. The clips in ToyMoves address joints by the same paths, so
 * neither side can rename one alone.
 */
#include "Content/ToyCharacters.h"

namespace Kelbo {
namespace {

using Engine::Vector3;
using Gait = ToyCharacter::Gait;
using Shapes = std::vector<ToyShape>;

constexpr auto White = "#FFFAF0", Ink = "#3A3348", Blush = "#FF9E9E", Gold = "#FFC83D", Steel = "#D3DBEA";

// The left side is taken by value: a temporary such as Face() is moved in and grown, while a named
// one such as `cap` is copied and stays whole for the next hero.
Shapes operator+(Shapes shapes, const Shapes& more) {
  shapes.insert(shapes.end(), more.begin(), more.end());
  return shapes;
}

// The joints of whoever walks on two legs; arms and legs hang down from theirs.
std::vector<ToyJoint> Walker(Shapes head, Shapes eyes, Shapes body, Shapes rightArm, Shapes leftArm,
                             Shapes leg, Vector3 eyePlace = {0, .34f, .36f}) {
  // Places add up along the path: the head is .32 + .42 = .74 above the ground, and the default
  // eyes .74 + .34 = 1.08. Left is at negative x. Both legs get the same shapes, unmirrored, so a
  // leg has to look right on either side. The arms may differ, and callers pass the right one
  // first.
  return {{"Rig", {}, {}},
          {"Rig/LegL", {-.13f, .34f, 0}, leg},
          {"Rig/LegR", {.13f, .34f, 0}, leg},
          {"Rig/Body", {0, .32f, 0}, std::move(body)},
          {"Rig/Body/ArmL", {-.27f, .34f, 0}, std::move(leftArm)},
          {"Rig/Body/ArmR", {.27f, .34f, 0}, std::move(rightArm)},
          {"Rig/Body/Head", {0, .42f, 0}, std::move(head)},
          {"Rig/Body/Head/Eyes", eyePlace, std::move(eyes)}};
}

// Built downwards from the shoulder at 0, so that turning the joint swings the whole arm. The hand
// at -.31 nearly meets HandPlace at -.32; if one is moved, the other has to follow, or held things
// leave the hand.
Shapes SoftArm(const std::string& sleeve, const std::string& hand) {
  return {Ball(sleeve, {0, -.12f, 0}, {.19f, .36f, .19f}, 8),
          Ball(hand, {0, -.31f, 0}, {.21f, .21f, .21f}, 8)};
}

// The shoe's middle is .26 below a hip that is .34 above the ground, so at .08, about half the
// shoe's height of .17: the sole just touches the ground. A longer leg needs a higher hip in
// Walker.
Shapes SoftLeg(const std::string& trousers, const std::string& shoe) {
  return {Tube(trousers, {0, -.1f, 0}, {.18f, .28f, .18f}, .03f, 8),
          Ball(shoe, {0, -.26f, .05f}, {.21f, .17f, .31f}, 8)};
}

// Whoever uses it needs a "Skin" paint, as the heroes and the wizard have. The big ball's front is
// at about z .39, and the nose is centred there, so half of it sticks out. Eyes are left out, as
// they are a joint of their own that can blink.
Shapes Face() {
  return {Ball("Skin", {0, .36f, 0}, {.84f, .76f, .78f}, 16),
          Ball(Blush, {.27f, .23f, .3f}, {.13f, .08f, .07f}, 6).Mirror(),
          Ball("#C4574F", {0, .2f, .355f}, {.11f, .05f, .05f}, 6),
          Ball("Skin", {0, .28f, .39f}, {.08f, .07f, .07f}, 6)};
}

// The hairstyle may use any of the four paints, not just "Hair": the red hero's has parts in
// "Extra" and the yellow hero's headgear is in "Outfit", so they match the clothes. Height, radius
// and scale stay at the defaults of ToyCharacter.
ToyCharacter Hero(std::string key, std::string title, const char* outfit, const char* extra, const char* skin,
                  const char* hair, const Shapes& hairStyle) {
  // At height .06 the body's ball has narrowed from .54 to about .46, so a belt of .5 stands out
  // around it. The star's middle at z .21 is close to the ball's front at .22, so its face shows.
  const Shapes body = {Ball("Outfit", {0, .2f, 0}, {.54f, .54f, .44f}, 12),
                       Tube("Extra", {0, .06f, 0}, {.5f, .09f, .42f}, .02f, 12),
                       Plate(Gold, StarOutline(), {0, .24f, .21f}, {.17f, .17f, .07f}, .02f)};
  return {std::move(key),
          std::move(title),
          Gait::Walker,
          {{"Outfit", outfit}, {"Extra", extra}, {"Skin", skin}, {"Hair", hair}},
          Walker(Face() + hairStyle, ToyEyes(.16f, {.13f, .2f, .08f}), body, SoftArm("Outfit", "Skin"),
                 SoftArm("Outfit", "Skin"), SoftLeg("Extra", "#6B4A55"))};
}

std::vector<ToyCharacter> Heroes() {
  // Caps of hair sit low behind and leave the face free.
  const Shapes cap = {Dome("Hair", {0, .56f, -.06f}, {.92f, .54f, .86f}, 16).Turn(-24, 0, 0)};
  // Each hero adds to a copy of the same cap. Pieces with Mirror are written for one side only;
  // the blue hero's have none, which makes his hair lopsided. The yellow hero's dome is wider than
  // the hair, .95 to .92, and sits higher, so it covers the top of it.
  return {
      Hero(
          "hero-blue", "Blue hero", "#4C9BF0", "#35508F", "#FFD3AE", "#8A5638",
          cap + Shapes{Tube("Hair", {.06f, .84f, .1f}, {.18f, .26f, .18f}, .02f, 8).Top(.1f).Turn(40, 0, -20),
                       Tube("Hair", {-.1f, .84f, .08f}, {.16f, .22f, .16f}, .02f, 8).Top(.1f).Turn(40, 0, 25),
                       Ball("Hair", {.2f, .64f, .28f}, {.3f, .16f, .16f}, 8).Turn(20, 20, -20),
                       Ball("Hair", {-.12f, .67f, .3f}, {.36f, .16f, .16f}, 8).Turn(20, -10, 14)}),
      Hero("hero-red", "Red hero", "#F2635F", "#8E3F63", "#F2B98E", "#FF9A3D",
           cap + Shapes{Ball("Hair", {.47f, .4f, -.1f}, {.24f, .42f, .24f}, 10).Turn(0, 0, 22).Mirror(),
                        Ball("Extra", {.41f, .58f, -.08f}, {.14f, .12f, .14f}, 8).Mirror(),
                        Ball("Hair", {.17f, .66f, .28f}, {.38f, .17f, .16f}, 8).Turn(20, 15, -22).Mirror()}),
      Hero("hero-green", "Green hero", "#5CBF6E", "#3E7A5E", "#B87850", "#3F3040",
           cap + Shapes{Ball("Hair", {0, .8f, 0}, {.42f, .3f, .42f}, 8),
                        Ball("Hair", {.27f, .73f, .08f}, {.34f, .3f, .36f}, 8).Mirror(),
                        Ball("Hair", {.13f, .7f, .26f}, {.28f, .2f, .2f}, 8).Mirror(),
                        Ball("Hair", {.36f, .55f, -.2f}, {.3f, .36f, .36f}, 8).Mirror()}),
      Hero("hero-yellow", "Yellow hero", "#FFC845", "#E07A4B", "#8D5B3F", "#4A2F35",
           cap + Shapes{Dome("Outfit", {0, .65f, -.05f}, {.95f, .5f, .9f}, 16).Turn(-14, 0, 0),
                        Ball("Outfit", {0, .56f, .44f}, {.58f, .07f, .46f}, 10).Turn(-4, 0, 0),
                        Ball("Extra", {0, .91f, -.12f}, {.13f, .08f, .13f}, 6)}),
  };
}

std::vector<ToyCharacter> Friends() {
  // Used for both arms; the left one gets the shield added. The joint lies within the shoulder
  // ball, so the arm turns without a gap.
  const Shapes ironArm = {Ball("Armour", {0, -.02f, 0}, {.25f, .22f, .25f}, 8),
                          Tube("Armour", {0, -.15f, 0}, {.14f, .2f, .14f}, .02f, 8),
                          Ball("Dark", {0, -.28f, 0}, {.19f, .19f, .19f}, 8)};
  const Shapes robotArm = {Ball("Metal", {0, 0, 0}, {.17f, .17f, .17f}, 8),
                           Tube("Joints", {0, -.12f, 0}, {.09f, .22f, .09f}, .02f, 6),
                           Box("Metal", {0, -.27f, 0}, {.18f, .16f, .18f}, .04f)};
  // The robe's lower edge is at .1 - .72 / 2 = -.26 in a body that is .32 above the ground, so it
  // ends at .06. That hides the legs, and the wizard's are therefore shoes alone.
  const Shapes robe = {Tube("Robe", {0, .1f, 0}, {.66f, .72f, .62f}, .06f, 12).Top(.55f),
                       Tube(Gold, {0, .14f, 0}, {.53f, .08f, .5f}, .02f, 12)};
  // Values follow the order of ToyCharacter's fields, so the knight and the wizard have to write
  // out a scale of 1 to reach the held model; the robot stops after its joints and takes the
  // defaults. Eyes are placed to suit each face: the robot's dark plate ends at z .3 + .12 / 2 =
  // .36, and its eyes are at .37. The knight's shield is two plates, the inner one smaller but
  // thicker, .12 to .08, so that it comes through the gold and leaves a rim.
  return {
      {"knight",
       "Knight",
       Gait::Walker,
       {{"Armour", "#C4CFE2"}, {"Cloth", "#E85D75"}, {"Dark", "#5B5878"}},
       Walker({Ball("Armour", {0, .36f, 0}, {.86f, .8f, .82f}, 14),
               Ball("Dark", {0, .34f, .2f}, {.68f, .3f, .5f}, 12),
               Tube("Armour", {0, .15f, 0}, {.78f, .13f, .74f}, .04f, 14),
               Box("Armour", {0, .58f, .24f}, {.1f, .36f, .32f}, .03f).Turn(-25, 0, 0),
               Ball("Cloth", {0, .86f, -.1f}, {.16f, .3f, .46f}, 8).Turn(-18, 0, 0),
               Ball("Cloth", {0, .68f, -.38f}, {.14f, .4f, .2f}, 8).Turn(20, 0, 0)},
              {Ball("#FFE58A", {.15f, 0, .0f}, {.12f, .14f, .06f}, 8).Mirror()},
              {Ball("Armour", {0, .2f, 0}, {.58f, .54f, .48f}, 12),
               Tube("Cloth", {0, .02f, 0}, {.58f, .2f, .5f}, .03f, 12).Top(.85f),
               Plate("Cloth", HeartOutline(), {0, .26f, .23f}, {.2f, .19f, .06f}, .02f)},
              ironArm,
              ironArm + Shapes{Plate(Gold, ShieldOutline(), {-.1f, -.2f, .03f}, {.46f, .52f, .08f}, .03f)
                                   .Turn(0, 90, 0),
                               Plate("Cloth", ShieldOutline(), {-.11f, -.19f, .03f}, {.36f, .42f, .12f}, .03f)
                                   .Turn(0, 90, 0)},
              SoftLeg("Armour", "Dark"), {0, .35f, .44f}),
       1.55f,
       .34f,
       1,
       "sword"},
      {"robot",
       "Robot",
       Gait::Walker,
       {{"Metal", "#7CCBC4"}, {"Joints", "#6B6F92"}, {"Light", "#FFD54A"}},
       Walker({Box("Metal", {0, .34f, 0}, {.84f, .64f, .66f}, .14f),
               Box("#35384F", {0, .34f, .3f}, {.66f, .42f, .12f}, .08f),
               Tube("Joints", {0, .74f, 0}, {.05f, .2f, .05f}, .01f, 6),
               Ball("Light", {0, .87f, 0}, {.15f, .15f, .15f}, 8),
               Tube("Joints", {.44f, .34f, 0}, {.24f, .1f, .24f}, .03f, 8).Turn(0, 0, 90).Mirror(),
               Box("#8CF3FF", {0, .21f, .36f}, {.16f, .04f, .03f}, .01f)},
              {Box("#8CF3FF", {.16f, 0, 0}, {.12f, .17f, .04f}, .04f).Mirror()},
              {Box("Metal", {0, .2f, 0}, {.5f, .44f, .4f}, .09f),
               Tube("Joints", {0, .42f, 0}, {.2f, .1f, .2f}, .02f, 8),
               Box("Joints", {0, .22f, .18f}, {.28f, .24f, .08f}, .03f),
               Ball("Light", {.06f, .27f, .22f}, {.07f, .07f, .05f}, 6),
               Ball("#FF7A7A", {-.06f, .27f, .22f}, {.07f, .07f, .05f}, 6)},
              robotArm, robotArm,
              {Tube("Joints", {0, -.1f, 0}, {.1f, .24f, .1f}, .02f, 6),
               Box("Metal", {0, -.26f, .04f}, {.2f, .15f, .3f}, .05f)},
              {0, .38f, .37f})},
      {"wizard",
       "Wizard",
       Gait::Walker,
       {{"Robe", "#8467D7"}, {"Beard", "#F1EEF8"}, {"Skin", "#FFD3AE"}},
       Walker(
           Face() +
               Shapes{Ball("Beard", {0, .06f, .26f}, {.56f, .5f, .3f}, 10).Turn(10, 0, 0),
                      Ball("Beard", {.13f, .215f, .38f}, {.22f, .09f, .09f}, 6).Turn(0, 0, -15).Mirror(),
                      Ball("Beard", {.16f, .53f, .36f}, {.18f, .06f, .07f}, 6).Turn(0, 0, 10).Mirror(),
                      Tube("Robe", {0, .6f, -.02f}, {1.16f, .08f, 1.1f}, .03f, 14).Turn(-8, 0, 0),
                      Tube("Robe", {0, .86f, -.05f}, {.76f, .52f, .74f}, .03f, 12).Top(.5f).Turn(-10, 0, 0),
                      Tube("Robe", {0, 1.2f, -.15f}, {.37f, .4f, .36f}, .03f, 10).Top(.1f).Turn(-28, 0, 0),
                      Tube(Gold, {0, .68f, -.03f}, {.77f, .1f, .75f}, .02f, 12).Turn(-10, 0, 0)},
           ToyEyes(.16f, {.12f, .17f, .08f}), robe, SoftArm("Robe", "Skin"), SoftArm("Robe", "Skin"),
           {Ball("#6B4A55", {0, -.27f, .06f}, {.2f, .16f, .3f}, 8)}),
       1.8f,
       .34f,
       1,
       "wand"},
  };
}

// Only the king has legs; ToyMoves writes no leg moves for the other gaits. Arms, head and eyes it
// moves in every gait, so each monster needs those joints, be they the slime's bare arms or the
// wings of bee and bird. What flies has its body above the ground in the Rig, the ghost by .55 and
// the bee by .7, and hops add to that.
std::vector<ToyCharacter> Monsters() {
  const Shapes claw = {Ball("Fur", {.02f, -.14f, 0}, {.26f, .46f, .26f}, 8),
                       Ball("Fur", {.02f, -.36f, .02f}, {.3f, .26f, .3f}, 8),
                       Ball(White, {.02f, -.44f, .13f}, {.07f, .1f, .1f}, 6),
                       Ball(White, {.11f, -.44f, .1f}, {.07f, .1f, .1f}, 6),
                       Ball(White, {-.07f, -.44f, .1f}, {.07f, .1f, .1f}, 6)};
  // A wing belongs to one arm joint, and Mirror doubles a shape inside its own joint, so wings are
  // mirrored by hand: x changes sign in the place, y and z in the turn. The bee's right wing has
  // .25 and (0, 15, 25), its left one -.25 and (0, -15, -25).
  return {
      {"slime",
       "Slime",
       Gait::Hopper,
       {{"Jelly", "#7ADB8B"}, {"Spots", "#B4F2A8"}},
       {{"Rig", {}, {}},
        {"Rig/Body",
         {},
         {Dome("Jelly", {0, .37f, 0}, {1.04f, .74f, .98f}, 18),
          Tube("Jelly", {0, .07f, 0}, {1.16f, .14f, 1.1f}, .07f, 18),
          Ball("Spots", {-.24f, .66f, .14f}, {.22f, .13f, .16f}, 8).Turn(20, 0, 30),
          Ball("Spots", {-.05f, .73f, .12f}, {.1f, .07f, .1f}, 6),
          Ball("Spots", {.3f, .4f, -.34f}, {.18f, .2f, .12f}, 8)}},
        // Nobody sees them, only what they hold.
        {"Rig/Body/ArmL", {-.54f, .6f, .15f}, {}},
        {"Rig/Body/ArmR", {.54f, .6f, .15f}, {}},
        {"Rig/Body/Head",
         {0, .3f, .4f},
         {Ball("#3F7D58", {0, -.05f, .05f}, {.2f, .1f, .08f}, 8),
          Ball(Blush, {.3f, -.02f, -.02f}, {.13f, .08f, .08f}, 6).Mirror()}},
        {"Rig/Body/Head/Eyes", {0, .1f, .02f}, ToyEyes(.18f, {.15f, .21f, .1f})}},
       .8f,
       .45f},
      {"ghost",
       "Ghost",
       Gait::Floater,
       {{"Sheet", "#F4F0FF"}, {"Glow", "#CDBBFA"}},
       {{"Rig", {}, {}},
        {"Rig/Body",
         {0, .55f, 0},
         {Ball("Sheet", {0, .06f, 0}, {.92f, 1.08f, .86f}, 18).Top(.94f),
          Ball("Sheet", {.3f, -.33f, .14f}, {.36f, .36f, .36f}, 8).Mirror(),
          Ball("Sheet", {0, -.35f, .28f}, {.34f, .36f, .34f}, 8),
          Ball("Sheet", {.17f, -.33f, -.24f}, {.36f, .36f, .36f}, 8).Mirror(),
          Ball("Glow", {0, -.42f, 0}, {.56f, .3f, .56f}, 10)}},
        {"Rig/Body/ArmL", {-.44f, .05f, .05f}, {Ball("Sheet", {-.06f, -.08f, .02f}, {.2f, .32f, .2f}, 8)}},
        {"Rig/Body/ArmR", {.44f, .05f, .05f}, {Ball("Sheet", {.06f, -.08f, .02f}, {.2f, .32f, .2f}, 8)}},
        {"Rig/Body/Head",
         {0, .2f, .38f},
         {Ball("#6A5A96", {0, -.1f, .03f}, {.13f, .17f, .08f}, 8),
          Ball("#FFB3CB", {.26f, -.07f, -.02f}, {.13f, .08f, .07f}, 6).Mirror()}},
        {"Rig/Body/Head/Eyes", {0, .07f, .01f}, ToyEyes(.16f, {.14f, .21f, .09f})}},
       1.25f,
       .42f},
      {"bee",
       "Bee",
       Gait::Flapper,
       {{"Fur", "#FFCE47"}, {"Stripes", "#5A4660"}, {"Wings", "#E3F5FF"}},
       {{"Rig", {}, {}},
        {"Rig/Body",
         {0, .7f, 0},
         {Ball("Fur", {0, 0, -.1f}, {.64f, .6f, .86f}, 12),
          Tube("Stripes", {0, 0, -.14f}, {.65f, .13f, .61f}, .02f, 12).Turn(90, 0, 0),
          Tube("Stripes", {0, 0, -.36f}, {.52f, .11f, .49f}, .02f, 12).Top(.84f).Turn(-90, 0, 0),
          Tube("Stripes", {0, 0, -.56f}, {.14f, .18f, .14f}, .01f, 8).Top(.05f).Turn(-90, 0, 0),
          Ball("Stripes", {.13f, -.3f, .05f}, {.09f, .16f, .09f}, 6).Mirror()}},
        {"Rig/Body/ArmL",
         {-.12f, .24f, -.05f},
         {Ball("Wings", {-.25f, .1f, -.05f}, {.56f, .05f, .36f}, 10).Turn(0, -15, -25)}},
        {"Rig/Body/ArmR",
         {.12f, .24f, -.05f},
         {Ball("Wings", {.25f, .1f, -.05f}, {.56f, .05f, .36f}, 10).Turn(0, 15, 25)}},
        {"Rig/Body/Head",
         {0, .06f, .28f},
         {Ball("Fur", {0, .02f, .05f}, {.6f, .54f, .48f}, 12),
          Ball(Blush, {.21f, -.06f, .2f}, {.12f, .08f, .08f}, 6).Mirror(),
          Ball("#C4574F", {0, -.1f, .27f}, {.1f, .05f, .04f}, 6),
          Tube("Stripes", {.12f, .36f, .1f}, {.04f, .24f, .04f}, .01f, 6).Turn(20, 0, -20).Mirror(),
          Ball("Stripes", {.17f, .48f, .15f}, {.1f, .1f, .1f}, 6).Mirror()}},
        {"Rig/Body/Head/Eyes", {0, .06f, .26f}, ToyEyes(.13f, {.12f, .17f, .08f})}},
       1.1f,
       .38f},
      {"bird",
       "Bird",
       Gait::Flapper,
       {{"Feathers", "#6CB8F5"}, {"Belly", "#FFF3D6"}, {"Beak", "#FF9F40"}},
       {{"Rig", {}, {}},
        {"Rig/Body",
         {0, .62f, 0},
         {Ball("Feathers", {0, 0, 0}, {.72f, .7f, .76f}, 12),
          Ball("Belly", {0, -.09f, .1f}, {.56f, .5f, .6f}, 10),
          Ball("Feathers", {0, .06f, -.42f}, {.2f, .1f, .4f}, 8).Turn(25, 0, 0),
          Ball("Feathers", {.09f, .03f, -.4f}, {.16f, .08f, .38f}, 8).Turn(20, -20, 0).Mirror(),
          Ball("Beak", {.13f, -.36f, .05f}, {.14f, .08f, .22f}, 6).Mirror()}},
        {"Rig/Body/ArmL",
         {-.32f, .06f, 0},
         {Ball("Feathers", {-.2f, -.03f, -.04f}, {.5f, .1f, .36f}, 10).Turn(0, -15, 15)}},
        {"Rig/Body/ArmR",
         {.32f, .06f, 0},
         {Ball("Feathers", {.2f, -.03f, -.04f}, {.5f, .1f, .36f}, 10).Turn(0, 15, -15)}},
        {"Rig/Body/Head",
         {0, .14f, .26f},
         {Tube("Beak", {0, -.02f, .19f}, {.2f, .24f, .15f}, .03f, 8).Top(.1f).Turn(95, 0, 0),
          Ball(Blush, {.25f, -.05f, .02f}, {.12f, .08f, .08f}, 6).Mirror(),
          Ball("Feathers", {0, .29f, -.2f}, {.09f, .24f, .12f}, 6).Turn(-25, 0, 0),
          Ball("Feathers", {.06f, .26f, -.22f}, {.08f, .2f, .1f}, 6).Turn(-35, 0, -25).Mirror()}},
        {"Rig/Body/Head/Eyes", {0, .07f, .06f}, ToyEyes(.16f, {.13f, .18f, .08f})}},
       1,
       .38f},
      {"boss",
       "Monster king",
       Gait::Walker,
       {{"Fur", "#9A6FE0"}, {"Belly", "#F5C6E8"}, {"Horns", "#FFE9B8"}, {"Crown", Gold}},
       Walker({Ball("Fur", {0, .3f, 0}, {.92f, .74f, .8f}, 14),
               Ball("Belly", {0, .13f, .2f}, {.66f, .36f, .5f}, 10),
               Tube("Horns", {.42f, .56f, 0}, {.2f, .4f, .2f}, .03f, 8).Top(.1f).Turn(0, 0, -38).Mirror(),
               Box("#6B2F5E", {0, .13f, .42f}, {.42f, .12f, .1f}, .04f),
               Tube(White, {.13f, .13f, .47f}, {.09f, .13f, .06f}, .01f, 6).Top(.2f).Mirror(),
               Ball("Fur", {.17f, .53f, .35f}, {.28f, .09f, .12f}, 8).Turn(0, 0, 22).Mirror(),
               Tube("Crown", {0, .68f, 0}, {.46f, .14f, .46f}, .03f, 10),
               Tube("Crown", {0, .8f, .19f}, {.16f, .2f, .08f}, .01f, 6).Top(.1f),
               Tube("Crown", {.19f, .8f, .02f}, {.08f, .2f, .16f}, .01f, 6).Top(.1f).Mirror(),
               Tube("Crown", {0, .8f, -.19f}, {.16f, .2f, .08f}, .01f, 6).Top(.1f),
               Ball("#F4645F", {0, .68f, .23f}, {.1f, .1f, .06f}, 6)},
              {Ball("#FFF3A8", {.17f, 0, 0}, {.2f, .2f, .1f}, 8).Mirror(),
               Ball(Ink, {.16f, -.01f, .04f}, {.09f, .13f, .06f}, 6).Mirror()},
              {Ball("Fur", {0, .18f, 0}, {.78f, .7f, .66f}, 14),
               Ball("Belly", {0, .14f, .1f}, {.56f, .54f, .54f}, 12),
               Ball("Fur", {0, -.02f, -.4f}, {.22f, .22f, .5f}, 8).Turn(20, 0, 0),
               Ball("Horns", {0, .1f, -.64f}, {.2f, .22f, .2f}, 6)},
              claw, claw,
              {Ball("Fur", {0, -.1f, 0}, {.28f, .34f, .28f}, 8),
               Ball("Fur", {0, -.25f, .06f}, {.3f, .19f, .4f}, 8),
               Ball(White, {.07f, -.27f, .24f}, {.08f, .08f, .08f}, 6).Mirror()},
              {0, .38f, .36f}),
       1.6f,
       .42f,
       1.8f},
  };
}

}  // namespace

// The glints' places and sizes are shares of the eye's size, so eyes of any size look alike. Their
// middle is at .42 of the depth, inside the front at .5, but half their own depth, .18, brings
// them out.
std::vector<ToyShape> ToyEyes(float apart, Vector3 size) {
  // With `apart` .16 and a width of .13 the eyes are at .16 and -.16, the glints at .16 + .026 =
  // .186 and -.16 + .026 = -.134. Mirror would put the second glint at -.186, as if light came
  // from both sides.
  return {Ball(Ink, {apart, 0, 0}, size, 8).Mirror(),
          // Both glints on the same side, where the light comes from.
          Ball("#FFFFFF", {apart + size.x * .2f, size.y * .24f, size.z * .42f}, size * .36f, 6),
          Ball("#FFFFFF", {-apart + size.x * .2f, size.y * .24f, size.z * .42f}, size * .36f, 6)};
}

std::vector<ToyCharacter> DescribeToyCharacters() {
  std::vector<ToyCharacter> all;
  // Elements of an initializer list are const, so the characters are copied out, not moved. The
  // result is ordered by family: 4 heroes, 3 friends and 5 monsters make 12.
  for (auto& family : {Heroes(), Friends(), Monsters()}) all.insert(all.end(), family.begin(), family.end());
  return all;
}

}  // namespace Kelbo
