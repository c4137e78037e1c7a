/*
 * Places creatures near the player in a running world, lets game time pass and checks what became
 * of positions, health and spawner counts. Many tests go through Place, which gives a creature a
 * profile with a single behaviour, so that what happens can be put down to it. Pass moves the time
 * on, and the bounds in the checks leave some room around the exact moment. Every placement
 * replaces the fixture's profile, which therefore belongs to the creature placed last. The tests
 * at the end leave the behaviours aside and watch spawners, weather and a bridge.
 */
#include <gmock/gmock.h>

#include "Catch/AI/Behaviours/Attacks.h"
#include "Catch/AI/Behaviours/Movement.h"
#include "Catch/AI/Behaviours/Support.h"
#include "Catch/AI/CreatureAgent.h"
#include "Catch/AI/EnemyAI.h"
#include "Catch/Buildings/Bridge.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Scene/Template.h"
#include "tests/Catch/WorldGame.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using Engine::Vector3;

struct CreatureTest : testing::Test, WorldGame {
  // Nothing is caught here, unless a test says so.
  CreatureTest() { AllowHooks(false); }
  // Both branches use the same source name, "test", so allowing hooks takes back just what
  // forbidding them has put in.
  void AllowHooks(bool isAllowed) {
    if (isAllowed)
      GameEffectManager::Instance()->RemoveEffect(GameEffect::NumHooks, "test");
    else
      GameEffectManager::Instance()->AddEffect(GameEffect::NumHooks, "test", 0, 0);
    // Spawns after the effect has changed, so that the player starts under the new rule. The empty
    // braces mean the origin, from which the tests reckon their distances.
    Player().OnSpawn({});
  }

  // One that does only this.
  template <class Data>
  EnemyController& Place(const Vector3& place, const std::function<void(Data&)>& setUp = nullptr) {
    // New data for every placement: what setUp changes for one creature does not reach the next.
    const auto data = std::make_shared<Data>();
    if (setUp) setUp(*data);
    // A sight of 100 is far more than the distances used in these tests, so the player is in range
    // from the start.
    return PlaceWith(place, {{{AIBehaviourPair{data, 0}}}}, 100);
  }
  // The creature gets the shared profile itself and no copy. A test can therefore still change it
  // through the member after the placement, as the one about interruptions does with the detection
  // range.
  EnemyController& PlaceWith(const Vector3& place, EnemyAIProfile::Groups groups, float sight) {
    profile = std::make_shared<EnemyAIProfile>();
    profile->playerDetectionRange = sight;
    profile->behaviours[EnemyAIState::Default] = std::move(groups);
    return Spawn("slime", place,
                 [&](Engine::SceneObject& object) { object.Require<EnemyAI>().aiProfile = profile; });
  }
  // Where it is by now, and with that it goes.
  float DistanceTo(EnemyController& creature) {
    // The creature is measured after this call, so the order relies on Destroy leaving the object
    // readable for the moment. It clears the field for the next creature of the same test.
    creature.Object().Destroy();
    return Player().GetDistance(creature);
  }

  std::shared_ptr<EnemyAIProfile> profile;
};

// ---- What they do

