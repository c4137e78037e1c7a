#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

constexpr auto Hills = R"(
....................................................................................................................
....................................................................................................................
....................................................................................................................
....................................................................................................................
......................................................................o..........................o...F.o.o..T..n..O.
........................................o...............F.h.oo...o...www...o........................gggggggggggggggg
g................................ooo.................o..gggggg..www.......www.......................dddddddddddddddd
d...................fo.S........................o...ggggdddddd.................T.o..S..^^..S.o.b....dddddddddddddddd
dT.P...o.o.o..b...ggggggg.o..........T..^^..o..Sggggdddddddddd.................ggggggggggggggggg.L..dddddddddddddddd
ggggggggggggggggggdddddddgggggggg...ggggggggggggdddddddddddddd.................ddddddddddddddddd....dddddddddddddddd
ddddddddddddddddddddddddddddddddd...dddddddddddddddddddddddddd.................ddddddddddddddddd....dddddddddddddddd
)";

constexpr auto Cave = R"(
....................................................................................................................
....................................................................................................................
....................................................................................................................
...........................................................................o.^^.o.S.................................
..........................................................................rrrrrrrrrr..o.............................
r.....................................................o...................rrrrrrrrrr..www.o.........................
r.............ooo.....................o...o.......o...www.F.h..S.^^.......rrrrrrrrrr......www.o.....................
r....................................rrr..www.o...www.....rrrrrrrrrrrr....rrrrrrrrrr..........www..F.m.S..^^..o.o..H
r.OPF.o.o..m..........S..^^..S..oorrrrrr......www.........rrrrrrrrrrrr.L..rrrrrrrrrr..............rrrrrrrrrrrrrrrrrr
rrrrrrrrrrrrr....rrrrrrrrrrrrrrrrrrrrrrr..................rrrrrrrrrrrr....rrrrrrrrrr..............rrrrrrrrrrrrrrrrrr
rrrrrrrrrrrrr....rrrrrrrrrrrrrrrrrrrrrrr..................rrrrrrrrrrrr....rrrrrrrrrr..............rrrrrrrrrrrrrrrrrr
rrrrrrrrrrrrr....rrrrrrrrrrrrrrrrrrrrrrr..................rrrrrrrrrrrr....rrrrrrrrrr..............rrrrrrrrrrrrrrrrrr
)";

// Stays in the lane in which the player runs.
Settings InLane(Settings settings) {
  settings.push_back({"Controllable.constrainZ", true});
  return settings;
}

}  // namespace

PackedGame MakeSkyRoad() {
  GameMaker game("a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803", "Sky Road",
                 "Run and jump over hills and through a cave to the golden crown.");
  game.Add("Game", "Game", {{"Goal.reachTarget", game.Guid("Crown")}});
  game.Add("Hero", "Hero",
           {{"SkinCharacter.skinData", CharacterSkin("hero-red")},
            {"Health.healthPoints", 5},
            {"Jump.height", 2.6f}});
  game.AddFlags(-3);
  game.Add("Coin", "Coin", {{"Collectable.score", 5}});
  game.Add("Slime", "Slime",
           InLane({{"Wander.style", "BackForth"},
                   {"Wander.speed", 1.5f},
                   {"RelativeMovement.distance", 0},
                   {"Damager.canDamage", ""}}));  // its rule bites
  game.MakeSquashable("Slime");
  game.Add("Spikes", "Spikes", {{"Damager.canDamage", game.List({"Hero"})}});
  game.Add("Lift", "Platform", {{"Yoyo.range", 4}, {"Yoyo.speed", 2.5f}});
  game.Add("Portal", "Portal");
  game.Add("Heart", "Heart");
  game.AddTarget("Crown", "crown");
  game.AddScenery({"tree-round", "flower", "bush", "mushroom"}, true);

  game.AddControls(true);
  game.Add("Coins", "Score");
  game.AddRule("Game", "Tell what to do", R"(
    if ( ( game time ) > 0.5 ) once
      game say_for 'Run to the golden crown! Jump over gaps.' 4
    end
  )");

  const Settings camera = game.SideView();
  const PlacedLegend things = {
      {'P', {"Hero", 90}},
      {'o', {.entity = "Coin", .offset = {0, 0.3f, 0}}},
      {'S', {"Slime"}},
      {'^', {"Spikes"}},
      {'F', {.entity = "Flag", .offset = {0, 0, 0.4f}}},
      {'L', {.entity = "Lift", .size = 1.95f, .offset = {0.5f, 0, 0}}},
      {'O', {"Portal"}},
      {'H', {"Crown"}},
      {'h', {"Heart"}},
      {'T', {.entity = "tree-round", .size = 1.5f, .isWild = true, .offset = {0, 0, 2}}},
      {'f', {.entity = "flower", .isWild = true, .offset = {0, 0, -1.5f}}},
      {'b', {.entity = "bush", .isWild = true, .offset = {0, 0, 1.8f}}},
      {'m', {.entity = "mushroom", .isWild = true, .offset = {0, 0, 1.6f}}},
      {'n', {.entity = "flower", .isWild = true, .offset = {0, 0, 1.6f}}}};
  game.AddWorld("Hills",
                {{"WorldHorizon.horizon", Horizon("water")},
                 {"WorldHorizon.height", -20},
                 {"WorldAudio.audioClip", "Sea"}},
                camera)
      .Side({{'g', "Grass"}, {'d', "Soil"}, {'w', "Wood"}}, things, Hills)
      .Music("Big adventure");
  game.AddWorld("Cave",
                {{"WorldSky.sky", Sky("night")},
                 {"WorldHorizon.horizon", Horizon("lava")},
                 {"WorldHorizon.height", -20},
                 {"WorldAudio.audioClip", "Cave"}},
                camera)
      .Side({{'r', "Dark Rock"}, {'w', "Wood"}}, things, Cave)
      .Music("Moonlit cave");
  game.Link("Portal", "Hills", "Cave");
  game.SetColor("#2C86D1");
  game.AddQuests({{"5 coins", 25}, {"10 coins", 50}, {"15 coins", 75}, {"20 coins", 100}, {"30 coins", 150}});
  return game.Finish();
}

}  // namespace Kelbo
