#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

constexpr auto Terrain = R"(
HHHHHHHHHHHHHHHHHH,,,HHHHHHHHHHHHHHHHHHH
H.................,,,..................H
H...1111..........,,,.........11111....H
H..112211.........,,,........1122211...H
H..122221.........,,,........1223221...H
H..112211........,,,.........1222211...H
H...1111.........,,...........11111....H
H................,,....................H
H...............,,,........ssss........H
H..............,,,.......sss~~sss......H
H......22......,,.......ss~~~~~~ss.....H
H......22.....,,........s~~~~~~~~s.....H
H.............,,........s~~~~~~~~s.....H
H.............,,........ss~~~~~~ss.....H
H.............,,,........sss~~sss......H
H..............,,,,........ss,,........H
H................,,,,,,,,,,,,,,,.......H
H..1111.............,,,........,,......H
H.112211............,,..........,,.....H
H.12332111..........,,...........,,....H
H.123332211.........,,............11...H
H.112332211........,,.............112..H
H..1122111.........,,............1122..H
H...1111..........,,,.............112..H
H.................,,,..................H
H.................,,,..................H
H.................,,,..................H
H...11............,,,.............11...H
H...11...........,,,,,............11...H
H................,,,,,.................H
........................................
)";

constexpr auto Things = R"(
...................E....................
..T.......f...T.f.....f..T....f.....T...
........................................
..f..........f.............f..........f.
.....*......S.....L........T....*.......
......................f.................
.T.......f.................S........T...
........................................
.....f..........L..*......g..gg.........
....h......T...........g...........f....
.......*..............f..........g....T.
............f..S.......g.....*....g.....
...T..............T...............h.....
......................*...........*.....
.f......*..f............g.......g..T....
..........................g.............
....T...............L...........S....f..
..f........f..............*.............
........*.........f....T...........f....
....*........T..................h.......
.........*..................f.......*...
...........f..............T.........T...
.f................L...*.................
.........f.....*........f......S...*....
...T.......T......................f.....
......f........................T......T.
............*...........*...............
....f.........................f.....f...
..T................P....................
..........f.................f.........T.
...g....f.....g..f....g....f...g...f....
)";

}  // namespace

PackedGame MakeStarGarden() {
  GameMaker game("6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01", "Star Garden",
                 "Find all the stars, then run home through the gate.");
  game.Add("Game", "Game",
           {{"Goal.collectTargets", game.List({"Star"})}, {"Goal.reachTarget", game.Guid("Way out")}});
  game.Add("Hero", "Hero", {{"Health.healthPoints", 5}});
  game.AddTreasure("Star", "star");
  game.AddHunters(4, 2.5f);
  game.Change("Slime", {{"Damager.canDamage", ""}});  // its rule bites
  game.MakeSquashable("Slime");
  game.Add("Heart", "Heart");
  game.AddTarget("Way out", "portal");
  game.AddScenery({"tree-round", "flower", "grass", "lamp"});

  game.AddControls(true);
  game.AddRescue(-2.5f);
  game.AddCount("Stars left", "Star");
  game.AddWorld("Garden",
                {{"WorldWalls.wallsEnabled", true},
                 {"WorldHorizon.horizon", Horizon("water")},
                 {"WorldHorizon.height", -2.2f},
                 {"WorldAudio.audioClip", "Forest"}},
                {{"CameraConfig.pitch", 8},
                 {"CameraConfig.distance", 8},
                 {"CameraConfig.fov", 50},
                 {"CameraFollow.followTarget", game.Guid("Hero")},
                 {"CameraFollow.offset", Vector(0, 0, 2)}})
      .Terrain({{'.', {"Grass"}},
                {'1', {"Grass", 1}},
                {'2', {"Grass", 2}},
                {'3', {"Grass", 3}},
                {'H', {"Leaves", 2}},
                {',', {"Path"}},
                {'s', {"Sand", 0, "Sand"}},
                {'~', {"Water", 0, "Sand"}}},
               Terrain)
      .Things({{'P', {"Hero"}},
               {'E', {"Way out"}},
               {'*', {.entity = "Star", .offset = {0, 0.3f, 0}}},
               {'S', {"Slime"}},
               {'h', {"Heart"}},
               {'T', {.entity = "tree-round", .size = 1.4f, .isWild = true}},
               {'f', {.entity = "flower", .isWild = true}},
               {'g', {.entity = "grass", .isWild = true}},
               {'L', {"lamp"}}},
              Things)
      .Music("Sunny meadow");
  game.AddRule("Garden world", "Tell what to do", R"(
    if ( ( game time ) > 0.5 ) once
      game say_for 'Find all the stars! Jump on slimes.' 4
    end
    if ( ( game number_of object:Star ) = 0 ) once
      game say_for 'Now run to the gate!' 4
      game play sound:Level_up
      game create_at vector:-4,0.5,12 object:Slime
      game create_at vector:3,0.5,12 object:Slime
    end
  )");
  game.SetColor("#2F9E57");
  game.AddQuests(
      {{"3 stars", 30}, {"6 stars", 60}, {"10 stars", 100}, {"14 stars", 140}, {"All the stars", 180}});
  return game.Finish();
}

}  // namespace Kelbo
