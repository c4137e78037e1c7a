/*
 * Tests the heroes that follow the player, and the skins the player wears. Most cases put one hero
 * into the squad, place a creature or a resource near or far from the player, let time pass and
 * look at the hero's ability, the creature's life or the player's status. Others check cards and
 * levels, where companions stand, and which bonus a skin gives. The last test plays two games over
 * one folder to see what survives the end of the program.
 */
#include <gmock/gmock.h>

#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Heroes/Abilities/HeroAbilityController.h"
#include "Catch/Heroes/ActiveHeroHandler.h"
#include "Catch/Heroes/HeroController.h"
#include "Catch/Heroes/HeroData.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/Skins/CatchSkinData.h"
#include "Catch/Skins/SkinCollection.h"
#include "Catch/Skins/SkinHandler.h"
#include "Catch/Skins/SpriteLibrary.h"
#include "Catch/Start/CatchWorldLoader.h"
#include "Catch/Weather/WeatherData.h"
#include "Catch/Weather/WeatherSave.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "Engine/Physics2D/Collider2D.h"
#include "tests/Catch/WorldGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

struct HeroesTest : testing::Test, WorldGame {
  std::shared_ptr<HeroData> Hero(const char* name) const { return app.assets.Get<HeroData>(name); }
  ActiveHeroHandler& Squad() { return *ActiveHeroHandler::Instance(); }
  // Alone in the squad, and owned.
  HeroController& Follow(const char* name) {
    Hero(name)->Grant(1);
    Squad().SetSquadMember(0, Hero(name));
    return *Squad().activeHeroes().at(0);
  }
  static float Effect(GameEffect effect) { return GameEffectManager::Instance()->GetEffectValue(effect, 0); }
  // The names come in the order of the squad's places, with empty places left out.
  std::vector<std::string> Followers() {
    std::vector<std::string> names;
    for (const auto& hero : Squad().activeHeroes()) names.push_back(hero->data()->name);
    return names;
  }
};

TEST_F(HeroesTest, CopiesBecomeCardsAndCardsLevels) {
  const auto hero = Hero("rusty");
  hero->Grant(1);
  EXPECT_TRUE(hero->GetSave()->owned);
  EXPECT_EQ(hero->GetSave()->cards, 0);
  EXPECT_FLOAT_EQ(Effect(GameEffect::DamagePercentage), 0.02f);
  // The first copy went into owning the hero and left no card. From then on copies count as cards,
  // so two more than needed leave two after the level is paid.
  const int needed = hero->totalCardsForLevel();
  hero->Grant(needed + 2);
  // The cost is what is still missing, so a surplus of two cards shows as minus two.
  EXPECT_EQ(hero->levelUpCost().amount, -2);
  const float before = hero->value();
  hero->IncrementLevel();
  EXPECT_EQ(hero->GetSave()->level, 1);
  EXPECT_EQ(hero->GetSave()->cards, 2);
  EXPECT_FLOAT_EQ(hero->value(), before + hero->effectIncrement);
  EXPECT_FLOAT_EQ(Effect(GameEffect::DamagePercentage), 0.03f);

  while (!hero->isMaxLevel()) hero->IncrementLevel();
  EXPECT_EQ(hero->GetSave()->cards, 0) << "what is missing was paid otherwise";
  EXPECT_EQ(hero->totalCardsForLevel(), 0);
}

TEST_F(HeroesTest, TheSquadWalksBehindThePlayerAndIsThereAgain) {
  EXPECT_THAT(Followers(), ElementsAre());
  // The places are filled in reverse, which shows that the order of followers comes from the place
  // and not from the time of joining. Places run from 0 to 2, so 3 throws.
  Squad().SetSquadMember(2, Hero("clank"));
  Squad().SetSquadMember(0, Hero("flora"));
  EXPECT_THAT(Followers(), ElementsAre("flora", "clank"));
  EXPECT_THROW(Squad().SetSquadMember(3, Hero("flora")), Engine::IndexError);
  // The player is set down elsewhere at once, and the companions get time to catch up.
  Player().OnSpawn({6, -1, 0});
  Pass(5);
  for (const auto& hero : Squad().activeHeroes())
    EXPECT_LT(Engine::Vector3::Distance(hero->GetTransform().Position(), Player().transform().Position()),
              2.5f);
  ScreenCheck(app, "catch-squad").InAllShapes();

  app.scenes.Load(Scenes::Catch);
  app.RunFrames(3);
  EXPECT_THAT(Followers(), ElementsAre("flora", "clank"));
  // Counts the controllers in the scene too, so that followers made twice after loading would be
  // noticed.
  EXPECT_EQ(app.scenes.FindAll<HeroController>().size(), 2u);
  Squad().SetSquadMember(2, nullptr);
  EXPECT_THAT(Followers(), ElementsAre("flora"));
}