TEST_F(CreatureTest, TheyWalkAsTheirBehavioursSay) {
  // About 2.24 from the player at the origin. The limits below lie clearly on one side of that: a
  // follower must get under 0.6, one that flees beyond 3.5.
  const Vector3 start(2, -1, 0);
  auto& follower = Place<EnemyBehaviourMoveToPlayerData>(start);
  Pass(3);
  EXPECT_LT(DistanceTo(follower), 0.6f);

  auto& fleeing = Place<EnemyBehaviourFleeData>(start);
  Pass(2);
  EXPECT_GT(DistanceTo(fleeing), 3.5f);

  auto& orbiting = Place<EnemyBehaviourOrbitData>(start);
  Pass(1);
  // It starts at 2.24, so it has to move outwards to its circle before it can keep this distance.
  EXPECT_NEAR(DistanceTo(orbiting), 3.5f, 0.1f);

  auto& turning = Place<EnemyBehaviourTurningFollowPlayerData>(start);
  Pass(10);
  EXPECT_LT(DistanceTo(turning), 1.5f);

  auto& straight = Place<EnemyBehaviourMoveDirectionData>(start, [](auto& data) {
    data.direction = {1, 0, 0};
  });
  Pass(2);
  // One unit per second along x: from 2 to about 4 in two seconds.
  EXPECT_NEAR(straight.transform().Position().x, start.x + 2, 0.1f);

  // Both creatures are placed before the loop body runs, so the second has already wandered for
  // two seconds when its turn comes. The upper bound therefore goes by the spawner's radius and
  // not by the time.
  for (EnemyController* wandering :
       {&Place<EnemyBehaviourWanderData>(start), &Place<EnemyBehaviourWanderNoNavData>(start)}) {
    Pass(2);
    const float way = Vector3::Distance(wandering->transform().Position(), start);
    EXPECT_TRUE(way > 0.05f && way <= wandering->spawner()->spawnRadius + 0.1f) << way;
  }
}

TEST_F(CreatureTest, TheyHurtThePlayer) {
  // Takes a creature that is already placed, since arguments are evaluated before the call. The
  // player is spawned anew before the health is read, so that damage from the previous attack does
  // not count.
  const auto costs = [&](const char* what, auto& creature, float seconds) {
    Player().OnSpawn({});
    const float before = Player().currHP();
    Pass(seconds);
    EXPECT_LT(Player().currHP(), before) << what;
    // An attacker that is dying already is left to its own end. The short pass afterwards clears
    // the place for the next attack.
    if (!creature.IsDying()) creature.Object().Destroy();
    Pass(0.1f);
  };
  Engine::Ref<EnemyController> dashing = &Place<EnemyBehaviourDashData>({1.5f, 0, 0});
  costs("dash", *dashing, 0.9f);
  costs("spike",
        Place<EnemyBehaviourSpikeData>({3, 0, 0},
                                       [](auto& data) {
                                         data.maxRange = 0.5f;
                                         data.separationTime = 2;
                                       }),
        1.5f);
  costs("shot",
        Place<EnemyBehaviourFireProjectileData>(
            {3, 0, 0}, [&](auto& data) { data.prefab = app.assets.Get<Engine::Template>("Catch seed"); }),
        1.2f);
  // Kept as a Ref because the creature blows itself up: the Ref turns false then, where a plain
  // reference would dangle.
  Engine::Ref<EnemyController> bomb = &Place<EnemyBehaviourExplodeData>({0.9f, 0, 0});
  Player().OnSpawn({});
  const float before = Player().currHP();
  Pass(0.1f);
  EXPECT_EQ(Player().currHP(), before - 20);
  EXPECT_FALSE(bomb);
  // A creature that has gone off must not stay among the player's targets.
  EXPECT_TRUE(Player().currentTargets().empty());
}

TEST_F(CreatureTest, TheyHinderThePlayer) {
  Place<EnemyBehaviourBreezeData>({3, 0, 0}, [](auto& data) { data.blowStrength = 2; });
  Pass(1);
  // The length is taken from the origin, where the player spawned, so a push in any direction
  // counts.
  EXPECT_GT(Player().transform().Position().Length(), 0.5f);
}

TEST_F(CreatureTest, PoisonComesUpTheRope) {
  AllowHooks(true);
  auto& poisonous = Place<EnemyBehaviourPoisonData>({1, 0, 0});
  // Cloned stats keep the change away from other slimes. Being invulnerable, this one outlasts its
  // time on the hook: after 0.8 seconds the player must still be unhurt, and after 1.8 the poison
  // must have cost some health.
  poisonous.data = app.assets.Declare<EnemyData>("tough", [&](EnemyData& data) {
    data.stats = app.assets.Clone(*poisonous.data->stats);
    data.stats->invulnerable = true;
  });
  Pass(0.8f);
  EXPECT_EQ(Player().currHP(), Player().maxHP());
  Pass(1);
  EXPECT_LT(Player().currHP(), Player().maxHP());
}

