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
#..#..#...~~~~~~~~~...#..#..#
#.........~~~CCC~~~.........#
#.........~~~CCC~~~.........#
#..#..#...~~~CCC~~~...#..#..#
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
....*.........S..............
........................*....
..*........................*.
.......*.............*.......
.............................
.............................
....S.........t...........*..
.............................
.............................
.......*......P......*.......
.............................
....*.......*.............*..
........................S....
.............................
..*.......S.......*..........
.........................*...
.............................
)";

}  // namespace

PackedGame MakeHedgeMaze() {
  GameMaker game("d3c5a0e6-2b7f-4f19-8c64-1a9e57d0b804", "Hedge Maze",
                 "Pick all the apples in the maze before the time is up.");
  game.Add("Game", "Game", {{"Goal.collectTargets", game.List({"Apple"})}, {"GameTimer.interval", 100}});
  game.Add("Hero", "Hero",
           {{"SkinCharacter.skinData", CharacterSkin("hero-red")}, {"Health.healthPoints", 5}});
  game.AddTreasure("Apple", "apple");
  game.AddHunters(4, 2.6f);
  game.AddScenery({"tree-round"});

  game.AddControls(false);
  game.Add("Clock", "Clock");
  game.AddRule("Game", "Tell what to do", R"(
    if ( ( game time ) > 0.5 ) once
      game say_for 'Pick all the apples!' 4
    end
    if ( ( game number_of object:Apple ) = 3 ) once
      game say_for 'Only three are left!' 3
    end
  )");
  // Nobody can jump here.
  game.AddRule("Hero", "Climb out of the pond", R"(
    if ( ( this position ) element:Y ) < -0.6
      game play sound:Splash
      this move_to vector:0,0.3,-3
    end
  )");

  game.AddWorld("Maze",
                {{"WorldTheme.theme", "meadow"},
                 {"WorldWalls.wallsEnabled", true},
                 {"WorldHorizon.horizon", Horizon("water")},
                 {"WorldHorizon.height", -1},
                 {"WorldAudio.audioClip", "Forest"}},
                game.TopView(), std::make_shared<TopDownLevelData>())
      .Tiles({{'.', 1}, {'~', 2}, {'#', 3}, {'C', 4}}, Garden)
      .Things({{'P', {"Hero"}},
               {'*', {.entity = "Apple", .offset = {0, 0.2f, 0}}},
               {'S', {"Slime"}},
               {'t', {.entity = "tree-round", .size = 1.2f}}},
              Things)
      .Music("Sunny meadow");
  game.SetColor("#B23A6B");
  game.AddQuests(
      {{"3 apples", 30}, {"6 apples", 60}, {"10 apples", 100}, {"14 apples", 140}, {"All the apples", 170}});
  return game.Finish();
}

}  // namespace Kelbo
