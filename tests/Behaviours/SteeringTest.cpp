/*
 * Checks where steered guards end up after a stretch of played time, first without a navigation
 * plan and then with one. Each test lays blocks, gives properties to the guard entity, spawns an
 * instance from it and plays on, comparing positions, speeds or counts with bounds. Properties are
 * set on the entity before the spawn, so the instance starts out with them. PathTest adds a walled
 * level and a navigation rebuild to the same fixture.
 */
#include "Behaviours/HealthProperties.h"
#include "Behaviours/NavigationProperties.h"
#include "Behaviours/PushableProperty.h"
#include "Behaviours/SteeringProperties.h"
#include "Runtime/NavigationRebuilder.h"
#include "tests/Behaviours/MovementGame.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

class SteeringTest : public MovementGame {
 protected:
  SteeringTest() {
    guard->AddProperty(shape);
    Give<CollisionsProperty, PropertyControllable>(*guard);
  }
  // The hero goes out of the way first.
  Instance& Place(Vector3 position, Vector3 heroPosition = {0, 0, -50}) {
    // Only the first call begins the game; later ones find a player and ignore heroPosition.
    if (!player) Begin(heroPosition);
    return Spawn(guard, position);
  }
  std::shared_ptr<Entity> guard = AddEntity<>("Guard");
};

struct WayCase {
  const char* name;
  Vector3 from, to;  // of the blocks ahead
  bool turnsBack;
};

// The floor's top is at y 0 and it ends at z 4, where most cases go on: a wall 2 high, ground 3
// lower, or a step of 0.2. The last puts its blocks at z 90, leaving nothing ahead.
TEST_F(SteeringTest, AWandererTurnsBackAtWallsAndDrops) {
  const WayCase cases[] = {{"wall", {0, 0, 4}, {10, 2, 5}, true},
                           {"drop", {0, -4, 4}, {10, -3, 14}, true},
                           {"low step", {0, -1, 4}, {10, 0.2f, 14}, false},
                           {"end of the world", {0, 0, 90}, {10, 1, 91}, true}};
  Give<PropertyWander>(*guard);
  for (const WayCase& test : cases) {
    // The blocks of the case before have to go at once, or they would still be underfoot beside
    // the new ones.
    for (auto* box : level->GetComponents<Engine::BoxCollider>()) box->DestroyNow();
    AddBlocks({0, -1, -10}, {10, 0, 4});
    AddBlocks(test.from, test.to);
    for (const auto style : {WanderStyle::BackForth, WanderStyle::ZigZag}) {
      Set<PropertyWander>(*guard, "How", style);
      Instance& made = Place({5, 0, 0});
      float furthest = 0;
      Play(3, [&] { furthest = std::max(furthest, PlaceOf(made).z); });
      EXPECT_EQ(furthest < 4, test.turnsBack) << test.name << " " << int(style);
      // Without this bound a guard that never moved would pass as one that turned back.
      EXPECT_GT(furthest, 2.5f) << test.name;
      GetStage().Destroy(made);
      Frame();
    }
  }
}

TEST_F(SteeringTest, AChaserRunsAfterWhoIsNearUntilAWallStopsIt) {
  AddBlocks({-20, -1, -10}, {20, 0, 10});
  Give<PropertyRelativeMovement>(*guard);
  Set<PropertyRelativeMovement>(*guard, "Whom", Engine::Ref<Entity>(hero.get()));
  Instance& made = Place({-9, 0, 0}, {0, 0, 0});
  Play(1);
  EXPECT_NEAR(PlaceOf(made).x, -9, 0.01f) << "too far away";
  // The distance falls from 9 to 7, which is near enough. Going from -9 to about -6 in one second
  // makes some 3 units a second.
  player->SetPosition({-2, 0, 0});
  Play(1);
  EXPECT_NEAR(PlaceOf(made).x, -6, 0.4f);
  // The wall's near face is at x -4, between guard and hero, so the guard has to halt 0.3 to 1.2
  // units before it.
  AddBlocks({-4, 0, -10}, {-3.5f, 2, 10});
  Play(2);
  EXPECT_LT(PlaceOf(made).x, -4.3f);
  EXPECT_GT(PlaceOf(made).x, -5.2f);
}

