/*
 * Builds small levels out of box colliders, makes a navigation mesh from them, and checks where
 * agents can go and which way they take. A surface turns the colliders into a mesh, agents ask for
 * paths on it, and obstacles are added without building it again. The agents do not move by
 * themselves here: Walk applies the velocity that they wish for, frame by frame, and returns the
 * places for a test to inspect. Changes to the level's colliders count from the next rebuild on.
 */
#include <gmock/gmock.h>

#include <random>

#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "Engine/Navigation/NavigationObstacle.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

// Gives each test a floor of 20 by 20 whose top is at 0, and a surface that covers it but has no
// mesh yet. Members are initialized in the order of their declaration: MakeBox uses app, so app
// and the systems must stay above floor and surface.
class NavigationTest : public testing::Test {
 protected:
  SceneObject& MakeBox(const Vector3& position, const Vector3& size) {
    SceneObject& object = app.scenes.Active().Create("box");
    object.transform.SetPosition(position);
    object.AddComponent<BoxCollider>().SetSize(size);
    return object;
  }
  NavigationAgent& MakeAgent(const Vector3& position) {
    SceneObject& object = app.scenes.Active().Create("agent");
    object.transform.SetPosition(position);
    return object.AddComponent<NavigationAgent>();
  }
  // Walks as the agent wishes; returns every place on the way.
  std::vector<Vector3> Walk(NavigationAgent& agent, int mostFrames = 600) {
    std::vector<Vector3> places;
    for (int i = 0; i < mostFrames; ++i) {
      Vector3 velocity = agent.DesiredVelocity();
      // No wish to move means arrived, stopped or without a path; the walk ends here, or after 600
      // frames, which are 12 seconds.
      if (velocity.Length() < 1e-4f) break;
      // Uses the length of the frame that was run before, so a frame should have been run before
      // the first step.
      agent.SetPosition(agent.Position() + velocity * app.clock.DeltaTime());
      places.push_back(agent.Position());
      app.RunFrame(0.02f);
    }
    return places;
  }

  App app;
  PhysicsWorld& physics = app.AddSystem<PhysicsWorld>(app);
  NavigationWorld& world = app.AddSystem<NavigationWorld>();
  SceneObject& floor = MakeBox({0, -0.5f, 0}, {20, 1, 20});
  NavigationSurface& surface =
      app.scenes.Active().Create("surface").AddComponentWith<NavigationSurface>([](NavigationSurface& made) {
        made.size = {20, 10, 20};
      });
};

TEST_F(NavigationTest, AnAgentWalksAroundAWallToItsDestination) {
  // Spans z from -6 to 10, where the floor ends too, so the only way past it is at the end with
  // the small z.
  MakeBox({0, 1, 2}, {1, 2, 16});
  NavigationAgent& agent = MakeAgent({-5, 0, 0});
  EXPECT_FALSE(agent.SetDestination({5, 0, 0})) << "there is no mesh yet";
  int rebuilds = 0;
  surface.onRebuilt.Add([&] { ++rebuilds; });
  surface.Rebuild();
  EXPECT_EQ(rebuilds, 1);
  app.RunFrame(0.02f);
  ASSERT_TRUE(agent.SetDestination({5, 0, 0}));
  EXPECT_LT(Vector3::Distance(agent.Destination(), {5, 0, 0}), 0.2f);
  auto places = Walk(agent);
  EXPECT_LT(Vector3::Distance(agent.Position(), {5, 0, 0}), 0.1f);
  // The wall is 0.5 thick to each side and ends at z = -6; the agent must keep at least 0.2 away
  // from it.
  for (const Vector3& place : places)
    EXPECT_FALSE(std::abs(place.x) < 0.7f && place.z > -6.2f) << place.x << " " << place.z;
  // Frames times length times speed give the distance at full speed. The corners of the wall alone
  // make about 7.5 + 1 + 7.5 = 16, so 17 leaves little room for detours.
  EXPECT_LT(places.size() * 0.02f * agent.speed, 17) << "by the shortest way";

  agent.SetDestination({-5, 0, 0});
  agent.SetStopped(true);
  EXPECT_EQ(agent.DesiredVelocity(), Vector3::Zero);
  agent.SetStopped(false);
  // Takes the mesh from under a path that is already being walked: the agent then wants to stand
  // still, and new destinations are refused.
  world.RemoveAllData();
  EXPECT_EQ(agent.DesiredVelocity(), Vector3::Zero);
  EXPECT_FALSE(agent.SetDestination({-5, 0, 0}));
}