TEST_F(CreatureTest, WhoDigsOrIsGuardedCannotBeCaught) {
  auto& digging = Place<EnemyBehaviourDigData>({4, 0, 0});
  Pass(0.1f);
  EXPECT_FALSE(digging.canSuck());
  Pass(0.5f);
  // After 0.6 seconds in all it must have come up 2 units from where it began.
  EXPECT_NEAR(Vector3::Distance(digging.transform().Position(), {4, 0, 0}), 2, 0.1f);

  // It carries the spawner of its guards.
  const auto guard = std::make_shared<EnemyBehaviourShieldData>();
  const auto guards = std::make_shared<EnemyAIProfile>();
  guards->behaviours[EnemyAIState::Default] = {{{AIBehaviourPair{guard, 0}}}};
  // The slime's builder runs first, so that the guards' profile replaces the one it has set.
  const auto made = std::make_shared<Engine::Template>("guard", [&](Engine::SceneObject& object) {
    app.assets.Get<Engine::Template>("Catch slime")->builder(object);
    object.Require<EnemyAI>().aiProfile = guards;
  });
  auto& guarded = Place<EnemyBehaviourEnableSpawnerData>({5, 0, 0}, [](auto& data) { data.prewarm = true; });
  // Added before any time passes, so that the behaviour finds the spawner when it starts.
  auto& spawner = guarded.Object().AddComponent<ObjectSpawner>();
  spawner.prefab = made;
  spawner.maxObjects = 2;
  Pass(0.2f);
  ASSERT_EQ(spawner.activeObjects(), 2);
  EXPECT_FALSE(guarded.canSuck());
  // The search can return the guarded creature as well. It has to survive, because it is asked
  // again below.
  for (auto* each : guarded.Object().AllInChildren<EnemyController>())
    if (each != &guarded) each->Object().Destroy();
  Pass(0.1f);
  EXPECT_TRUE(guarded.canSuck());
}

// ---- How they decide

TEST_F(CreatureTest, GroupsFollowEachOther) {
  const auto wait = std::make_shared<EnemyBehaviourWaitData>();
  const auto drop = std::make_shared<EnemyBehaviourDropObjectData>();
  drop->dropInterval = 0.3f;
  drop->dropPrefab = std::make_shared<Engine::Template>("dropped", [](auto&) {});
  // One round takes 1.5 seconds: 1 of waiting, then 0.5 of dropping, with the first object 0.3
  // into it. Objects are thus due at 1.3 and 2.8 seconds, and the counts are taken at 0.9, 1.5 and
  // 3.1. A sight of 3 leaves the player, 6 away, unnoticed.
  PlaceWith({6, 0, 0}, {{{AIBehaviourPair{wait, 1}}}, {{AIBehaviourPair{drop, 0.5f}}}}, 3);
  const auto count = [&] {
    const auto& roots = app.scenes.Active().Roots();
    return std::count_if(roots.begin(), roots.end(),
                         [](const auto* root) { return root->name == "dropped"; });
  };
  Pass(0.9f);
  EXPECT_EQ(count(), 0);
  Pass(0.6f);
  EXPECT_EQ(count(), 1);
  Pass(1.6f);
  EXPECT_EQ(count(), 2);
}

TEST_F(CreatureTest, AChangeOfStateWaitsForWhatCannotBeInterrupted) {
  auto& dashing = Place<EnemyBehaviourDashData>({4, 0, 0}, [](auto& data) { data.dashDistance = 0.1f; });
  // Less than the distance of 4, so it begins in the Default state. The player's move to x = 2
  // then brings the distance down to 2, within range.
  profile->playerDetectionRange = 3;
  EnemyAI& ai = dashing.Object().Require<EnemyAI>();
  Pass(0.1f);
  Player().OnSpawn({2, 0, 0});
  Pass(0.3f);
  // The dash is still under way at 0.4 seconds and holds the change back; by 1.0 it must have let
  // it through.
  EXPECT_EQ(ai.state(), EnemyAIState::Default);
  Pass(0.6f);
  EXPECT_NE(ai.state(), EnemyAIState::Default);
}

