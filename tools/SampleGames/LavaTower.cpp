#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

constexpr auto Tower = R"(
cccc................cccc
cccc................cccc
cccc................cccc
cccc................cccc
cccc.............H..cccc
rrrs...........cccc.srrr
rrrs................srrr
rrrs.......ggg......srrr
rrrs................srrr
rrrs...........ggg..srrr
rrrs................srrr
rrrs.......ggg......srrr
rrrs................srrr
rrrs...ggg..........srrr
rrrs................srrr
rrrs.......ggg......srrr
rrrs............o...srrr
rrrs...........ggg..srrr
rrrs................srrr
rrrs.......bbb......srrr
rrrs................srrr
rrrs...bbb..........srrr
rrrs................srrr
rrrs.......bbbbbbbbbsrrr
rrrs................srrr
rrrs...bbb..........srrr
rrrs................srrr
rrrs.......bbb......srrr
rrrs................srrr
rrrs...........bbb..srrr
rrrs................srrr
rrrs......ssss......srrr
rrrs.............o..srrr
rrrs...........ssss.srrr
rrrs................srrr
rrrs......ssss......srrr
rrrs................srrr
rrrs.ssss...........srrr
rrrs................srrr
rrrs......ssss......srrr
rrrs................srrr
rrrs...........ssss.srrr
rrrs.......o........srrr
rrrs......www.......srrr
rrrs................srrr
rrrs..........www...srrr
rrrs................srrr
rrrs......www.......srrr
rrrs..f.............srrr
rrrs..www...........srrr
rrrs...........o....srrr
rrrs......wwwwwwwwwwsrrr
rrrs................srrr
rrrs..www...........srrr
rrrs.......o........srrr
rrrs......www.......srrr
rrrs................srrr
rrrs..........www...srrr
rrrs................srrr
rrrs......bbb.......srrr
rrrs..f.............srrr
rrrs..bbb...........srrr
rrrs.......o........srrr
rrrs......bbb.......srrr
rrrs................srrr
rrrs...........bbb..srrr
rrrs............o...srrr
rrrs......bbb..bb...srrr
rrrs................srrr
rrrs..bbb...........srrr
rrrs.o..............srrr
rrrs.bb...bbb.......srrr
rrrs................srrr
rrrs...........bbb..srrr
rrrs................srrr
rrrs......ssss......srrr
rrrs...o............srrr
rrrs.ssss...........srrr
rrrs......f.........srrr
rrrs......ssss......srrr
rrrs.............o..srrr
rrrs...........ssss.srrr
rrrs................srrr
rrrs......ssss......srrr
rrrs..P.............srrr
rrrs.ssss...........srrr
rrrs................srrr
rrrs~~~~~~~~~~~~~~~~srrr
rrrs~~~~~~~~~~~~~~~~srrr
rrrssssssssssssssssssrrr
)";

}  // namespace

PackedGame MakeLavaTower() {
  GameMaker game("e8b1f4d7-6a3c-4d52-9e07-c2f5813a6b05", "Lava Tower",
                 "The lava rises. Jump from ledge to ledge to the crown.");
  game.Add("Game", "Game", {{"Goal.reachTarget", game.Guid("Crown")}});
  game.Add("Hero", "Hero", {{"SkinCharacter.skinData", CharacterSkin("hero-blue")}, {"Jump.height", 2.6f}});
  game.Add("Coin", "Coin", {{"Collectable.score", 5}});
  game.AddTarget("Crown", "crown");
  game.AddScenery({"flower"}, true);
  game.AddControls(true);
  game.Add("Coins", "Score");

  game.AddWorld("Tower", {{"WorldSky.sky", Sky("sunset")}, {"WorldAudio.audioClip", "Cave"}},
                {{"CameraConfig.type", "SideScrolling"},
                 {"CameraFollow.followTarget", game.Guid("Hero")},
                 {"CameraFollow.offset", Vector(0, 1.5f)}},
                "SideScrolling")
      .Side({{'s', "Stone"},
             {'b', "Brick"},
             {'w', "Wood"},
             {'g', "Grass"},
             {'c', "Cloud"},
             {'r', "Dark Rock"},
             {'~', "Lava"}},
            {{'P', {"Hero", 90}},
             {'o', {.entity = "Coin", .offset = {0, 0.3f, 0}}},
             {'f', {.entity = "flower", .isWild = true, .offset = {0, 0, 0.2f}}},
             {'H', {"Crown"}}},
            Tower)
      .Music("Boss fight");
  // Row by row; the value counts them. First there is time to look around. Whoever climbs
  // fast hears it coming, too.
  game.AddRule("Tower world", "The lava rises", R"(
    if ( ( game time ) > 0.5 ) once
      game say_for 'Climb! The lava is rising.' 4
    end
    if game every 1.7
      set rows 0
      if ( ( game time ) > 6 )
        set rows 1
      end
      set hero ( game first object:Hero ) position
      if ( ( hero element:Y ) - ( game game_value 'lava' ) ) > 17
        set rows 2
      end
      while rows > 0
        set row ( game game_value 'lava' ) + 3
        set column -8
        while column < 8
          set place math make_vector column ( row + 0.5 ) 0
          if ( game block_at place ) = 0
            game set_block_at place 15
          end
          set column column + 1
        end
        game set_game_value 'lava' ( row - 2 )
        set rows rows - 1
      end
    end
  )");
  // The last ledges are of grass, the first of the blocks. They grow again for whoever
  // falls.
  game.AddRule("Tower world", "Grass breaks", R"(
    set place ( ( game first object:Hero ) position ) - vector:0,0.5,0
    if ( game block_at place ) = 1
      if ( ( game game_value 'grass' ) = 0 )
        game set_game_value 'grass' 1
        game say_for 'The grass breaks! Keep jumping!' 3
      end
      set one game block_at ( place - vector:1,0,0 )
      set other game block_at ( place + vector:1,0,0 )
      wait 1.1
      game set_block_at place 0
      game set_block_at ( place + vector:1,0,0 ) 0
      game set_block_at ( place - vector:1,0,0 ) 0
      game show_effect_at place effect:dust
      game play sound:Break
      wait 2
      game set_block_at place 1
      game set_block_at ( place + vector:1,0,0 ) other
      game set_block_at ( place - vector:1,0,0 ) one
    end
  )");
  game.AddRule("Tower world", "Lava burns", R"(
    set hero ( game first object:Hero ) position
    if ( ( hero element:Y ) < ( ( game game_value 'lava' ) + 2.5 ) ) once
      game show_effect_at hero effect:smoke
      game play sound:Fire
      game say_for 'The lava was faster!' 3
      game lose
    end
  )");
  game.SetColor("#8E2F2F");
  game.AddQuests({{"2 coins", 10}, {"4 coins", 20}, {"6 coins", 30}, {"8 coins", 40}, {"All the coins", 50}});
  return game.Finish();
}

}  // namespace Kelbo