TEST_F(NavigationTest, AMeshIsMadeForWhoeverAsksForAWay) {
  MakeBox({0, -0.5f, 0}, {20, 1, 20});
  int rebuilds = 0;
  surface.onRebuilt.Add([&] { ++rebuilds; });
  // Only marks the surface. The work waits until somebody asks for a path, and two requests cost
  // one rebuild.
  surface.RebuildWhenNeeded();
  surface.RebuildWhenNeeded();
  EXPECT_EQ(rebuilds, 0);
  EXPECT_TRUE(MakeAgent({-5, 0, 0}).SetDestination({5, 0, 0}));
  EXPECT_EQ(rebuilds, 1);
  // An empty level, in which something stands all the same.
  surface.size = {};
  surface.Rebuild();
  EXPECT_EQ(surface.Mesh(), nullptr);
}

TEST_F(NavigationTest, PathsAreCompletePartialOrInvalid) {
  // Cuts the floor in two over its whole depth, so that no way leads around.
  MakeBox({0, 1, 0}, {1, 2, 20});
  surface.Rebuild();
  NavigationAgent& agent = MakeAgent({-5, 0, 0});
  std::vector<Vector3> corners;
  EXPECT_EQ(agent.FindPath({-5, 0, 5}, &corners), PathStatus::Complete);
  // The list holds the corners still to be walked to, without the start; a straight way has only
  // its end.
  ASSERT_EQ(corners.size(), 1u);
  EXPECT_LT(Vector3::Distance(corners[0], {-5, 0, 5}), 0.2f);
  EXPECT_EQ(agent.FindPath({5, 0, 0}, &corners), PathStatus::Partial);
  // The partial path ends before the wall's face at -0.5, at the distance that the agent keeps
  // from walls.
  EXPECT_NEAR(corners.back().x, -0.8f, 0.3f);
  // A place far from any mesh is invalid, unlike one that is on the mesh but cut off.
  EXPECT_EQ(agent.FindPath({50, 0, 0}), PathStatus::Invalid);
  MakeBox({-7, 2, -7}, {4, 4, 4});
  surface.Rebuild();
  EXPECT_EQ(agent.FindPath({-7, 0, -7}), PathStatus::Invalid) << "nobody can be inside of a box";
  EXPECT_EQ(agent.FindPath({NAN, 0, 0}), PathStatus::Invalid);
  EXPECT_FALSE(agent.HasPath()) << "asking changes nothing";
  EXPECT_TRUE(agent.SetDestination({5, 0, 0}));
  EXPECT_NEAR(agent.Destination().x, -0.8f, 0.3f) << "the nearest point that it can reach";
  // A refused destination also drops the one before: the agent's destination is then its own
  // position.
  EXPECT_FALSE(agent.SetDestination({50, 0, 0}));
  EXPECT_EQ(agent.Destination(), agent.Position());
}

TEST_F(NavigationTest, OnlySolidThingsThatStayCountForTheMesh) {
  NavigationAgent& agent = MakeAgent({-5, 0, 0});
  SceneObject& wall = MakeBox({0, 1, 0}, {1, 2, 20});
  // Builds the mesh anew on each call, so that the change made just before it counts.
  auto reach = [&] {
    surface.Rebuild();
    return agent.FindPath({5, 0, 0}) == PathStatus::Complete;
  };
  EXPECT_FALSE(reach());
  NavigationExclusion& exclusion = wall.AddComponent<NavigationExclusion>();
  EXPECT_TRUE(reach());
  exclusion.SetEnabled(false);
  EXPECT_FALSE(reach());
  wall.GetComponent<Collider>()->SetTrigger(true);
  EXPECT_TRUE(reach());
  // Made solid again first, so that the body alone accounts for the next result.
  wall.GetComponent<Collider>()->SetTrigger(false);
  RigidBody& body = wall.AddComponent<RigidBody>();
  EXPECT_TRUE(reach()) << "it may fall over";
  body.isKinematic = true;
  EXPECT_FALSE(reach());
  // Destroy takes effect later, yet the mesh must already leave the wall out, as no frame is run
  // in between.
  wall.Destroy();
  EXPECT_TRUE(reach());
}

