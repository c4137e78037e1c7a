#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

// Small games that work at once and leave everything to add.
namespace Kelbo {

using namespace EntitySettings;

namespace {

constexpr auto IslandGround = R"(
~~~~~~~~~~~~~~~~~~~~
~~~~~ssssssssss~~~~~
~~~ssss......ssss~~~
~~sss....11....sss~~
~~ss....1111....ss~~
~~ss....1221....ss~~
~~ss.....11.....ss~~
~~ss............ss~~
~~sss..........sss~~
~~~sss........sss~~~
~~~~ssssssssssss~~~~
~~~~~~ssssssss~~~~~~
~~~~~~~~~~~~~~~~~~~~
)";

constexpr auto IslandThings = R"(
....................
....................
....T..*.....*.T....
......f..........f..
...*............*...
.........*..........
....f.........T.....
......*.....*.......
...T...........f....
.......f..P.........
.....*..........*...
....................
....................
)";

constexpr auto Jumps = R"(
.............................................
.............................................
................ooo...................T......
..........o....wwwww....o....f..o....ggggg...
.T.P..f..ggg.........ggggg..gggggg...ddddd.H.
gggggggggddd.........ddddd..dddddd...dddddggg
dddddddddddd.........ddddd..dddddd...dddddddd
)";

constexpr auto YardGround = R"(
..........................
..HHHHHHHHH.,,.HHHHHHHHH..
..H,,,,,,,H.,,.H,,,,,,,H..
..H,HHHHH,H.,,.H,HHHHH,H..
..H,H,,,,,,,,,,,,,,,,H,H..
..H,,,HHH,HHHHHH,HHH,,,H..
..,,,,H,,,,,,,,,,,,H,,,,..
..H,,,HHH,HHHHHH,HHH,,,H..
..H,H,,,,,,,,,,,,,,,,H,H..
..H,HHHHH,H.,,.H,HHHHH,H..
..H,,,,,,,H.,,.H,,,,,,,H..
..HHHHHHHHH.,,.HHHHHHHHH..
..........................
)";

constexpr auto YardThings = R"(
..........................
..........................
...*.....*......*......*..
..........................
......G.....*.............
..........................
.......*...........*......
..........................
............P.............
..........................
...*.....*......*......*..
..........................
..........................
)";

Settings Follow(const GameMaker& game, float distance) {
  return {{"CameraConfig.pitch", 14},
          {"CameraConfig.distance", distance},
          {"CameraFollow.followTarget", game.Guid("Hero")}};
}

PackedGame MakeIsland() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e101", "Treasure Island",
                 "An island with gems to find. Build on it!");
  game.Add("Game", "Game", {{"Goal.collectTargets", game.List({"Gem"})}});
  game.Add("Hero", "Hero");
  game.Add("Gem", "Coin", {{"SkinSimple.skinData", ModelSkin("gem")}, {"Collectable.sound", "Gem"}});
  game.AddScenery({"tree-round", "flower"});
  game.AddControls(true);
  game.Add("Score", "Score");
  game.AddWorld("Island",
                {{"WorldHorizon.horizon", Horizon("water")},
                 {"WorldHorizon.height", -0.3f},
                 {"WorldAudio.audioClip", "Sea"}},
                Follow(game, 9))
      .Terrain({{'.', {"Grass", 1}},
                {'1', {"Grass", 2}},
                {'2', {"Grass", 3}},
                {'s', {"Sand", 0, "Sand"}},
                {'~', {"Water", -1, "Sand"}}},
               IslandGround)
      .Things({{'P', {"Hero"}},
               {'*', {.entity = "Gem", .offset = {0, 0.3f, 0}}},
               {'T', {.entity = "tree-round", .size = 1.4f, .isWild = true}},
               {'f', {.entity = "flower", .isWild = true}}},
              IslandThings);
  return game.Finish();
}

PackedGame MakeJumps() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e102", "Jump and Run",
                 "A short way to a crown. Make it longer!");
  game.Add("Game", "Game", {{"Goal.reachTarget", game.Guid("Crown")}});
  game.Add("Hero", "Hero",
           {{"SkinCharacter.skinData", CharacterSkin("hero-red")},
            {"Jump.height", 2.6f},
            {"Fall.height", -4},
            {"Controllable.constrainZ", true}});
  game.Add("Coin", "Coin");
  game.Add("Crown", "Scenery", {{"SkinSimple.skinData", ModelSkin("crown")}, {"Collisions.isTrigger", true}});
  game.AddScenery({"tree-round", "flower"}, true);
  game.AddControls(true);
  game.Add("Score", "Score");
  game.AddWorld("Way", {{"WorldHorizon.horizon", Horizon("water")}, {"WorldHorizon.height", -20}},
                {{"CameraConfig.type", "SideScrolling"},
                 {"CameraFollow.followTarget", game.Guid("Hero")},
                 {"CameraFollow.offset", Vector(2, 1.5f)}})
      .Side({{'g', "Grass"}, {'d', "Soil"}, {'w', "Wood"}},
            {{'P', {"Hero", 90}},
             {'o', {.entity = "Coin", .offset = {0, 0.3f, 0}}},
             {'H', {"Crown"}},
             {'T', {.entity = "tree-round", .size = 1.5f, .isWild = true, .offset = {0, 0, 2}}},
             {'f', {.entity = "flower", .isWild = true, .offset = {0, 0, -1.5f}}}},
            Jumps);
  return game.Finish();
}

PackedGame MakeYard() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e103", "Ghost Garden",
                 "Collect the coins before the ghost gets you.");
  game.Add("Game", "Game", {{"Goal.collectTargets", game.List({"Coin"})}});
  game.Add("Hero", "Hero");
  game.Add("Coin", "Coin");
  game.Add("Ghost", "Ghost",
           {{"Damager.canDamage", game.List({"Hero"})},
            {"RelativeMovement.entity", game.Guid("Hero")},
            {"RelativeMovement.speed", 1.2f}});
  game.AddControls(false);
  game.Add("Score", "Score");
  game.AddWorld("Maze", {{"WorldHorizon.height", -0.2f}, {"WorldAudio.audioClip", "Cave"}},
                {{"CameraConfig.pitch", 30},
                 {"CameraConfig.distance", 11},
                 {"CameraFollow.followTarget", game.Guid("Hero")}})
      .Terrain({{',', {"Path"}}, {'.', {"Grass"}}, {'H', {"Leaves", 1}}}, YardGround)
      .Things({{'P', {"Hero"}}, {'G', {"Ghost"}}, {'*', {.entity = "Coin", .offset = {0, 0.3f, 0}}}},
              YardThings);
  return game.Finish();
}

}  // namespace

std::vector<PackedGame> MakeTemplates() { return {MakeIsland(), MakeJumps(), MakeYard()}; }

}  // namespace Kelbo
