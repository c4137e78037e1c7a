#include "tools/SampleGames/GameMaker.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

// Nobody can jump up to the portal on the left: it is the way back from the cave's end.
constexpr auto Hills = R"(
........................................................................................................
......................................................................................................cc
......................................................................................................cc
c..W..........................................B..........s...s........................................==
c===.......................ss............B........s..F...................B....s....B..................==
=................................................cccccc......................................l.s...O..==
=...................F.s.........s..^^...s.l..cccc======..===....h..sl..^^..s.............s.ccccccccccc==
=....M...P.s..s..l..cccccc....ccccccccccccccc==========.........ccccccccccccc...ccccccccccc=============
=ccccccccccccccccccc======....=========================.........=============...========================
==========================....=========================.........=============...========================
==========================....=========================.........=============...========================
)";

constexpr auto Cave = R"(
...........................................................................................................
.........................................................................................................ii
i........................................................................................................ii
i........................................................................................................kk
k................................B...s....s..............................................................kk
k...............................................................s.....B.....B..............l.s..s..s..W..kk
k................ss..B.........................s..^^....l...............................s.iiiiiiiiiiiiiiikk
k..............................iiiii...===....iiiiiiiiiiii..F............s.......s...iiiiikkkkkkkkkkkkkkkkk
k.OPF...l..s............^^..s..kkkkk..........kkkkkkkkkkkkiiiii...iiiiiiiiiiiiiiiiiiikkkkkkkkkkkkkkkkkkkkkk
kiiiiiiiiiiiiiii....iiiiiiiiiiikkkkk..........kkkkkkkkkkkkkkkkk...kkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkk
kkkkkkkkkkkkkkkk....kkkkkkkkkkkkkkkk..........kkkkkkkkkkkkkkkkk...kkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkk
kkkkkkkkkkkkkkkk....kkkkkkkkkkkkkkkk..........kkkkkkkkkkkkkkkkk...kkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkkk
)";

const std::vector<std::string> Sweet = {R"(
................
................
................
.kk..........kk.
.kpk..kkkk..kpk.
.kppkkrrwrkkppk.
.kppkwwrrrwkppk.
..kkkrrrwwrkkk..
..kkkrwwrrrkkk..
.kppkwrrrwwkppk.
.kppkkrwwrkkppk.
.kpk..kkkk..kpk.
.kk..........kk.
................
................
................
)",
                                        R"(
................
................
.kkk........kkk.
.kpk..kkkk..kpk.
.kppkkrwwrkkppk.
.kppkrwrrrrkppk.
..kkkwrrrwwkkk..
..kkkwwrrrwkkk..
.kppkrrrrwrkppk.
.kppkkrwwrkkppk.
.kpk..kkkk..kpk.
.kkk........kkk.
................
................
................
................
)"};

const std::vector<std::string> Bat = {R"(
................
................
.k............k.
.kk..........kk.
.kvk..k..k..kvk.
.kvvk.kkkk.kvvk.
.kvvvkvvvvkvvvk.
.kvvvvyvvyvvvvk.
..kvvvvvvvvvvk..
...kkkvwwvkkk...
......kvvk......
......kkkk......
................
................
................
................
)",
                                      R"(
................
................
................
................
......k..k......
......kkkk......
..kkkkvvvvkkkk..
.kvvvvyvvyvvvvk.
kvvvvvvvvvvvvvvk
kvvkkvvwwvvkkvvk
kvk..kkvvkk..kvk
kk....kkkk....kk
k..............k
................
................
................
)"};

const std::vector<std::string> Monster = {R"(
..kk........kk..
..kyk......kyk..
...kykkkkkkyk...
...kttttttttk...
..kttttttttttk..
.kttwwwttwwwttk.
.kttwkwttwkwttk.
.kttwwwttwwwttk.
.kttttttttttttk.
.ktttkkkkkktttk.
.kttkrrrrrrkttk.
.kttkwrrrrwkttk.
.ktttkkkkkktttk.
.kttttttttttttk.
..kttkkkkkkttk..
..kkkk....kkkk..
)",
                                          R"(
................
..kk........kk..
..kykkkkkkkkyk..
...kttttttttk...
..kttttttttttk..
.kttwwwttwwwttk.
.kttwkwttwkwttk.
.kttwwwttwwwttk.
.kttttttttttttk.
.kttttttttttttk.
.kttttkkkkttttk.
.kttttttttttttk.
.kttttttttttttk.
.kttttttttttttk.
..kttkkkkkkttk..
..kkkk....kkkk..
)",
                                          R"(
..kk........kk..
..kyk......kyk..
...kykkkkkkyk...
...kttttttttk...
..kttttttttttk..
.ktttkttttktttk.
.kttktkttktkttk.
.kppttttttttppk.
.kppttttttttppk.
.kttkkkkkkkkttk.
.kttkwwwwwwkttk.
.ktttkrrrrktttk.
.kttttkkkkttttk.
.kttttttttttttk.
..kttkkkkkkttk..
..kkkk....kkkk..
)"};

const std::vector<std::string> Lollipop = {R"(
.....kkkkkk.....
...kkppwwppkk...
..kppwwppppwpk..
..kpwppwwppwpk..
.kppwpwppwpwppk.
.kppwpwppwpwppk.
.kppwppwwpwpppk.
..kppwpppwwppk..
..kpppwwwppppk..
...kkppppppkk...
.....kkkkkk.....
......kwwk......
......kwwk......
......kwwk......
......kwwk......
......kwwk......
)"};

