#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

constexpr auto Garden = R"(
  #########################  
 ##.......................## 
##.........................##
#..##########...##########..#
#..#.....................#..#
#..#.....................#..#
#..#..#######...#######..#..#
#..#..#...............#..#..#
#..#..#...~~~~.~~~~...#..#..#
#.........~~~...~~~.........#
#.........~~~...~~~.........#
#..#..#...~~~...~~~...#..#..#
#..#..#...~~~~~~~~~...#..#..#
#..#..#...............#..#..#
#..#..#################..#..#
#..#.....................#..#
#..#.....................#..#
#..####...############...#..#
##.........................##
 ##.......................## 
  #########################  
)";

constexpr auto Things = R"(
.............................
.............................
....*..............*.........
.............................
....*.........B..............
........................*....
...........................*.
.......*.............*.......
.............................
.............*...............
....B..........*..........*..
.............t...............
.............................
.......*......P......*.......
.............................
....*.......*.............*..
........................B....
.............................
.......*..........*..........
.........................*...
.............................
)";

}  // namespace

PackedGame MakeHedgeMaze() {
  GameMaker game("d3c5a0e6-2b7f-4f19-8c64-1a9e57d0b804", "Hedge Maze",
                 "Pick all the apples in the maze before the time is up. Each one gives you more.");
  game.Add("Game", "Game",
           {{"Goal.collectTargets", game.List({"Apple"})},
            {"Goal.reachTarget", game.Guid("Golden crown")},
            {"GameTimer.interval", 60}});
  game.Add("Hero", "Hero",
           {{"SkinCharacter.skinData", CharacterSkin("hero-red")}, {"Health.healthPoints", 3}});
  game.AddTreasure("Apple", "apple");
  game.AddTarget("Golden crown", "crown");
  // Lanes are too narrow to pass them; each stings but once.
  game.Add("Bee", "Slime",
           {{"SkinCharacter.skinData", CharacterSkin("bee")},
            {"Damager.canDamage", game.List({"Hero"})},
            {"RelativeMovement.entity", game.Guid("Hero")},
            {"RelativeMovement.distance", 3},
            {"RelativeMovement.speed", 2.2f}});
  game.MakeStingOnce("Bee");
  game.AddScenery({"tree-round"});

  game.AddControls(false);
  game.Add("Clock", "Clock");
  // It follows the hero: a phone that is held upright shows but a part of the maze.
  Settings camera = game.TopView();
  camera.push_back({"CameraConfig.distance", -3});
  game.AddWorld("Maze",
                {{"WorldTheme.theme", "meadow"},
                 {"WorldWalls.wallsEnabled", true},
                 {"WorldHorizon.horizon", Horizon("water")},
                 {"WorldHorizon.height", -1},
                 {"WorldAudio.audioClip", "Forest"}},
                camera, "TopDown")
      .Tiles({{'.', 1}, {'~', 2}, {'#', 3}}, Garden)
      .Things({{'P', {"Hero"}},
               {'*', {.entity = "Apple", .offset = {0, 0.2f, 0}}},
               {'B', {"Bee"}},
               {'t', {.entity = "tree-round", .size = 1.2f}}},
              Things)
      .Music("Sunny meadow");
  game.AddRule("Maze world", "Tell what to do", R"(
    if ( ( game time ) > 0.5 ) once
      game say_for 'Pick all the apples! Each gives you time.' 4
    end
    set clock game first object:Game
    if ( game number_of object:Apple ) changed
      set seconds ( clock property:GameTimer ) setting:GameTimer.interval
      ( clock property:GameTimer ) change_setting:GameTimer.interval ( seconds + 4 )
    end
    if ( ( game number_of object:Apple ) = 0 ) once
      game say_for 'A crown! Quick, to the island!' 4
      game play sound:Level_up
      game create_at vector:0,0.2,1 object:Golden_crown
      game show_effect_at vector:0,0.5,1 effect:appear
    end
    if ( ( game number_of object:Apple ) = 3 ) once
      game say_for 'Only three are left! More bees are coming!' 3
      game create_at vector:-6,0.3,-5 object:Bee
      game create_at vector:6,0.3,-5 object:Bee
    end
    if ( ( game time ) > ( ( ( clock property:GameTimer ) setting:GameTimer.interval ) - 0.5 ) ) once
      game say_for 'The time is up!' 3
    end
  )");
  // Nobody can jump here.
  game.AddRule("Maze world", "Climb out of the pond", R"(
    set hero game first object:Hero
    if ( ( hero position ) element:Y ) < -0.35
      game play sound:Splash
      hero move_to vector:0,0.3,-3
    end
  )");
  game.SetColor("#B23A6B");
  game.AddQuests(
      {{"3 apples", 30}, {"6 apples", 60}, {"10 apples", 100}, {"14 apples", 140}, {"All the apples", 170}});
  return game.Finish();
}

}  // namespace Kelbo
