#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

constexpr auto Terrain = R"(
##############################
#............................#
#..11....................11..#
#..11........,,,,........11..#
#..........,,,,,,,,..........#
#.........,,......,,.........#
#........,,........,,........#
#.......,,..........,,.......#
#.......,,....,,....,,.......#
#.......,,...,,,,...,,.......#
#.......,,...,,,,...,,.......#
#.......,,....,,....,,.......#
#.......,,..........,,.......#
#........,,........,,........#
#.........,,......,,.........#
#..........,,,,,,,,..........#
#..11........,,,,........11..#
#..11....................11..#
#............................#
##############################
)";

constexpr auto Things = R"(
..............................
.T....g......r.......g.....T..
...L.....................L....
..........g...................
.....T....................g...
..........................T...
...g.......r..................
..............................
..r............*..............
.T..........................T.
...........................g..
....g..........P..............
..............................
..T....r....................T.
........................g.....
.....g.............T..........
...L.....................L....
............g......g..........
.T.............T.......g...T..
..............................
)";

}  // namespace

PackedGame MakeGhostNight() {
  GameMaker game("3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02", "Ghost Night",
                 "Stay away from the ghosts until the sun comes up. Magic lights blow them away.");
  game.Add("Game", "Game", {{"GameTimer.interval", 120}, {"GameTimer.winOnTimerFinished", true}});
  game.Add("Hero", "Hero", {{"SkinCharacter.skinData", CharacterSkin("wizard")}, {"Health.healthPoints", 5}});
  game.Add("Ghost", "Ghost",
           {{"Damager.canDamage", game.List({"Hero"})},
            {"RelativeMovement.entity", game.Guid("Hero")},
            {"RelativeMovement.speed", 2.8f},
            {"Lifetime.time", 14}});
  game.Add("Magic light", "Coin",
           {{"SkinSimple.skinData", ModelSkin("magic-ball")},
            {"Collectable.score", 10},
            {"Collectable.sound", "Magic"},
            {"Collectable.effect", Effect("magic")}});
  game.Add("Heart", "Heart");
  game.AddScenery({"tree-fir", "grass", "rock", "lamp"});

  game.AddControls(false);
  game.Add("Clock", "Clock");

  // Each wave is bigger than the one before, and comes from the other side.
  game.AddRule("Game", "Waves of ghosts", R"(
    if ( ( game time ) > 0.5 ) once
      game say_for 'Stay away from the ghosts!' 4
    end
    if ( ( game time ) > 11 ) once
      game say_for 'Magic lights blow them away!' 4
    end
    if ( ( game time ) > 60 ) once
      game say_for 'Midnight! The big ghosts wake up!' 4
      game play sound:Roar
    end
    if ( ( game time ) > 105 ) once
      game say_for 'Soon the sun comes up!' 4
    end
    if ( ( game time ) > 105 )
      ( this_world property:WorldLight ) change_setting:WorldLight.intensity ( ( ( game time ) - 89 ) / 20 )
    end
    if game every 8
      set hero ( game first object:Hero ) position
      set away ( ( hero + vector:0.1,0,0.1 ) normalized ) * -7
      set left 1 + ( game time ) / 40
      while left > 0
        set place away + ( game random_direction ) * 4
        set ghost game create_at place object:Ghost
        if ( ( game time ) > 60 ) and ( left > 2 )
          ghost set_size 1.7
        end
        game show_effect_at place effect:smoke
        set left left - 1
      end
      game play sound:Ghost
    end
    if game every 25
      game create_at vector:0,0.3,0 object:Heart
    end
    if game every 12
      game create_at ( ( game random_direction ) * 8 ) object:Magic_light
    end
  )");
  game.AddRule("Magic light", "Blow the ghosts away", R"(
    if ( this property:Collisions ) has_touched object:Hero
      send_event event:light
    end
  )");
  game.AddRule("Ghost", "Fear the light", R"(
    if on_event event:light
      game show_effect_at ( this position ) effect:smoke
      this destroy
    end
  )");
  // Else each of a clump would take a heart.
  game.AddRule("Ghost", "Vanish after a hit", R"(
    if ( this property:Collisions ) has_touched object:Hero
      send_event event:light
    end
  )");

  game.AddWorld("Graveyard",
                {{"WorldWalls.wallsEnabled", true},
                 {"WorldSky.sky", Sky("night")},
                 {"WorldFilter.filter", Filter("cold")},
                 {"WorldHorizon.horizon", Horizon("space")},
                 {"WorldHorizon.height", -1},
                 {"WorldLight.intensity", 0.8f},
                 {"WorldAudio.audioClip", "Cave"}},
                {{"CameraConfig.type", "TwoHalfD"},
                 {"CameraConfig.pitch", 8},
                 {"CameraConfig.distance", 6},
                 {"CameraFollow.followTarget", ""}})
      .Terrain(
          {{'.', {"Dark Rock"}}, {'1', {"Stone", 1, "Stone"}}, {'#', {"Stone", 1, "Stone"}}, {',', {"Path"}}},
          Terrain)
      .Things({{'P', {"Hero"}},
               {'*', {.entity = "Magic light", .size = 1.5f}},
               {'T', {.entity = "tree-fir", .size = 1.3f, .isWild = true}},
               {'g', {.entity = "grass", .isWild = true}},
               {'r', {.entity = "rock", .isWild = true}},
               {'L', {"lamp"}}},
              Things)
      .Music("Moonlit cave");
  game.SetColor("#4B3F94");
  game.AddQuests({{"A light", 10}, {"2 lights", 20}, {"3 lights", 30}, {"5 lights", 50}, {"7 lights", 70}});
  return game.Finish();
}

}  // namespace Kelbo
