#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

struct Garden {
  const char* name;
  const char* tiles;
  const char* things;
  const char* next;  // none after the last
  bool isSeenFromInside = false;
  bool isLevel = true;  // to which "Next" leads
};

// Whoever starts here walks through the others, too. Machines open a single one, the last one as the
// first of all: it is won at once.
constexpr Garden Gardens[] = {{"Front garden", R"(
 #############
##...........##
#.............#
#....#...#....#
#....#...#....#
#....#...#....#
#.............#
##...........##
 #############
)",
                               R"(
...............
..*.........*..
...............
.....t.........
.P..B..*.....*.
...............
..........S....
..*.........*..
...............
)",
                               "Garden_with_a_pond"},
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
)",
                               "Garden_with_hedges"},
                              {"Garden with hedges", R"(
 #############
##...#.......##
#....#...#....#
#........#....#
#........#....#
#....#........#
#....#........#
##...#...#...##
 #############
)",
                               R"(
...............
..*....*....*..
...............
............N..
.P...........*.
...............
...........N...
..*....*....*..
...............
)",
                               "Garden_of_slimes", true},
                              {"Garden of slimes", R"(
 #############
##...........##
#.............#
#..##.....##..#
#..#.......#..#
#..##.....##..#
#.............#
##...........##
 #############
)",
                               R"(
...............
..*....S....*..
...............
.....*...*.....
.P.....*..h..N.
.....*...*.....
...............
..*....S....*..
...............
)",
                               nullptr},
                              {"First garden", R"(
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
)",
                               "Garden_with_a_pond", false, false}};

// A goal would count the apples of all gardens.
void AddEnd(GameMaker& game, const Garden& garden) {
  const std::string next = !garden.next ? "game win" : std::string(R"(
      if ( game game_value 'garden' ) = 0
        game win
      else
        game go_to_world world:)") + garden.next + R"( vector:-6,0.3,0
        game say_for 'On to the next garden!' 3
        game play sound:Level_up
      end)";
  game.AddRule(std::string(garden.name) + " world", std::string("After the ") + garden.name, R"(
    if ( ( game number_of object:Apple ) = 0 ) once
      ( ( game first object:Hero ) property:Health ) change_setting:Health.healthPoints 3
      )" + next + "\nend");
}

}  // namespace

PackedGame MakeAppleGardens() {
  GameMaker game("b91f6c3e-58d2-4e7a-9c40-6d2a7e1f5b06", "Apple Gardens",
                 "Pick all the apples. Four gardens, each a little harder.");
  game.Add("Game", "Game");
  game.Add("Hero", "Hero",
           {{"SkinCharacter.skinData", CharacterSkin("hero-blue")}, {"Health.healthPoints", 3}});
  game.AddTreasure("Apple", "apple");
  // One sees them between hedges, and where they fly. Each stings but once.
  game.Add("Slime", "Slime",
           {{"SkinCharacter.skinData", CharacterSkin("bee")},
            {"Damager.canDamage", game.List({"Hero"})},
            {"Wander.style", "BackForth"},
            {"Wander.speed", 1.6f}});
  game.MakeStingOnce("Slime");
  game.Add("Heart", "Heart");
  game.AddScenery({"tree-round"});
  game.AddControls(false);
  game.Add("Basket", "Scenery", {{"SkinSimple.skinData", ModelSkin("barrel")}});
  game.AddRule("Basket", "Begin the walk", R"(
    if ( game game_value 'garden' ) = 0
      game set_game_value 'garden' 1
    end
  )");
  game.AddRule("Game", "Tell what to do", R"(
    if ( ( game time ) > 0.5 ) once
      game say_for 'Pick all the apples!' 3
    end
  )");

  // All of a garden is in the picture, also on a phone that is held upright.
  Settings camera = game.TopView();
  camera.push_back({"CameraConfig.distance", -11});
  camera.push_back({"CameraFollow.followTarget", ""});
  const Settings eyes = {{"CameraConfig.type", "FirstPerson"},
                         {"CameraConfig.damping", 0.05f},
                         {"CameraFollow.followTarget", game.Guid("Hero")}};
  for (const Garden& garden : Gardens) {
    WorldMaker world = game.AddWorld(garden.name,
                                     {{"WorldTheme.theme", "meadow"},
                                      {"WorldWalls.wallsEnabled", true},
                                      {"WorldHorizon.horizon", Horizon("water")},
                                      {"WorldHorizon.height", -1},
                                      {"WorldAudio.audioClip", "Forest"}},
                                     garden.isSeenFromInside ? eyes : camera, "TopDown")
                           .Tiles({{'.', 1}, {'~', 2}, {'#', 3}}, garden.tiles)
                           .Things({{'P', {"Hero"}},
                                    {'*', {.entity = "Apple", .offset = {0, 0.2f, 0}}},
                                    {'S', {"Slime", 90}},
                                    {'N', {"Slime"}},
                                    {'B', {"Basket"}},
                                    {'h', {"Heart"}},
                                    {'t', {.entity = "tree-round", .size = 1.1f}}},
                                   garden.things)
                           .Music("Sunny meadow");
    if (!garden.isLevel) world.KeepFromLevels();
    AddEnd(game, garden);
  }
  return game.Finish();
}

}  // namespace Kelbo
