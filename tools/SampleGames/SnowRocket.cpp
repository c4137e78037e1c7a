#include "tools/SampleGames/Models.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

struct Place {
  const char* name;
  const char* tiles;
  const char* things;
  const char* music;
};

constexpr Place Places[] = {{"Crash site", R"(
  #################  
 ##.......#.......## 
##........#........##
#....##...#...##....#
#....##.......##....#
#...................#
#...................#
#...................#
#...................#
#####...........#####
#.......~~~~~.......#
#.......~~~~~.......#
##.................##
 ##...............## 
  #################  
)",
                             R"(
.....................
...t.............t...
...C............G....
.....................
..n..n...............
....n.....R..........
.....................
.......P.....F.......
..t...............t..
.....................
.....................
.....................
....t.1.........t....
.....................
.....................
)",
                             "Sunny meadow"},
                            {"Ice cave", R"(
#####################
#.........#.........#
#.........#.........#
#..###.........###..#
#..#.............#..#
#..#....#####....#..#
#.......#...#.......#
#.......#...#.......#
#..#....#...#....#..#
#..#.............#..#
#..###.........###..#
#.........#.........#
#.........#.........#
#####################
)",
                             R"(
.....................
..2..................
.....S...............
.....................
..........S..........
.....................
..........3..........
.....................
.....F...............
.....................
.....................
.................C...
.....................
.....................
)",
                             "Moonlit cave"},
                            {"Snowmen", R"(
  #################  
 ##...............## 
##.................##
#...................#
#......##...##......#
#......#.....#......#
#...................#
#...................#
#......#.....#......#
#......##...##......#
#...................#
##.................##
 ##...............## 
  #################  
)",
                             R"(
.....................
.....................
...............t.....
...M.............M...
.....................
.....................
..........4..........
.....................
.....................
.....................
...M............F....
.....G...........t...
.....................
.....................
)",
                             "Big adventure"}};

void AddModels(GameMaker& game) {
  const Settings ghostly = {{"Collisions.isTrigger", true}};
  game.Add("Rocket", "My model", game.Build("Rocket", Models::Rocket) + ghostly);
  game.AddRule("Rocket", "Fly home", R"(
    if ( this property:Collisions ) has_touched object:Hero
      if ( game game_value 'parts' ) > 3
        game show_effect_at ( this position ) effect:explosion
        game play sound:Explosion
        game say_for 'Three, two, one, home!' 3
        game win
      else
        game say_for 'It needs four parts to fly.' 3
        game play sound:No
      end
    end
  )");
  game.Add("Campfire", "My model", game.Build("Campfire", Models::Campfire) + ghostly);
  game.AddRule("Campfire", "Warm the hero", R"(
    set way ( ( game first object:Hero ) position ) - ( this position )
    if ( way magnitude ) < 2
      if ( game game_value 'cold' ) > 0.1
        game play sound:Fire
        game show_effect_at ( this position ) effect:fire
      end
      game set_game_value 'cold' 0
    end
  )");
  // They turn, so one can see where the next snowball goes.
  game.Add("Snowball", "Spikes",
           {{"SkinSimple.skinData", ModelSkin("snowball")},
            {"Damager.canDamage", game.List({"Hero"})},
            {"Movable", {}},
            {"MoveForward.speed", 5},
            {"Lifetime.time", 2}});
  game.Add("Snowman", "My model",
           game.Build("Snowman", Models::Snowman) + Settings{{"Turret.projectile", game.Guid("Snowball")},
                                                             {"Turret.rate", 0.6f},
                                                             {"Turret.projectileSize", 0.7f},
                                                             {"Rotate.speed", 40}});
}

}  // namespace