TEST_F(NavigationTest, SlopesAndStepsLimitTheWay) {
  // A platform 2 above the floor, with a ramp.
  MakeBox({6, 1, 0}, {4, 2, 20});
  // Tilted by 25 degrees, its upper end rises by 4.4 * sin 25, about 1.86, and with its thickness
  // comes just below the platform's edge at x = 4. Lying flat, it leaves a step of nearly 2.
  SceneObject& ramp = MakeBox({0, 0.02f, 0}, {8.8f, 0.2f, 4});
  NavigationAgent& agent = MakeAgent({-8, 0, 0});
  for (auto [tilt, expected] : {std::pair(0.0f, PathStatus::Partial), {25, PathStatus::Complete}}) {
    ramp.transform.SetEuler({0, 0, tilt});
    surface.Rebuild();
    EXPECT_EQ(agent.FindPath({6, 2, 0}), expected) << tilt;
  }
  surface.settings.maxSlope = 20;
  surface.Rebuild();
  EXPECT_EQ(agent.FindPath({6, 2, 0}), PathStatus::Partial);
}

TEST_F(NavigationTest, ObstaclesAreWalkedAroundWhileTheMeshStays) {
  surface.Rebuild();
  SceneObject& crate = app.scenes.Active().Create("crate");
  // Placed after the rebuild and never followed by another one, so the ways around it come from
  // the obstacles alone.
  crate.transform.SetPose({0, 1, 0.2f}, Quaternion::Euler(0, 30, 0));
  crate.AddComponent<NavigationObstacle>().size = {2, 2, 3};
  // Together they leave only one way.
  SceneObject& second = app.scenes.Active().Create("crate");
  second.transform.SetPosition({0, 1, 6});
  // Covers z from 1.5 to 10.5, which closes the side of the larger z.
  second.AddComponent<NavigationObstacle>().size = {1, 2, 9};
  NavigationAgent& agent = MakeAgent({-5, 0, 0});
  app.RunFrame(0.02f);
  ASSERT_EQ(agent.FindPath({5, 0, 0}), PathStatus::Complete);
  agent.SetDestination({5, 0, 0});
  auto places = Walk(agent);
  EXPECT_LT(Vector3::Distance(agent.Position(), {5, 0, 0}), 0.1f);
  for (const Vector3& place : places) {
    // The crate is turned by 30 degrees, so the place is compared in the crate's own axes. Its
    // half sizes are 1 and 1.5, and 0.29 is kept free around them.
    Vector3 inside = crate.transform.InverseTransformPoint(place);
    EXPECT_FALSE(std::abs(inside.x) < 1.29f && std::abs(inside.z) < 1.79f) << place.x << " " << place.z;
    EXPECT_LT(place.z, 0.5f);
  }
  EXPECT_LT(places.size() * 0.02f * agent.speed, 13);

  // One that is put on top of the agent lets it out.
  crate.transform.SetPosition({5.5f, 1, 0});
  agent.SetDestination({-5, 0, 0});
  Walk(agent);
  EXPECT_LT(Vector3::Distance(agent.Position(), {-5, 0, 0}), 0.1f);
}

TEST_F(NavigationTest, ASurfaceMayStandUpright) {
  // Seen from above, like a map: x and y are the ground, and up is towards the viewer.
  floor.transform.SetPosition({0, 0, 0.5f});
  floor.GetComponent<BoxCollider>()->SetSize({20, 20, 1});
  MakeBox({0, 2, -0.5f}, {1, 16, 1});
  // Turns the surface's up from y to -z. The layout is that of the first test with y in place of
  // z, so the same limits hold.
  surface.GetTransform().SetEuler({-90, 0, 0});
  surface.Rebuild();
  NavigationAgent& agent = MakeAgent({-5, 0, 0});
  app.RunFrame(0.02f);
  ASSERT_TRUE(agent.SetDestination({5, 0, 0}));
  for (const Vector3& place : Walk(agent)) {
    EXPECT_NEAR(place.z, 0, 0.001f);
    EXPECT_FALSE(std::abs(place.x) < 0.7f && place.y > -6.2f);
  }
  EXPECT_LT(Vector3::Distance(agent.Position(), {5, 0, 0}), 0.1f);
}

