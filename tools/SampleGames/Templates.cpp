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
...*..........S.*...
.........*..........
....f...........T...
..S...*.....*.......
...T...........f....
.......f..P.........
.......*....*.......
....................
....................
)";

constexpr auto Jumps = R"(
.o.......................................................
.o.......................................................
wo.............ooo...............................T......w
w.........o...wwwww........o........o..........ggggg....w
wu.P.fT..ggg..........f..S......f...^..o.......ddddd.f.Hw
gggggggggddd.........gggggggg..ggggggggggg...ggdddddggggg
dddddddddddd.........dddddddd..ddddddddddd...dddddddddddd
)";

constexpr auto Garden = R"(
#########################
#...........#...........#
#...........#...........#
#...######..#..######...#
#...#...............#...#
#...#...............#...#
#...#...#########...#...#
#.......#.......#.......#
#.......#.......#.......#
#.......#.......#.......#
#...#...####.####...#...#
#...#...............#...#
#...#...............#...#
#...######.....######...#
#.......................#
#.......................#
#########################
)";

constexpr auto GardenThings = R"(
.........................
..*...................K..
......*...........*......
.........................
............*............
......G...........*......
.........................
..*...................*..
............W............
.........................
............D............
......*...........*......
............P............
.........................
..*.........*.........*..
.........................
.........................
)";

constexpr auto Arena = R"(
    HHHHHHHHHH    
  HHH........HHH  
 HH............HH 
 H..............H 
HH....,,,,,,....HH
H....,,....,,....H
H...,,......,,...H
H...,........,...H
H...,...,,...,...H
H...,...,,...,...H
H...,........,...H
H...,,......,,...H
H....,,....,,....H
HH....,,,,,,....HH
 H..............H 
 HH............HH 
  HHH........HHH  
    HHHHHHHHHH    
)";

constexpr auto ArenaThings = R"(
..................
..................
...f..........f...
........B.........
..................
..................
..................
.........h........
..B............B..
.........P..b.....
..................
..................
..................
..................
........B.........
...f..........f...
..................
..................
)";

constexpr auto Track = R"(
HHHHHHHHHHHHH
H...........H
H...,,,,,,,,H
H...,,,,,,,,H
HHHHHHHHH,,,H
H,,,,,,,,,,,H
H,,,,1,,,,,,H
H,,,,1,,~~,,H
H,,,HHHHHHHHH
H,,,,,,,,,,,H
H,,,,,~~,,,,H
H,,,,,~~,1,,H
HHHHHHHHH,,,H
H,,,,1,,,,,,H
H,,,,1,,~~,,H
H,,,,,,,~~,,H
H,,,HHHHHHHHH
H,,,,,,,,,,,H
H,,,,,,,,,,,H
H,,,,,,,,,,,H
HHHHHHHHHHHHH
)";

constexpr auto TrackThings = R"(
.............
.............
....W...o....
.............
.............
.............
..........o..
.............
.............
..oc.........
.............
.............
.............
..........o..
........c....
.............
.............
..o.c........
..c.....P....
.............
.............
)";

// Without halls, as in the castle town.
const std::vector<std::string> TownStoreys = {R"(
..........
.CC.CC.cc.
.CC.CC.cc.
..........
..........
.c......C.
.c......C.
..........
..........
)",
                                              R"(
..........
.CC....c..
..C.......
..........
..........
........C.
..........
..........
..........
)"};

constexpr auto TownThings = R"(
....................
....................
....................
....................
....................
....................
...T...L....L...T...
.*...............*..
.....S....*.........
.......A...P..T.....
......f.............
.*................*.
....................
..L..........S..L...
....................
....................
.....*..........*...
..T......f........T.
)";

Settings Follow(const GameMaker& game, float distance) {
  return {{"CameraConfig.pitch", 14},
          {"CameraConfig.distance", distance},
          {"CameraFollow.followTarget", game.Guid("Hero")}};
}

// A first rule to change.
void Tell(GameMaker& game, const std::string& text) {
  game.AddRule("Game", "Tell what to do",
               "if ( ( game time ) > 0.5 ) once\n game say_for '" + text + "' 4\n end");
}

