#include "tools/SampleGames/Models.h"
#include "tools/SampleGames/SampleGames.h"

namespace Kelbo {

using namespace EntitySettings;

namespace {

// Everything in it is named after the kit.
GameMaker Begin(const char* name, const char* description) {
  GameMaker kit("4d0a6f7c-91b3-4e58-a2f6-07c5d8e3b100", name, description);
  kit.Mean("Hero");
  return kit;
}

PackedKit MakeSlime() {
  GameMaker kit = Begin("Squashy slime", "Jump on it! From the side it bites.");
  kit.Add("Squashy slime", "Slime",
          {{"Wander.style", "BackForth"},
           {"Wander.speed", 1.5f},
           {"RelativeMovement.distance", 0},
           {"Damager.canDamage", ""}});  // its rule bites
  kit.MakeSquashable("Squashy slime");
  return kit.FinishKit("Squashy slime", "Monsters");
}

PackedKit MakeGhost() {
  GameMaker kit = Begin("Sleepy ghost", "It sleeps until you come near. Then run!");
  kit.Add("Sleepy ghost", "Ghost",
          {{"Damager.canDamage", kit.List({"Hero"})},
           {"RelativeMovement.entity", kit.Guid("Hero")},
           {"RelativeMovement.distance", 4},
           {"RelativeMovement.speed", 3.5f}});
  return kit.FinishKit("Sleepy ghost", "Monsters");
}

PackedKit MakeCampfire() {
  GameMaker kit = Begin("Campfire", "Sit beside it and get your health back.");
  kit.Add("Campfire", "My model", kit.Build("Campfire", Models::Campfire));
  kit.AddRule("Campfire", "Warm the hero", R"(
    set hero game first object:Hero
    if game every 1
      if ( ( ( hero position ) - ( this position ) ) magnitude ) < 2
        set health ( hero property:Health ) setting:Health.healthPoints
        ( hero property:Health ) change_setting:Health.healthPoints ( math min ( health + 1 ) 5 )
        game show_effect_at ( hero position ) effect:heal
      end
    end
  )");
  return kit.FinishKit("Campfire", "Helpers");
}

PackedKit MakeTrampoline() {
  GameMaker kit = Begin("Trampoline", "Throws you high up into the air.");
  kit.Add("Trampoline", "Scenery",
          {{"SkinSimple.skinData", ModelSkin("spring")}, {"Collisions.isTrigger", true}});
  kit.MakeSpringy("Trampoline", "Spring");
  return kit.FinishKit("Trampoline", "Helpers");
}

PackedKit MakeRobot() {
  GameMaker kit = Begin("Chatty robot", "Tells a joke. Change what it says!");
  kit.Add("Chatty robot", "Friend",
          {{"SkinCharacter.skinData", CharacterSkin("robot")},
           {"Dialogue.text", "Why are ghosts bad at lying? You can see right through them!"}});
  return kit.FinishKit("Chatty robot", "Helpers");
}

PackedKit MakeChest() {
  GameMaker kit = Begin("Treasure chest", "50 points for whoever finds it.");
  kit.Add("Treasure chest", "Coin",
          {{"SkinSimple.skinData", ModelSkin("chest")},
           {"Collectable.score", 50},
           {"Collectable.sound", "Chest"},
           {"Collectable.effect", Effect("coins")}});
  return kit.FinishKit("Treasure chest", "Treasures");
}

PackedKit MakeModel(const char* name, const char* description, const std::vector<ModelPart>& parts) {
  GameMaker kit = Begin(name, description);
  kit.Add(name, "My model", kit.Build(name, parts));
  return kit.FinishKit(name, "To look at");
}

PackedKit MakeStopwatch() {
  GameMaker kit = Begin("Stopwatch", "Counts the seconds since the start.");
  kit.Add("Stopwatch", "Number",
          {{"UIIcon.iconGuid", Icon("clock")}, {"SkinUI.anchoredPosition", Vector(0, -64)}});
  kit.AddRule("Stopwatch", "Count the seconds", R"(
    this property:UINumber change_setting:UINumber.number ( round ( game time ) )
  )");
  return kit.FinishKit("Stopwatch", "Numbers");
}

PackedKit MakeCoinsLeft() {
  GameMaker kit = Begin("Coins left", "Shows how many of your first Coin are left in this world.");
  kit.Mean("Coin");
  kit.AddCount("Coins left", "Coin");
  return kit.FinishKit("Coins left", "Numbers");
}

}  // namespace

std::vector<PackedKit> MakeKits() {
  return {MakeSlime(),
          MakeGhost(),
          MakeCampfire(),
          MakeTrampoline(),
          MakeRobot(),
          MakeChest(),
          MakeModel("Snowman", "With a hat and a scarf.", Models::Snowman),
          MakeModel("Rocket", "Ready for the moon.", Models::Rocket),
          MakeStopwatch(),
          MakeCoinsLeft()};
}

}  // namespace Kelbo