// At each coast and on each bridge, and never in the water.
TEST_F(HeroesTest, CompanionsStandOnLandBesideThePlayer) {
  Follow("flora");
  for (const int world : {0, 1}) {
    SaveLoadController::Get<PlayerMetaData>()->Edit()->highestWorldTier = uint32_t(world);
    app.scenes.FindFirst<CatchWorldLoader>()->ChangeWorld(world);
    app.RunFrames(5);
    // All areas are opened and loaded first, so that the walls of the whole world are there to be
    // tried.
    for (auto* area : app.scenes.FindAll<CatchArea>()) {
      area->areaData->Unlock();
      area->Load();
    }
    auto& guide = app.scenes.Active().Create("Guide").AddComponent<Engine::NavigationAgent>();
    // A place counts as land if a complete path leads from it to the ship. The same test picks the
    // places for the player and judges where the companion stands.
    const auto findsShip = [&](const Engine::Vector3& from) {
      guide.SetPosition(from);
      return guide.FindPath(StateOf<AIBlackboard>()->basePosition) == Engine::PathStatus::Complete;
    };
    int places = 0, crowded = 0;
    for (const auto* wall : app.scenes.FindAll<Engine::BoxCollider2D>())
      for (const float side : {-0.65f, 0.65f}) {
        const Engine::Vector3 place = wall->GetTransform().TransformPoint({0, side, 0});
        if (wall->Object().name != "Wall" || !findsShip(place)) continue;
        Player().OnSpawn(place);
        // Activating the squad again after the player was moved places the companion for the new
        // spot, so the next check sees the placing itself and no walking.
        Squad().ActivateSquad();
        const Engine::Transform& companion = Squad().activeHeroes().at(0)->GetTransform();
        EXPECT_TRUE(findsShip(companion.Position()))
            << "in world " << world << " at " << place.x << ", " << place.y;
        // Each 15th place also gets time to pass, to see that the companion does not walk off the
        // land afterwards. With 250 places that makes 16 waits per world.
        if (++places % 15 != 0) continue;
        Pass(1.5f);
        EXPECT_TRUE(findsShip(companion.Position()))
            << "in world " << world << " beside " << place.x << ", " << place.y;
        crowded += Engine::Vector3::Distance(companion.Position(), Player().transform().Position()) < 0.7f;
      }
    // Guards against a loop that left out nearly all walls and so checked nothing.
    EXPECT_GT(places, 250);
    EXPECT_LE(crowded, 1) << "between trees and water there may be no room";
  }
}

TEST_F(HeroesTest, ABoltHurtsWhatIsHookedAndNothingElse) {
  HeroController& rusty = Follow("rusty");
  auto& creature = Spawn("ghost", {5, 0, 0});
  Pass(1);
  EXPECT_FALSE(rusty.activeAbility()) << "nobody is hooked";
  // From 5 the creature was out of reach; at 2 the hook gets hold of it, and the bolt has 60
  // frames to start.
  creature.transform().SetPosition({2, 0, 0});
  for (int i = 0; i < 60 && !rusty.activeAbility(); ++i) app.RunFrame();
  ASSERT_TRUE(rusty.activeAbility());
  ScreenCheck(app, "hero-bolt").InAllShapes();
  for (int i = 0; i < 60 && rusty.activeAbility(); ++i) app.RunFrame();
  EXPECT_FALSE(rusty.activeAbility());
  // The creature must have lost at least as much as the hook deals in a whole second.
  EXPECT_LE(creature.currHP(), creature.maxHP() - Player().data()->damagePerSecond);
  Pass(1);
  EXPECT_FALSE(rusty.activeAbility()) << "it is not ready yet";
}