// A thing gets wherever the player does: through each opening of one block.
TEST_F(NavigationTest, WaysThroughRandomMazesAgreeWithASearchOfTheirCells) {
  // Blocks are dropped on a grid of 8 by 8 cells, and a flood over the cells tells which of them
  // are connected. The agent has to agree for each pair that is asked, in both directions: no way
  // through a closed corner, and none missed through an opening one cell wide. The floor is as
  // large as the grid, so nobody gets around outside.
  constexpr int size = 8;
  std::mt19937 random(1);
  floor.GetComponent<BoxCollider>()->SetSize({size, 1, size});
  surface.size = {size, 10, size};
  NavigationAgent& agent = MakeAgent({});
  // Cell 10 is in column 2 and row 1, with its centre at (-1.5, 0, -2.5); the division must stay
  // one of integers.
  auto placeOf = [](int cell) { return Vector3(cell % size - 3.5f, 0, cell / size - 3.5f); };
  for (int round = 0; round < 12; ++round) {
    std::vector<SceneObject*> blocks;
    std::vector<int> group(size * size, 0);  // 0: a block
    for (int cell = 0; cell < size * size; ++cell) {
      if (random() % 3 == 0)
        blocks.push_back(&MakeBox(placeOf(cell) + Vector3::Up, {1, 2, 1}));
      else
        group[size_t(cell)] = cell + 1;
    }
    // Cells that touch by a side end up with the smallest number among them.
    for (bool isChanged = true; std::exchange(isChanged, false);)
      for (int cell = 0; cell < size * size; ++cell)
        for (int next : {cell % size ? cell - 1 : cell, cell >= size ? cell - size : cell}) {
          // In the first column or row, next is the cell itself, so a and b are the same and
          // nothing changes. Numbers only ever go down, which is why the passes come to an end.
          int &a = group[size_t(cell)], &b = group[size_t(next)];
          if (a && b && a != b) a = b = std::min(a, b), isChanged = true;
        }
    surface.Rebuild();
    for (int question = 0; question < 30; ++question) {
      const int from = int(random() % (size * size)), to = int(random() % (size * size));
      // Nobody can stand in a block, so such a question has no answer to compare.
      if (!group[size_t(from)] || !group[size_t(to)]) continue;
      agent.SetPosition(placeOf(from));
      EXPECT_EQ(agent.FindPath(placeOf(to)) == PathStatus::Complete, group[size_t(from)] == group[size_t(to)])
          << "maze " << round << " from " << from << " to " << to;
    }
    // Gone at once, so that the next maze does not start with the blocks of this one.
    for (SceneObject* block : blocks) block->DestroyNow();
    app.RunFrame(0.02f);
  }
}

TEST_F(NavigationTest, ACrateIsPassedAlsoWhereTheWayTurnsAtAWallBehindIt) {
  // The two walls leave a passage between z = -2 and z = 2.
  MakeBox({0, 1, 2.5f}, {16, 2, 1});
  MakeBox({0, 1, -2.5f}, {16, 2, 1});
  SceneObject& wall = MakeBox({3, 1, 0}, Vector3::One);
  SceneObject& crate = app.scenes.Active().Create("crate");
  crate.AddComponent<NavigationObstacle>().size = Vector3::One;
  NavigationAgent& agent = MakeAgent({});
  std::mt19937 random(1);
  auto between = [&](float low, float high) { return low + (high - low) * float(random() % 1000) / 1000; };
  for (int round = 0; round < 40; ++round) {
    // From one side of the passage, so that the way leads round its end.
    const float side = round % 2 ? 1.0f : -1.0f, length = between(1, 2.8f);
    // Fixes one end of the wall to a side of the passage. With side 1 and length 2 its centre is
    // at z = -1 and it spans -2 to 0; the way leads past z = 0, and the destination at -1.5 lies
    // behind it.
    wall.transform.SetPosition({3, 1, side * (length / 2 - 2)});
    wall.GetComponent<BoxCollider>()->SetSize({between(1, 3), 2, length});
    crate.transform.SetPosition({0, 0.5f, between(-0.6f, 0.6f)});
    surface.Rebuild();
    agent.SetPosition({-4, 0, between(-1.5f, 1.5f)});
    app.RunFrame(0.02f);
    ASSERT_TRUE(agent.SetDestination({6.5f, 0, side * -1.5f}));
    for (const Vector3& place : Walk(agent)) {
      const Vector3 inside = place - crate.transform.Position();
      ASSERT_FALSE(std::abs(inside.x) < 0.5f && std::abs(inside.z) < 0.5f) << round;
    }
    ASSERT_LT(Vector3::Distance(agent.Position(), agent.Destination()), 0.2f) << round;
  }
}

}  // namespace
}  // namespace Engine