PackedGame MakeIsland() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e101", "Treasure Island",
                 "An island with gems to find. Build on it!");
  game.Add("Game", "Game", {{"Goal.collectTargets", game.List({"Gem"})}});
  game.Add("Hero", "Hero");
  game.Add("Gem", "Coin", {{"SkinSimple.skinData", ModelSkin("gem")}, {"Collectable.sound", "Gem"}});
  game.AddHunters(3, 2);
  game.AddScenery({"tree-round", "flower"});
  game.AddControls(true);
  game.Add("Score", "Score");
  game.AddWorld("Island",
                {{"WorldWalls.wallsEnabled", true},
                 {"WorldHorizon.horizon", Horizon("water")},
                 {"WorldHorizon.height", -0.3f},
                 {"WorldAudio.audioClip", "Sea"}},
                Follow(game, 7))
      .Terrain({{'.', {"Grass", 1}},
                {'1', {"Grass", 2}},
                {'2', {"Grass", 3}},
                {'s', {"Sand", 0, "Sand"}},
                {'~', {"Water", 0, "Sand"}}},
               IslandGround)
      .Things({{'P', {"Hero"}},
               {'*', {.entity = "Gem", .offset = {0, 0.3f, 0}}},
               {'S', {"Slime"}},
               {'T', {.entity = "tree-round", .size = 1.4f, .isWild = true}},
               {'f', {.entity = "flower", .isWild = true}}},
              IslandThings)
      .Music("Sunny meadow");
  return game.Finish();
}

PackedGame MakeJumps() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e102", "Jump and Run",
                 "A short way to a crown. Make it longer!");
  game.Add("Game", "Game", {{"Goal.reachTarget", game.Guid("Crown")}});
  game.Add(
      "Hero", "Hero",
      {{"SkinCharacter.skinData", CharacterSkin("hero-red")}, {"Jump.height", 2.6f}, {"Fall.height", -4}});
  game.Add("Coin", "Coin");
  game.AddTarget("Crown", "crown");
  game.AddTarget("Spring", "spring");
  game.MakeSpringy("Spring", "Double_jump");
  game.Add("Slime", "Slime",
           {{"Wander.style", "BackForth"},
            {"Wander.speed", 1.5f},
            {"RelativeMovement.distance", 0},
            {"Damager.canDamage", ""},  // its rule bites
            {"Controllable.constrainZ", true}});
  game.MakeSquashable("Slime");
  game.Add("Spikes", "Spikes", {{"Damager.canDamage", game.List({"Hero"})}});
  game.AddScenery({"tree-round", "flower"}, true);
  game.AddControls(true);
  game.Add("Score", "Score");
  Tell(game, "Run and jump to the end!");
  game.AddWorld("Way", {{"WorldAudio.audioClip", "Forest"}}, game.SideView(), "SideScrolling")
      .Side({{'g', "Grass"}, {'d', "Soil"}, {'w', "Wood"}},
            {{'P', {"Hero", 90}},
             {'o', {.entity = "Coin", .offset = {0, 0.3f, 0}}},
             {'H', {"Crown"}},
             {'u', {"Spring"}},
             {'S', {"Slime", 90}},
             {'^', {"Spikes"}},
             {'T', {.entity = "tree-round", .size = 1.5f, .isWild = true, .offset = {0, 0, 0.3f}}},
             {'f', {.entity = "flower", .isWild = true, .offset = {0, 0, -0.3f}}}},
            Jumps)
      .Music("Big adventure");
  return game.Finish();
}