TEST_F(SteeringTest, AChaseGoesBeforeAWalkInWhateverOrderTheyWereGiven) {
  AddBlocks({-20, -1, -10}, {20, 0, 10});
  Give<PropertyRelativeMovement, PropertyWander>(*guard);
  Set<PropertyRelativeMovement>(*guard, "Whom", Engine::Ref<Entity>(hero.get()));
  Instance& made = Place({-5, 0, 0}, {0, 0, 0});
  Play(1);
  // The hero stands 5 units away along x, so getting more than 2 units closer within a second
  // shows that the chase leads.
  EXPECT_GT(PlaceOf(made).x, -3);
}

TEST_F(SteeringTest, LargeOnesTurnBackAtWallsToo) {
  AddBlocks({-20, -1, -10}, {20, 0, 20});
  AddBlocks({-20, 0, 5}, {20, 9, 6});
  Give<PropertyWander>(*guard);
  Instance& made = Place({0, 0, 0});
  // The wall begins at z 5 and the guard's place must stay below 3, so at this size it has to turn
  // at least 2 units earlier.
  made.SetSize(3);
  Play(6);
  EXPECT_LT(PlaceOf(made).z, 3);
}

TEST_F(SteeringTest, DashesComeAfterTheirTimeAndEnd) {
  AddBlocks({-20, -1, -10}, {20, 0, 10});
  Give<PropertyDash>(*guard);
  Set<PropertyDash>(*guard, "At whom", Engine::Ref<Entity>(hero.get()));
  Begin({0, 0, 0});
  // The guard comes a second late. Its dash is still expected at 3 seconds of the game's time,
  // which is 2 after its spawn.
  Play(1);
  Instance& made = Place({-4, 0, 0});
  std::vector<float> starts;
  bool moves = false;
  Play(4, [&] {
    const bool movesNow = made.GetProperty<InstancePropertyControllable>()->Velocity().Length() > 0.1f;
    // Only the change from still to moving counts, so a dash lasting many frames adds one entry.
    if (movesNow && !moves) starts.push_back(Controller().GetGame().elapsedTime);
    moves = movesNow;
  });
  // This has to stop the test on failure, since the next check reads the first entry.
  ASSERT_EQ(starts.size(), 1u);
  EXPECT_NEAR(starts[0], 3, 0.1f) << "of the game's time, whenever it came";
  EXPECT_GT(PlaceOf(made).x, -3);
}

// The game's time stands still then. Behind the last panel they would run on, and pile up.
TEST_F(SteeringTest, WhatHasBegunEndsThoughTheGameIsDecided) {
  RegisterHealthProperties(app.assets);
  AddBlocks({-20, -1, -10}, {20, 0, 10});
  Give<PropertyDash>(*guard);
  Set<PropertyDash>(*guard, "At whom", Engine::Ref<Entity>(hero.get()));
  const auto ball = AddEntity<>("Ball");
  Give<PropertyLifetime>(*ball);
  Set<PropertyLifetime>(*ball, "After so many seconds", Number(1));
  Begin({0, 0, 0});
  // Three seconds bring the game to the moment of the dash, so the guard is dashing soon after it
  // spawns.
  Play(3);
  Instance& made = Place({-4, 0, 0});
  Spawn(ball, {});
  Play(0.2f);
  const auto speed = [&] { return made.GetProperty<InstancePropertyControllable>()->Velocity().Length(); };
  EXPECT_GT(speed(), 1);
  Controller().WinGame();
  // The ball lives 1 second: 0.2 + 0.7 = 0.9 leaves it standing, and 0.3 more takes it past its
  // end although the game is won.
  Play(0.7f);
  EXPECT_EQ(GetStage().GetInstanceCount(*ball), 1);
  Play(0.3f);
  EXPECT_EQ(GetStage().GetInstanceCount(*ball), 0);
  EXPECT_LT(speed(), 0.1f);
}

// ---- With a plan. The level of the test game is 8 blocks wide.