TEST_F(HeroesTest, HealingFindsThePlayer) {
  Follow("flora");
  Pass(2);
  // The damage is dealt after the hero has settled in, and life is read right after it. Any rise
  // from there must come from healing, for which the next wait leaves time.
  Player().ApplyDamage(5);
  const float hurt = Player().currHP();
  Pass(13);
  EXPECT_GT(Player().currHP(), hurt);
}

TEST_F(HeroesTest, CheeringMakesTheHookStronger) {
  Follow("lumi");
  Pass(1);
  // Exact comparison works here, as 1.5 has an exact form in binary.
  EXPECT_EQ(Player().GetStatusEffectValue(StatusEffect::DamageMultiplier), 1.5f);
  Pass(6);
  EXPECT_FALSE(Player().HasStatusEffect(StatusEffect::DamageMultiplier));
}

TEST_F(HeroesTest, SomeOnlyCareForWoodAndScrap) {
  HeroController& gummy = Follow("gummy");
  auto& creature = Spawn("ghost", {1.2f, 0, 0});
  Pass(1);
  EXPECT_FALSE(gummy.activeAbility());
  // The creature is moved away and the logs take the very place it had, so the distance cannot be
  // what makes the difference.
  creature.transform().SetPosition({9, 0, 0});
  auto& logs = app.assets.Get<Engine::Template>("Catch logs")->Instantiate<ResourceNodeController>();
  logs.GetTransform().SetPosition({1.2f, 0, 0});
  Pass(0.4f);
  EXPECT_FALSE(Hero("gummy")->ability().targeter->ValidateTarget({}));
  // The cast turns the logs into the same base type as the target, so that two pointers of one
  // kind are compared.
  EXPECT_EQ(Hero("gummy")->ability().targeter->GetTarget(), static_cast<ICatchInteractable*>(&logs));
}

TEST_F(HeroesTest, WhoeverIsStunnedIsLeftAlone) {
  Follow("clank");
  auto& creature = Spawn("ghost", {1.2f, 0, 0});
  Pass(1);
  EXPECT_TRUE(creature.HasStatusEffect(StatusEffect::Stun));
  const auto targeter = Hero("clank")->ability().targeter;
  // The creature is still in reach, but already stunned. Taking the stun away makes it a target
  // again, which proves that the stun was the reason.
  EXPECT_FALSE(targeter->GetTarget());
  creature.RemoveStatusEffect(StatusEffect::Stun);
  EXPECT_TRUE(targeter->GetTarget());
}

TEST_F(HeroesTest, ABeamChargesAndLastsAsLongAsTheHook) {
  HeroController& merla = Follow("merla");
  auto& creature = Spawn("ghost", {1.2f, 0, 0}, [](Engine::SceneObject& object) {
    // So much life that hook and beam cannot use it up while the test is looking; otherwise the
    // beam might end for want of a target.
    object.Require<EnemyController>().data->stats->hp = 5000;
  });
  Pass(1.6f);
  ASSERT_TRUE(merla.activeAbility());
  ScreenCheck(app, "hero-beam").InAllShapes();
  const float before = creature.currHP();
  Pass(0.5f);
  EXPECT_LT(creature.currHP(), before);
  // Moving the creature out of reach breaks the hook, and the beam has to end with it.
  creature.transform().SetPosition({9, 0, 0});
  Pass(0.3f);
  EXPECT_FALSE(merla.activeAbility());
}

TEST_F(HeroesTest, LuckPaysForTheWayAlikeInEachWorld) {
  HeroController& lucky = Follow("lucky");
  Pass(0.2f);
  for (const int world : {0, 1}) {
    app.assets.Get<CurrentCatchWorld>()->SetCurrentWorld(world);
    const IdleNum before = bank->Get(bank->softCurrency);
    for (int step = 1; step <= 400 && bank->Get(bank->softCurrency) == before; ++step) {
      // The player jumps between x = 1 and x = 0, which adds one unit of way per frame without
      // leaving the spot. The loop stops at the first payment, so what is found is a single
      // reward.
      Player().transform().SetPosition({float(step % 2), -1, 0});
      app.RunFrame();
    }
    const int found = (bank->Get(bank->softCurrency) - before).ToInt();
    // The same narrow range has to hold in both worlds, so the reward must not grow from one to
    // the other.
    EXPECT_TRUE(found >= 2 && found <= 6) << found << " in world " << world;
  }
  EXPECT_THAT(lucky.activeAbility()->EffectText(), testing::EndsWith("m"));
}

