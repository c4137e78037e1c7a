#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

struct Garden {
  const char* name;
  const char* tiles;
  const char* things;
};

constexpr Garden Gardens[] = {{"First garden", R"(
 #############
##...........##
#.............#
#.............#
#.............#
#.............#
#.............#
##...........##
 #############
)",
                               R"(
...............
.....t.........
...........t...
...............
...P.*..*..*...
...............
..t............
.........t.....
...............
)"},
                              {"Garden with a pond", R"(
 #############
##...........##
#.............#
#....~~~~~....#
#....~~~~~....#
#....~~~~~....#
#.............#
##...........##
 #############
)",
                               R"(
...............
..*.........*..
...............
...............
.P...........*.
...............
...............
..*....*....*..
...............
)"},
                              {"Garden with hedges", R"(
 #############
##...#.......##
#....#...#....#
#....#...#....#
#........#....#
#....#...#....#
#....#........#
##...#...#...##
 #############
)",
                               R"(
...............
..*....*....*..
...............
.......S.......
.P............*
...............
...........S...
..*....*....*..
...............
)"},
                              {"Garden of slimes", R"(
 #############
##...........##
#..###...###..#
#..#.......#..#
#.............#
#..#.......#..#
#..###...###..#
##...........##
 #############
)",
                               R"(
...............
..*....S....*..
...............
....*.....*....
.P.....*.....S.
....*.....*....
...............
..*....S....*..
...............
)"}};

}  // namespace

PackedGame MakeAppleGardens() {
  GameMaker game("b91f6c3e-58d2-4e7a-9c40-6d2a7e1f5b06", "Apple Gardens",
                 "Pick all the apples. Four gardens, each a little harder.");
  game.Add("Game", "Game");
  game.Add("Hero", "Hero",
           {{"SkinCharacter.skinData", CharacterSkin("hero-blue")}, {"Health.healthPoints", 5}});
  game.AddTreasure("Apple", "apple");
  game.Add("Slime", "Slime", {{"Damager.canDamage", game.List({"Hero"})}, {"Wander.speed", 1.6f}});
  game.AddScenery({"tree-round"});
  game.AddControls(false);
  // A goal would count the apples of all gardens.
  game.AddRule("Game", "Pick all the apples", R"(
    if ( ( game time ) > 0.5 ) once
      game say_for 'Pick all the apples!' 3
    end
    if ( ( game number_of object:Apple ) = 0 ) once
      game win
    end
  )");

  for (const Garden& garden : Gardens)
    game.AddWorld(garden.name,
                  {{"WorldTheme.theme", "meadow"},
                   {"WorldWalls.wallsEnabled", true},
                   {"WorldHorizon.horizon", Horizon("water")},
                   {"WorldHorizon.height", -1},
                   {"WorldAudio.audioClip", "Forest"}},
                  game.TopView(), std::make_shared<TopDownLevelData>())
        .Tiles({{'.', 1}, {'~', 2}, {'#', 3}}, garden.tiles)
        .Things({{'P', {"Hero"}},
                 {'*', {.entity = "Apple", .offset = {0, 0.2f, 0}}},
                 {'S', {"Slime"}},
                 {'t', {.entity = "tree-round", .size = 1.1f}}},
                garden.things)
        .Music("Sunny meadow");
  return game.Finish();
}

}  // namespace Kelbo
