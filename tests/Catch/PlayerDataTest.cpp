/*
 * Checks how lasting data turns into numbers: skill values and prices by world, experience,
 * effects that run out, boosts, ship tiers, and what a change of scene keeps. The fixture is a
 * CatchGame itself, so the tests use its assets, bank and clock directly. They declare the assets
 * they need, change saved data through SaveLoadController or the objects' own saves, and then ask
 * for the result. Where something expires, Pass moves the clock first and a frame has to follow,
 * since the manager drops old effects while frames run.
 */
#include <gmock/gmock.h>

#include "Catch/Buffs/ConsumableEffect.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/PlayerPositionSaver.h"
#include "Catch/Player/Skill.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Ship/ShipConfig.h"
#include "Foundation/Events/Events.h"
#include "tests/Catch/CatchGame.h"

namespace Kelbo {
namespace {

struct PlayerDataTest : testing::Test, CatchGame {
  PlayerDataTest() { Load(); }

  // A chain of worlds with so many levels of damage each.
  std::vector<std::shared_ptr<CatchWorldData>> AddWorlds(std::vector<int> levels) {
    // Worlds are named by their place, world0, world1 and so on, and linked both ways. Each has
    // five player levels, on which the test of level costs counts.
    std::vector<std::shared_ptr<CatchWorldData>> worlds;
    for (int count : levels) {
      auto world = app.assets.Declare<CatchWorldData>("world" + std::to_string(worlds.size()));
      world->index = uint32_t(worlds.size());
      world->playerLevels = 5;
      world->skillLevels = {{DynamicSkillType::Damage, count}};
      if (!worlds.empty()) {
        world->previous = worlds.back();
        worlds.back()->next = world;
      }
      worlds.push_back(world);
    }
    return worlds;
  }
  // Members are set up before the body of the constructor, so the manager is already there when
  // Load runs.
  GameEffectManager& effects = AddManager<GameEffectManager>();
};

TEST_F(PlayerDataTest, SomeSkillsStartAnewInEachWorld) {
  const auto worlds = AddWorlds({10, 8, 6});
  Skill skill;
  skill.guid = "damage";
  skill.dynamicType = DynamicSkillType::Damage;
  skill.value = {FormulaType::None, 1, 10};
  skill.cost = {FormulaType::None, 2.5f, 1};
  const struct {
    int level, world;
    // Level 12 is 2 in the second world, since the first has ten levels. Of level 20 ten are left
    // there: 7 is the last of its eight levels, counted from 0, and the other 3 are valued from
    // the start again. Level 3 has not reached that world, so it counts as 0.
    float value;
  } cases[] = {{12, 1, skill[2]}, {20, 1, skill[7] + skill[3]}, {3, 0, skill[3]}, {3, 1, skill[0]}};
  for (const auto& test : cases)
    EXPECT_EQ(PlayerData::CalculateDynamicSkillValue(skill, test.level, worlds[size_t(test.world)].get()),
              test.value)
        << test.level;

  // 2.5 and three steps of 1 make 5.5, and the fraction is dropped.
  EXPECT_EQ(skill.GetCost(3).amount, 5);
  SaveLoadController::Get<PlayerMetaData>()->Edit()->highestWorldTier = 2;
  // In the third world 10 + 8 levels lie behind, so 20 counts as 2: 2.5 + 2 is 4.5, cut to 4. The
  // second number grows by 3 with each world.
  EXPECT_EQ(skill.GetCost(20).amount, IdleNum(4, 6));
}

TEST_F(PlayerDataTest, LevelsCostMoreWithEachWorld) {
  AddWorlds({1, 1});
  const auto levels = app.assets.Get<LevelManager>();
  levels->levelData = {{100}, {250}};
  levels->ForceLevel(1);
  EXPECT_EQ(levels->GetXPTotalForNextLevel(), 250);
  SaveLoadController::Get<PlayerMetaData>()->Edit()->highestWorldTier = 1;
  // Five levels belong to the first world, so 5 is level 0 of the second. The table starts over at
  // 100 there, one world dearer.
  levels->ForceLevel(5);
  const auto here = app.assets.Get<CurrentCatchWorld>();
  here->SetCurrentWorld(1);
  EXPECT_EQ(levels->resolvedLevel(), 0);
  here->SetCurrentWorld(0);
  EXPECT_EQ(levels->resolvedLevel(), 5) << "what asked for a level there stays open";
  EXPECT_EQ(levels->GetXPTotalForNextLevel(), IdleNum(100, 3));
  // Ten levels are all that two worlds of five have; past them nothing more is asked for.
  for (int i = 0; i < 5; ++i) levels->LevelUp();
  EXPECT_TRUE(levels->isMaxLevel());
  EXPECT_EQ(levels->GetXPTotalForNextLevel(), 0);
}

TEST_F(PlayerDataTest, EffectsAddUpAndExpireOneAFrame) {
  int told = 0;
  app.assets.Get<GameEffectEvent>()->AddListener(*bank, [&](GameEffect) { ++told; });
  const GameEffect speed = GameEffect::SpeedPercentage;
  // Without effects the given fallback comes back. It is not added to the sum once there are some.
  EXPECT_EQ(effects.GetEffectValue(speed, 1), 1);
  effects.RemoveEffect(speed, "a");
  EXPECT_EQ(told, 0);
  effects.AddEffect(speed, "a", 9, 0);
  // The same key replaces the 9 instead of adding to it. An end of 0 means that it does not
  // expire.
  effects.AddEffect(speed, "a", 0.1f, 0);
  effects.AddEffect(speed, "b", 0.2f, TimeUtility::GetTime() + 5);
  effects.AddEffect(speed, "c", 0.4f, TimeUtility::GetTime() + 5);
  EXPECT_FLOAT_EQ(effects.GetEffectValue(speed, 1), 0.7f);
  Pass(6);
  told = 0;
  app.RunFrame();
  // Both are overdue, yet one frame takes away just one: 0.1 + 0.4 are left. The next frames take
  // the other, and no further event follows.
  EXPECT_FLOAT_EQ(effects.GetEffectValue(speed, 1), 0.5f);
  app.RunFrames(3);
  EXPECT_FLOAT_EQ(effects.GetEffectValue(speed, 1), 0.1f);
  EXPECT_EQ(told, 2);
}

TEST_F(PlayerDataTest, ABoostGrowsWithUseAndOutlivesTheRun) {
  const auto boost = app.assets.Declare<ConsumableEffect>("boost");
  boost->guid = "boost";
  boost->effect = GameEffect::SpeedBoost;
  boost->value = {FormulaType::None, 2, 1};
  boost->duration = 60;
  boost->maxLevel = 2;
  boost->incrementsPerTier = 3;
  boost->Load();
  EXPECT_FALSE(boost->isActive());
  // Three uses make a tier, so the third one lifts it to 1, where the value is 2 + 1.
  for (int tier : {0, 0, 1, 1}) {
    boost->Activate();
    EXPECT_EQ(boost->save->tier, tier);
  }
  EXPECT_EQ(effects.GetEffectValue(GameEffect::SpeedBoost, 1), 3);

  // Leaves only the save to bring the effect back, as after a restart.
  effects.RemoveEffect(GameEffect::SpeedBoost, "boost");
  Pass(50);
  boost->Load();
  EXPECT_EQ(effects.GetEffectValue(GameEffect::SpeedBoost, 1), 3);
  // 61 seconds after the last use it is over, so four uses did not add up to four times 60.
  Pass(11);
  app.RunFrame();
  boost->Load();
  EXPECT_EQ(effects.GetEffectValue(GameEffect::SpeedBoost, 1), 1);
  SetClockBack(36000);  // the clock was ahead
  boost->Load();
  // The saved end now lies far ahead, but no more than the full duration is granted.
  EXPECT_EQ(boost->timeRemaining(), 60);
}

TEST_F(PlayerDataTest, AShipIsAsGoodAsItsWorstPart) {
  const auto ship = app.assets.Declare<ShipConfig>("ship");
  for (const char* name : {"sail", "engine"}) {
    const auto part = app.assets.Declare<ShipComponent>(name);
    part->guid = name;
    part->tiers.resize(2);
    for (ShipComponentTier& tier : part->tiers) {
      // The distance from the first tier is its index, which gives sail0, sail1, engine0 and
      // engine1.
      tier.guid = name + std::to_string(&tier - part->tiers.data());
      tier.unlockCosts = {{coin, 1}, {gem, 1}};
    }
    ship->components.push_back(part);
  }
  ship->Load();
  for (const auto& part : ship->components) {
    part->tiers[0].MarkCostPaid(0);
    part->CheckTier();
    // One of two costs is not enough for the tier.
    EXPECT_EQ(part->tier(), 0);
    part->tiers[0].MarkCostPaid(1);
    part->CheckTier();
    EXPECT_EQ(part->tier(), 1);
    // After the sail alone the engine is still at 0 and holds the ship back; the second part makes
    // the difference.
    EXPECT_EQ(ship->CheckTier(), part == ship->components[1]);
  }
  EXPECT_EQ(ship->tier(), 1);
}

TEST_F(PlayerDataTest, CargoComesBackWithThePlayer) {
  // A bare player that just keeps its cargo, so the persister is tested without the real
  // controller.
  struct Player : Engine::Component, IPlayer {
    Cargo cargo;
    const Cargo& currentCargo() const override { return cargo; }
    void InjectCargo(const Cargo& other) override { cargo = other; }
    void ApplyDamage(float) override {}
  };
  app.scenes.SetBuildIndices({"Loader", "Catch"});
  for (const char* scene : {"Loader", "Catch"})
    app.scenes.Declare(scene, [](Engine::Scene& built) { built.Create("Player").AddComponent<Player>(); });
  AddManager<PlayerCargoPersister>();
  Finish(app.scenes.Load("Catch"));
  PlayerPositionSaver::SavePosition({1.5f, 2, 0});
  EXPECT_EQ(PlayerPositionSaver::GetSavedPosition(), Engine::Vector3(1.5f, 2, 0));
  app.scenes.FindFirst<Player>()->cargo = {{"slime", 3}};
  // Announces the departure while the old player and his cargo still exist; the load after it
  // replaces them.
  app.assets.Get<VoidEvent>(CatchChannels::ExitScene)->Invoke();
  Finish(app.scenes.Load("Loader"));
  // The other scene has a player, too, but he gets nothing. The cargo waits until "Catch" is
  // loaded again.
  EXPECT_TRUE(app.scenes.FindFirst<Player>()->cargo.IsEmpty());
  EXPECT_EQ(PlayerPositionSaver::GetSavedPosition(), Engine::Vector3());
  Finish(app.scenes.Load("Catch"));
  EXPECT_EQ(app.scenes.FindFirst<Player>()->cargo.At("slime"), 3);
}

}  // namespace
}  // namespace Kelbo