// ---- Skins

TEST_F(HeroesTest, OneSkinIsWornWithItsBonus) {
  SkinHandler& skins = *SkinHandler::Instance();
  const auto skin = [&](const char* name) { return app.assets.Get<CatchSkinData>(name); };
  EXPECT_EQ(skins.currentSkin(), skin("blue"));
  skins.EquipSkin(*skin("red"));
  EXPECT_FLOAT_EQ(Effect(GameEffect::DamagePercentage), 0.1f);
  EXPECT_EQ(Player().look->library, skin("red")->spriteLibrary);
  ScreenCheck(app, "skin-red").InAllShapes();
  skins.EquipSkin(*skin("green"));
  // Back at zero, since the bonus of the red skin must go when another one is put on.
  EXPECT_FLOAT_EQ(Effect(GameEffect::DamagePercentage), 0);

  app.scenes.Load(Scenes::Catch);
  app.RunFrames(3);
  EXPECT_EQ(Player().look->library, skin("green")->spriteLibrary);
  // A guid that nobody has is kept, but not worn.
  CatchSkinData unknown;
  // The save keeps the unknown guid as equipped, while the skin shown falls back to the blue one
  // the game began with.
  unknown.guid = "unknown";
  skins.EquipSkin(unknown);
  EXPECT_EQ(skins.currentSkin(), skin("blue"));
  EXPECT_EQ(SaveLoadController::Get<SkinCollection>()->equipped(), "unknown");
}

TEST_F(HeroesTest, ALevelBringsItsSkin) {
  const auto levels = app.assets.Get<LevelManager>();
  SkinHandler& skins = *SkinHandler::Instance();
  while (levels->currentLevel() < 7) levels->LevelUp();
  // Red is put on just before the level, so candy can only be worn because the new level put it
  // on.
  skins.EquipSkin(*app.assets.Get<CatchSkinData>("red"));
  levels->LevelUp();
  EXPECT_EQ(skins.currentSkin()->name, "candy");
}

TEST(EncounterSaveTest, SquadSkinAndWeatherAreThereAfterTheEndOfTheProgram) {
  // The folder outlives both games. The first one ends with its block, so the second can know the
  // squad, skin and weather only from what was saved there.
  Engine::TemporaryFolder folder;
  {
    FullGame game(folder.path);
    game.Start();
    const auto hero = game.app.assets.Get<HeroData>("merla");
    // Four copies make one for owning and three cards.
    hero->Grant(4);
    hero->IncrementLevel();
    ActiveHeroHandler::Instance()->SetSquadMember(1, hero);
    SkinHandler::Instance()->EquipSkin(*game.app.assets.Get<CatchSkinData>("red"));
    game.app.assets.Get<CatchSkinData>("red")->Acquire();
    const auto rain = game.app.assets.Get<WeatherData>("rain");
    const auto weather = SaveLoadController::Get<WeatherSave>();
    weather->Edit()->initialTimeStamp = 77;
    weather->IncrementLevel(*rain);
    weather->GetLevelData(*rain)->Edit()->claimedFreeRewards = {1};
    game.app.RunFrames(5);
  }
  FullGame game(folder.path);
  game.Start();
  const auto hero = game.app.assets.Get<HeroData>("merla");
  EXPECT_EQ(hero->GetSave()->level, 1);
  EXPECT_EQ(ActiveHeroHandler::Instance()->squad()[1], hero);
  // Only place 1 was filled, so one hero walks along although the place before it is empty.
  EXPECT_EQ(ActiveHeroHandler::Instance()->activeHeroes().size(), 1u);
  EXPECT_EQ(SkinHandler::Instance()->currentSkin()->name, "red");
  EXPECT_TRUE(game.app.assets.Get<CatchSkinData>("red")->GetSave()->owned);
  const auto weather = SaveLoadController::Get<WeatherSave>();
  EXPECT_EQ(weather->initialTimeStamp, 77);
  EXPECT_THAT(weather->GetLevelData(*game.app.assets.Get<WeatherData>("rain"))->claimedFreeRewards,
              ElementsAre(1));
}

}  // namespace
}  // namespace Kelbo