PackedGame MakeGarden() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e103", "Ghost Garden",
                 "Find the key to the crown before the ghost gets you.");
  game.Add("Game", "Game", {{"Goal.reachTarget", game.Guid("Crown")}});
  game.Add("Hero", "Hero");
  game.Add("Coin", "Coin");
  game.Add("Key", "Key");
  game.Add("Door", "Door");
  game.AddTarget("Crown", "crown");
  game.Add("Ghost", "Ghost",
           {{"Damager.canDamage", game.List({"Hero"})},
            {"RelativeMovement.entity", game.Guid("Hero")},
            {"RelativeMovement.speed", 1.8f}});
  game.AddRule("Ghost", "Go home after a hit", R"(
    if ( this property:Collisions ) has_touched object:Hero
      game show_effect_at ( this position ) effect:smoke
      this move_to vector:-6,0,3
    end
  )");
  game.AddControls(false);
  game.Add("Score", "Score");
  Tell(game, "Find the key! Run from the ghost!");
  game.AddWorld("Maze",
                {{"WorldTheme.theme", "meadow"},
                 {"WorldHorizon.horizon", Horizon("water")},
                 {"WorldHorizon.height", -1},
                 {"WorldAudio.audioClip", "Cave"}},
                game.TopView(), "TopDown")
      .Tiles({{'.', 1}, {'#', 3}}, Garden)
      .Things({{'P', {"Hero"}},
               {'G', {"Ghost"}},
               {'K', {"Key"}},
               {'D', {"Door"}},
               {'W', {.entity = "Crown", .size = 1.4f}},
               {'*', {.entity = "Coin", .offset = {0, 0.3f, 0}}}},
              GardenThings)
      .Music("Moonlit cave");
  return game.Finish();
}

PackedGame MakeArena() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e104", "Slime Storm",
                 "Last for a minute among the slimes. What else jumps out of the barrels?");
  game.Add("Game", "Game", {{"GameTimer.interval", 60}, {"GameTimer.winOnTimerFinished", true}});
  game.Add("Hero", "Hero", {{"SkinCharacter.skinData", CharacterSkin("knight")}, {"Health.healthPoints", 5}});
  game.AddHunters(20, 2);
  game.Change("Slime", {{"Lifetime.time", 12}, {"Health.healthPoints", 1}});
  game.Change("Hero", {{"ShootProjectile", {}}});
  game.Add("Ball", "Ball", {{"Damager.canDamage", game.List({"Slime"})}});
  game.Add("Blaster", "Scenery",
           {{"SkinSimple.skinData", ModelSkin("wand")},
            {"Collisions.isTrigger", true},
            {"Audio", {}},
            {"WeaponRanged.projectile", game.Guid("Ball")},
            {"WeaponRanged.attackSound", "Laser"}});
  game.Add("Barrel", "Scenery",
           {{"SkinSimple.skinData", ModelSkin("barrel")},
            {"Collisions.isTrigger", true},
            {"Spawn.entity", game.Guid("Slime")},
            {"Spawn.interval", 6}});
  Tell(game, "Slimes jump out of the barrels! Get the blaster!");
  game.Add("Heart", "Heart");
  game.AddScenery({"flower"});
  game.AddControls(false);
  game.Add(
      "Attack", "Attack button",
      {{"UIAttackButton.targetEntity", game.Guid("Hero")}, {"SkinUI.anchoredPosition", Vector(-36, 44)}});
  game.Add("Clock", "Clock");
  game.AddWorld("Arena", {{"WorldHorizon.height", -0.2f}, {"WorldAudio.audioClip", "Forest"}},
                {{"CameraConfig.pitch", 30},
                 {"CameraConfig.distance", 11},
                 {"CameraFollow.followTarget", game.Guid("Hero")}})
      .Terrain({{',', {"Path"}}, {'.', {"Grass"}}, {'H', {"Leaves", 1}}}, Arena)
      .Things({{'P', {"Hero"}},
               {'B', {.entity = "Barrel", .size = 1.3f}},
               {'b', {.entity = "Blaster", .size = 1.4f}},
               {'h', {"Heart"}},
               {'f', {.entity = "flower", .isWild = true}}},
              ArenaThings)
      .Music("Boss fight");
  return game.Finish();
}