PackedGame MakeSnowRocket() {
  GameMaker game("95d8f3a4-6be1-4c27-b05d-2c8e71a9f408", "Snow Rocket",
                 "Find four parts of your rocket. Warm up at the fires, or you freeze!");
  game.Add("Game", "Game");
  game.Add("Hero", "Hero",
           {{"SkinCharacter.skinData", CharacterSkin("hero-green")}, {"Health.healthPoints", 5}});
  AddModels(game);
  for (const auto& [part, model] :
       {std::pair{"Wheel", "wheel"}, {"Gear", "gear"}, {"Key", "key"}, {"Fuel", "potion"}}) {
    game.AddTreasure(part, model);
    game.AddRule(part, std::string("Keep the ") + part, R"(
      if ( this property:Collisions ) has_touched object:Hero
        game set_game_value 'parts' ( ( game game_value 'parts' ) + 1 )
      end
    )");
  }
  game.AddHunters(4, 2.4f);
  game.Add("Cave portal", "Portal");
  game.Add("Garden portal", "Portal");
  game.AddScenery({"tree-fir", "rock"});

  game.AddControls(false);
  game.Add("Parts", "Number", {{"UIIcon.iconGuid", Icon("gear")}});
  game.AddRule("Parts", "Show what is found", R"(
    this property:UINumber change_setting:UINumber.number ( game game_value 'parts' )
  )");
  game.Add("Warmth", "Bar", {{"UIBar.color", Color("orange")}});
  game.AddRule("Warmth", "Get colder", R"(
    if game every 0.5
      set more 0.008
      if ( game game_value 'parts' ) > 2
        set more 0.012
      end
      game set_game_value 'cold' ( ( game game_value 'cold' ) + more )
    end
    this property:UIBar change_setting:UIBar.value ( 1 - ( game game_value 'cold' ) )
  )");
  game.AddRule("Game", "Freeze", R"(
    if ( ( game time ) > 0 ) once
      game set_game_value 'cold' 0
      game set_game_value 'parts' 0
    end
    if ( ( game time ) > 0.5 ) once
      game say_for 'Find four parts for the rocket!' 4
    end
    if ( ( game game_value 'cold' ) > 0.7 ) once
      game say_for 'Brrr! Quick, to a fire!' 3
    end
    if ( ( game game_value 'cold' ) > 0.99 ) once
      game play sound:Hurt
      game say_for 'You froze!' 3
      game lose
    end
  )");

  // It follows the hero: a phone that is held upright shows but a part of a place.
  Settings camera = game.TopView();
  camera.push_back({"CameraConfig.distance", -4});
  for (const Place& place : Places)
    game.AddWorld(place.name,
                  {{"WorldTheme.theme", "winter"},
                   {"WorldWalls.wallsEnabled", true},
                   {"WorldHorizon.horizon", Horizon("snow")},
                   {"WorldHorizon.height", -1},
                   {"WorldAudio.audioClip", "Cave"}},
                  camera, "TopDown")
        .Tiles({{'.', 1}, {'~', 2}, {'#', 3}}, place.tiles)
        .Things({{'P', {"Hero"}},
                 {'R', {"Rocket"}},
                 {'F', {.entity = "Campfire", .size = 1.4f}},
                 {'M', {"Snowman"}},
                 {'C', {"Cave portal"}},
                 {'G', {"Garden portal"}},
                 {'1', {.entity = "Wheel", .size = 1.4f}},
                 {'2', {"Gear"}},
                 {'3', {"Key"}},
                 {'4', {"Fuel"}},
                 {'S', {"Slime"}},
                 {'t', {.entity = "tree-fir", .size = 1.2f, .isWild = true}},
                 {'n', {.entity = "rock", .isWild = true}}},
                place.things)
        .Music(place.music);
  game.Link("Cave portal", "Crash site", "Ice cave");
  game.Link("Garden portal", "Crash site", "Snowmen");
  game.SetColor("#3E78B8");
  game.AddQuests({{"A part", 10}, {"2 parts", 20}, {"3 parts", 30}, {"All parts", 40}});
  return game.Finish();
}

}  // namespace Kelbo