TEST_F(CreatureTest, AStunnedOneStandsStill) {
  auto& stunned = Place<EnemyBehaviourMoveDirectionData>({3, 0, 0}, [](auto& data) {
    data.direction = {1, 0, 0};
  });
  stunned.ApplyStatusEffect(StatusEffect::Stun, 1, 0);
  Pass(0.9f);
  // Compared exactly, since a stunned creature must not move at all. The stun ends at 1 second,
  // which leaves 0.9 for walking before the next check.
  EXPECT_EQ(stunned.transform().Position().x, 3);
  Pass(1);
  EXPECT_GT(stunned.transform().Position().x, 3.5f);
}

TEST_F(CreatureTest, OneThatIsLetGoGetsWellAgain) {
  auto& creature = Place<EnemyBehaviourWaitData>({6, 0, 0});
  creature.OnCatchBegin();
  creature.ApplyDamage(15, 0.2f);
  creature.OnCatchEnd();
  // Just short of the delay the 5 points that the catch left must be unchanged; 0.9 seconds after
  // it, health must be full again.
  Pass(creature.data->stats->regenDelay - 0.1f);
  EXPECT_EQ(creature.currHP(), 5);
  Pass(1);
  EXPECT_EQ(creature.currHP(), creature.maxHP());
}

// ---- Where they come from

TEST_F(CreatureTest, SpawnersFillTheirSlotsAgain) {
  auto& spawner = app.scenes.Active().Create("spawner").AddComponent<ObjectSpawner>();
  spawner.GetTransform().SetPosition({7, 0, 0});
  spawner.prefab = app.assets.Get<Engine::Template>("Catch slime");
  spawner.maxObjects = 3;
  spawner.spawnInterval = 10;
  Pass(0.1f);
  EXPECT_EQ(spawner.activeObjects(), 0);
  // Nothing appears before Init, even with prefab and limit set. The first filling then comes at
  // once and does not wait for the interval.
  spawner.Init(nullptr);
  Pass(0.1f);
  EXPECT_EQ(spawner.activeObjects(), 3);
  spawner.Object().Children()[0]->Destroy();
  // A freed slot does wait for the interval of 10 seconds: still two after 9.5, three again after
  // 10.5.
  Pass(9.5f);
  EXPECT_EQ(spawner.activeObjects(), 2);
  Pass(1);
  EXPECT_EQ(spawner.activeObjects(), 3);

  // They go with their weather, and come back with it.
  const auto weather = app.assets.Get<CurrentWeather>();
  spawner.requiredWeather = app.assets.Declare<WeatherData>("storm");
  Pass(0.1f);
  EXPECT_EQ(spawner.activeObjects(), 0);
  // Their return with the weather takes no interval either: all three must be back within 0.1
  // seconds.
  weather->current = spawner.requiredWeather;
  Pass(0.1f);
  EXPECT_EQ(spawner.activeObjects(), 3);
}

TEST_F(CreatureTest, ALevelBuildsTheBridgeThatOpensAnArea) {
  CatchArea* woods = nullptr;
  for (CatchArea* area : app.scenes.FindAll<CatchArea>())
    if (area->areaData->name == "woods") woods = area;
  auto* spawner = woods->Object().GetInChildren<ObjectSpawner>();
  Pass(0.1f);
  EXPECT_TRUE(woods->locked->IsActive());
  EXPECT_EQ(spawner->activeObjects(), 0);

  ReachTheWoods();
  Pass(0.1f);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::PreLevelUp);
  // Long enough for the whole way from PreLevelUp to AreaUnlock, during which the bridge is built,
  // the lock goes and the spawner fills.
  Pass(6);
  EXPECT_TRUE(woods->bridge->isConstructed() && woods->isUnlocked() && !woods->locked->IsActive());
  EXPECT_EQ(spawner->activeObjects(), 5);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::AreaUnlock);
  EXPECT_TRUE(app.assets.Get<AreaUnlocks>()->pendingUnlock);
}

}  // namespace
}  // namespace Kelbo