PackedGame MakeTrack() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e105", "Crown Race",
                 "Be at the crown before the time is up. Build a longer track!");
  game.Add("Game", "Game", {{"Goal.reachTarget", game.Guid("Crown")}, {"GameTimer.interval", 30}});
  game.Add("Hero", "Hero", {{"SkinCharacter.skinData", CharacterSkin("hero-yellow")}});
  game.AddTarget("Crown", "crown");
  game.Add("Coin", "Coin");
  game.AddScenery({"cone"});
  game.AddControls(true);
  game.Add("Clock", "Clock");
  Tell(game, "Follow the coins to the crown!");
  game.AddWorld("Track",
                {{"WorldWalls.wallsEnabled", true},
                 {"WorldHorizon.height", -0.2f},
                 {"WorldAudio.audioClip", "Forest"}},
                {{"CameraConfig.pitch", 30},
                 {"CameraConfig.distance", 11},
                 {"CameraFollow.followTarget", game.Guid("Hero")},
                 {"CameraFollow.offset", Vector(0, 0, 3)}})
      .Terrain({{',', {"Path"}},
                {'.', {"Grass"}},
                {'1', {"Brick", 1, "Brick"}},
                {'~', {"Water", 0, "Sand"}},
                {'H', {"Leaves", 2, "Leaves"}}},
               Track)
      .Things({{'P', {"Hero", -90}},
               {'W', {.entity = "Crown", .size = 1.4f}},
               {'c', {"cone"}},
               {'o', {.entity = "Coin", .offset = {0, 0.3f, 0}}}},
              TrackThings)
      .Music("Big adventure");
  return game.Finish();
}

PackedGame MakeTown() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e106", "Little Town",
                 "Find the presents, but not the slimes. Then build more houses!");
  game.Add("Game", "Game", {{"Goal.collectTargets", game.List({"Present"})}});
  game.Add("Hero", "Hero");
  game.AddTreasure("Present", "present");
  game.AddHunters(4, 2.5f);
  game.Add("Friend", "Friend", {{"Dialogue.text", "Hello! I lost my presents. Can you find them?"}});
  game.AddScenery({"tree-round", "bush", "lamp"});
  game.AddControls(true);
  game.AddRescue(-0.8f);
  game.AddCount("Presents left", "Present");
  game.AddWorld("Town",
                {{"WorldHorizon.horizon", Horizon("water")},
                 {"WorldHorizon.height", -1},
                 {"WorldAudio.audioClip", "Forest"}},
                {{"CameraConfig.pitch", 10},
                 {"CameraConfig.distance", 12},
                 {"CameraFollow.followTarget", game.Guid("Hero")}},
                "Edifice")
      .Town(3, {{'c', 1}, {'C', 2}}, TownStoreys)
      .ThingsInTown({{'P', {"Hero"}},
                     {'*', {.entity = "Present", .offset = {0, 0.2f, 0}}},
                     {'A', {"Friend", 180}},
                     {'S', {"Slime"}},
                     {'T', {.entity = "tree-round", .size = 1.6f, .isWild = true}},
                     {'f', {.entity = "bush", .isWild = true}},
                     {'L', {"lamp"}}},
                    TownThings)
      .Music("Sunny meadow");
  return game.Finish();
}

PackedGame MakeMeadow() {
  GameMaker game("c2b1a0de-3f64-4d0e-8a41-5b7f10c4e107", "Empty Meadow",
                 "A hero, a tree and a coin. All the rest is yours!");
  // Makers find at once where to say how one wins.
  game.Add("Game", "Game", {{"Goal.collectTargets", ""}});
  game.Add("Hero", "Hero");
  game.Add("Coin", "Coin");
  game.AddScenery({"tree-round"});
  game.AddControls(true);
  // The grass around it looks as if one could walk on.
  WorldMaker world = game.AddWorld(
      "Meadow",
      {{"WorldWalls.wallsEnabled", true}, {"WorldHorizon.height", -0.2f}, {"WorldAudio.audioClip", "Forest"}},
      {{"CameraConfig.pitch", 25},
       {"CameraConfig.distance", 10},
       {"CameraFollow.followTarget", game.Guid("Hero")}});
  world.Fill({-12, -3, -12}, {12, -2, 12}, "Soil");
  world.Fill({-12, -1, -12}, {12, -1, 12}, "Grass");
  world.Place({"Hero"}, {0.5f, 0, 0.5f});
  world.Place({"Coin"}, {3.5f, 0.3f, 0.5f});
  world.Place({"tree-round"}, {-3.5f, 0, 3.5f});
  world.Music("Sunny meadow");
  return game.Finish();
}

}  // namespace

std::vector<PackedGame> MakeTemplates() {
  return {MakeIsland(), MakeJumps(), MakeGarden(), MakeArena(), MakeTrack(), MakeTown(), MakeMeadow()};
}

}  // namespace Kelbo