class PathTest : public SteeringTest {
 protected:
  // The wall runs from z 0 to 6 on a floor 8 deep, so the one way across is the gap of 2 at its
  // end. The blocks are laid before the rebuild is requested so that the plan includes them.
  void BuildLevel() {
    AddBlocks({0, -1, 0}, {8, 0.2f, 8});
    AddBlocks({3, 0.2f, 0}, {4, 3, 6});
    Begin({1, 0.2f, 1});
    play.navigation->RequestNavigationRebuild();
    Frame();
  }
};

TEST_F(PathTest, ItWalksAroundAWallAndStops) {
  Give<PropertyWander, PropertyNavigation>(*guard);
  BuildLevel();
  Instance& made = Place({1, 0.2f, 2});
  Play(0.1f);
  auto& walker = *made.GetProperty<InstancePropertyNavigation>();
  EXPECT_TRUE(walker.CanReachDestination({6, 0.2f, 2}));
  EXPECT_FALSE(walker.CanReachDestination({60, 0.2f, 2}));
  walker.SetDestination({6, 0.2f, 2});
  float furthest = 0;
  Play(6, [&] { furthest = std::max(furthest, PlaceOf(made).z); });
  // Start and goal both lie at z 2, so passing 6.2 means it went round the wall's end.
  EXPECT_GT(furthest, 6.2f);
  EXPECT_LT(Vector3::Distance(PlaceOf(made), {6, 0.2f, 2}), 0.7f);
  Play(1);
  EXPECT_LT(Vector3::Distance(PlaceOf(made), {6, 0.2f, 2}), 0.7f) << "it wanders only where it is sent";
  // This goal lies off the floor; the walker stands still instead of heading towards it.
  walker.SetDestination({60, 0, 60});
  Play(0.5f);
  EXPECT_NEAR(made.GetProperty<InstancePropertyControllable>()->Velocity().Length(), 0, 0.01f);
}

TEST_F(PathTest, AnInstanceIsGroundObstacleOrNeither) {
  using State = InstancePropertyNavigationObstacle::ObstacleState;
  const auto rock = AddEntity<>("Rock");
  rock->AddProperty(shape);
  Give<CollisionsProperty, PropertyNavigationObstacle>(*rock);
  BuildLevel();
  int rebuilds = 0;
  // Added after BuildLevel, so that the rebuild made there is not counted.
  play.navigation->onRebuild.Add([&] { ++rebuilds; });
  Instance& made = Spawn(rock, {6, 0.2f, 3});
  auto& obstacle = *made.GetProperty<InstancePropertyNavigationObstacle>();
  EXPECT_EQ(obstacle.CurrentObstacleState(), State::Static);
  Play(0.2f);
  EXPECT_EQ(rebuilds, 1);
  const auto pushable = app.assets.Get<PropertyPushable>();
  // Being pushable makes the obstacle dynamic once the instance is reloaded, and that change costs
  // one more rebuild.
  pushable->Apply(made, PropertyState(pushable));
  made.ReloadInstance();
  EXPECT_EQ(obstacle.CurrentObstacleState(), State::Dynamic);
  Play(0.2f);
  EXPECT_EQ(rebuilds, 2);

  // Paths lead where nothing stands any more.
  Instance& door = Spawn(rock, {6, 0.2f, 5});
  Play(0.2f);
  rebuilds = 0;
  // Off comes first because the door starts out on, so each step is a real change: two for the
  // instance and two for its object make 4.
  for (const bool isOn : {false, true}) {
    door.SetInstanceEnabled(isOn);
    Play(0.2f);
  }
  for (const bool isShown : {false, true}) {
    door.Object().SetActive(isShown);
    Play(0.2f);
  }
  EXPECT_EQ(rebuilds, 4);
  door.SetPosition({2, 0.2f, 5});
  Play(0.2f);
  EXPECT_EQ(rebuilds, 5);
  GetStage().Destroy(door);
  Play(0.2f);
  EXPECT_EQ(rebuilds, 6);
}

}  // namespace
}  // namespace Kelbo