void AddPaintings(GameMaker& game) {
  game.Add("Sweet", "Painting",
           game.Paint("Sweet", Sweet, {{"wobbles", 3, {0, 1}}}) +
               Settings{{"Collisions.isTrigger", true}, {"Collectable.score", 10}});
  game.AddRule("Sweet", "Count what is in the bag", R"(
    if ( this property:Collisions ) has_touched object:Hero
      game set_game_value 'sweets' ( ( game game_value 'sweets' ) + 1 )
    end
  )");
  game.Add(
      "Bat", "Painting",
      game.Paint("Bat", Bat, {{"flies", 6, {0, 1}}}) + Settings{{"Collisions.isTrigger", true},
                                                                {"Movable", {}},
                                                                {"Yoyo.range", 1.6f},
                                                                {"Yoyo.speed", 2.2f},
                                                                {"Yoyo.delayAtEnds", 0.4f},
                                                                {"Yoyo.pushPlayer", false},
                                                                {"Damager.canDamage", game.List({"Hero"})}});
  const Settings monster =
      game.Paint("Monster", Monster, {{"hungry", 2, {0, 1}}, {"happy", 1, {2}}, {"eats", 5, {2, 0}}});
  game.Add("Monster", "Painting", monster + Settings{{"Collisions.isTrigger", true}});
  game.AddRule("Monster", "Eat", R"(
    if ( this property:Collisions ) has_touched object:Hero
      if ( game game_value 'sweets' ) > 19
        this property:SkinSprite play_animation_named 'eats'
        game show_effect_at ( this position ) effect:hearts
        game say_for 'Yum! Thank you!' 3
        game play sound:Heal
        wait 2
        game win
      else
        game say_for 'That is not enough! I want 20 sweets.' 3
        game play sound:Roar
      end
    end
  )");
  game.Add("Lollipop", "Painting",
           game.Paint("Lollipop", Lollipop, {}) + Settings{{"Collisions.isTrigger", true}});

  // Looks at the player from the screen.
  game.Add("Its face", "Screen painting",
           {{"UISprite.sprite", monster[0].value},
            {"UISprite.anim", monster[1].value},
            {"SkinUI.anchor", "TopRight"},
            {"SkinUI.anchoredPosition", Vector(-14, -60)}});
  game.AddRule("Its face", "Look forward to dinner", R"(
    if ( ( game game_value 'sweets' ) > 19 ) once
      this property:UISprite play_screen_animation_named 'happy'
      wait 2
      game say_for 'That is enough! Through the portal, back to the monster!' 4
      game play sound:Level_up
    end
  )");
}

}  // namespace

PackedGame MakeHungryMonster() {
  GameMaker game("7c41e9b2-0d5a-4f83-a6c7-91be3d20f507", "Hungry Monster",
                 "It wants 20 sweets for dinner. Beware of the bats!");
  game.Add("Game", "Game");
  game.Add("Hero", "Hero",
           {{"SkinCharacter.skinData", CharacterSkin("hero-yellow")},
            {"Health.healthPoints", 5},
            {"Jump.height", 2.6f}});
  AddPaintings(game);
  game.Add("Spikes", "Spikes", {{"Damager.canDamage", game.List({"Hero"})}});
  game.AddFlags(-3);
  game.Add("Cave portal", "Portal");
  game.Add("Home portal", "Portal");
  game.Add("Heart", "Heart");
  game.AddControls(true);
  game.Add("Sweets", "Number");
  game.AddRule("Sweets", "Show what is in the bag", R"(
    this property:UINumber change_setting:UINumber.number ( game game_value 'sweets' )
  )");
  game.AddRule("Game", "Tell what to do", R"(
    if ( ( game time ) > 0 ) once
      game set_game_value 'sweets' 0
    end
    if ( ( game time ) > 0.5 ) once
      game say_for 'The monster is hungry! Find 20 sweets.' 4
    end
  )");

  const Settings camera = game.SideView();
  const PlacedLegend things = {{'P', {"Hero", 90}},
                               {'s', {.entity = "Sweet", .size = 1.3f, .offset = {0, 0.1f, 0}}},
                               {'B', {.entity = "Bat", .size = 1.3f}},
                               {'^', {"Spikes"}},
                               {'F', {.entity = "Flag", .offset = {0, 0, 0.3f}}},
                               {'O', {"Cave portal"}},
                               {'W', {"Home portal"}},
                               {'h', {"Heart"}},
                               {'M', {.entity = "Monster", .size = 3}},
                               {'l', {.entity = "Lollipop", .size = 2.2f, .offset = {0, 0, 0.45f}}}};
  game.AddWorld("Candy hills", {{"WorldSky.sky", Sky("candy")}, {"WorldAudio.audioClip", "Forest"}}, camera,
                "SideScrolling")
      .Side({{'c', "Candy"}, {'=', "Cloud"}}, things, Hills)
      .Music("Sunny meadow");
  game.AddWorld("Chocolate cave", {{"WorldSky.sky", Sky("night")}, {"WorldAudio.audioClip", "Cave"}}, camera,
                "SideScrolling")
      .Side({{'i', "Snow"}, {'k', "Soil"}, {'=', "Cloud"}}, things, Cave)
      .Music("Moonlit cave");
  game.Link("Cave portal", "Candy hills", "Chocolate cave");
  game.Link("Home portal", "Chocolate cave", "Candy hills");
  game.SetColor("#C2549B");
  game.AddQuests(
      {{"5 sweets", 50}, {"10 sweets", 100}, {"15 sweets", 150}, {"20 sweets", 200}, {"25 sweets", 250}});
  return game.Finish();
}

}  // namespace Kelbo
