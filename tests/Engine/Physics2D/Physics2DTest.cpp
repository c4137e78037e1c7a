/*
 * Runs a whole App frame by frame to check 2D physics: moved bodies, contact messages, shape
 * queries and navigation around 2D colliders. The fixture makes the boxes and runs the steps.
 * Contact callbacks append lines to a shared journal, which a test empties at each look, so an
 * expectation covers only what happened since the last one.
 */
#include <gmock/gmock.h>

#include "Engine/Core/App.h"
#include "Engine/Navigation/NavigationAgent.h"
#include "Engine/Navigation/NavigationSurface.h"
#include "Engine/Navigation/NavigationWorld.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Physics2D/RigidBody2D.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> journal;
std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }

class Ear : public Component, public ContactListener2D {
 public:
  void OnContactEnter(const Contact2D& contact) override { Write("enter", contact); }
  void OnContactStay(const Contact2D& contact) override { Write("stay", contact); }
  void OnContactExit(const Contact2D& contact) override { Write("exit", contact); }

 private:
  // The first name is that of the object holding the Ear, which may be a parent of the collider
  // touched.
  void Write(const char* what, const Contact2D& contact) {
    journal.push_back(Object().name + " " + what + " " + contact.other.Object().name);
  }
};

class Physics2DTest : public testing::Test {
 protected:
  Physics2DTest() { journal.clear(); }
  SceneObject& MakeBox(const char* name, const Vector2& position, const Vector2& size = {1, 1}) {
    SceneObject& object = app.scenes.Active().Create(name);
    // The depth does not matter.
    object.transform.SetPosition({position.x, position.y, float(app.random.Range(-5, 5))});
    object.AddComponent<BoxCollider2D>().size = size;
    return object;
  }
  // Each frame is as long as one physics step, so count frames make count steps.
  void Step(int count = 1) { app.RunFrames(count, app.clock.physicsStep); }
  static std::vector<std::string> Names(const std::vector<Collider2D*>& colliders) {
    std::vector<std::string> names;
    for (const Collider2D* collider : colliders) names.push_back(collider->Object().name);
    return names;
  }

  App app;
  PhysicsWorld2D& world = app.AddSystem<PhysicsWorld2D>(app);
};

TEST_F(Physics2DTest, AMovedBodyStopsAtWallsAndSlidesAlongThem) {
  MakeBox("wall", {3, 0}, {1, 20});
  SceneObject& player = MakeBox("player", {0, 0});
  RigidBody2D& body = player.AddComponent<RigidBody2D>();
  for (int i = 0; i < 100; ++i) {
    body.MoveTo(body.Position() + Vector2(0.05f, 0.02f));
    Step();
  }
  // The wall's near face is at 2.5 and the player's half width is 0.5, so x stops at 2. Nothing
  // holds y back: 100 * 0.02 = 2.
  EXPECT_NEAR(body.Position().x, 2, 0.03f);
  EXPECT_NEAR(body.Position().y, 2, 0.01f);
  Vector2 before = body.Position();
  Step(10);
  EXPECT_LT(Vector2::Distance(body.Position(), before), 0.01f) << "it does not drift on";
  EXPECT_EQ(player.transform.Position().XY(), body.Position());

  // The body has its new position at once; the transform gets it with the next step.
  body.SetPosition({-4, 1});
  EXPECT_EQ(body.Position(), Vector2(-4, 1));
  EXPECT_NE(player.transform.Position().x, -4);
  Step();
  EXPECT_EQ(player.transform.Position().XY(), Vector2(-4, 1));
}

TEST_F(Physics2DTest, TriggersSeeWhoComesStaysAndGoes) {
  SceneObject& area = MakeBox("area", {0, 0}, {4, 4});
  area.GetComponent<Collider2D>()->SetTrigger(true);
  area.AddComponent<Ear>();
  MakeBox("wall", {1, 0});
  SceneObject& creature = MakeBox("creature", {9, 0});
  creature.AddComponent<RigidBody2D>().isKinematic = true;
  // A part of the creature, whose contacts its body hears of.
  SceneObject& part = creature.AddChild("part");
  part.transform.SetLocalPosition({0, 3, 0});
  part.AddComponent<CircleCollider2D>().SetTrigger(true);
  creature.AddComponent<Ear>();
  Step();
  EXPECT_THAT(TakeJournal(), IsEmpty());
  creature.transform.SetPosition({1.5f, 0, 0});
  Step(2);
  // The creature now spans x 1 to 2 and overlaps the wall as well, but a kinematic body gets no
  // contact with a solid collider that has no body.
  EXPECT_THAT(TakeJournal(), ElementsAre("area enter creature", "creature enter area", "area stay creature",
                                         "creature stay area"));
  creature.transform.SetPosition({1.5f, -3, 0});
  Step();
  // The part sits 3 above the creature, so it is now at (1.5, 0), in area and wall. Being a
  // trigger, it meets the wall too, and the Ear beside the body hears it.
  EXPECT_THAT(TakeJournal(), ElementsAre("area enter part", "creature enter area", "creature enter wall",
                                         "area exit creature", "creature exit area"));
  creature.SetActive(false);
  Step();
  // The inactive creature's own Ear stays silent.
  EXPECT_THAT(TakeJournal(), ElementsAre("area exit part"));
  creature.SetActive(true);
  Step();
  TakeJournal();
  creature.Destroy();
  Step(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("area exit part"));
}

TEST_F(Physics2DTest, QueriesFindWhatIsThereNow) {
  MakeBox("b", {6, 0});
  SceneObject& a = MakeBox("a", {3, 0});
  a.SetLayer(4);
  // Both boxes are 1 away from the centre, so radius 1.2 reaches them and 0.9 does not.
  EXPECT_THAT(Names(world.OverlapCircle({4.5f, 0}, 1.2f)), ElementsAre("b", "a"));
  EXPECT_THAT(Names(world.OverlapCircle({4.5f, 0}, 1.2f, {.layers = 1u << 4})), ElementsAre("a"));
  EXPECT_THAT(Names(world.OverlapCircle({3.4f, 0.4f}, 0)), ElementsAre("a"));
  EXPECT_THAT(world.OverlapCircle({4.5f, 0}, 0.9f), IsEmpty());

  // Sizes are full sizes: this box spans y 0.4 to 1.4 and catches the tops at 0.5, while from 1.1
  // it begins at 0.6 and misses. Hits come nearest first.
  auto hits = world.BoxCast({0, 0.9f}, {0.001f, 1}, 0, {10, 0});
  ASSERT_EQ(hits.size(), 2u);
  EXPECT_EQ(hits[0].collider->Object().name, "a");
  EXPECT_NEAR(hits[0].distance, 2.5f, 0.02f);
  EXPECT_NEAR(hits[0].normal.x, -1, 0.01f);
  EXPECT_THAT(world.BoxCast({0, 1.1f}, {0.001f, 1}, 0, {10, 0}), IsEmpty());
  EXPECT_EQ(world.BoxCast({3, 0}, {0.001f, 1}, 0, {1, 0})[0].distance, 0) << "from inside, too";

  // No step runs in between, so queries must see the new transform at once. Scale 0 leaves nothing
  // to hit, -4 gives x 1 to 5, and the turn makes that y -2 to 2.
  a.transform.SetLocalScale({0, 1, 1});
  EXPECT_THAT(world.OverlapCircle({3, 0}, 0.1f), IsEmpty());
  a.transform.SetLocalScale({-4, 1, 1});
  EXPECT_THAT(Names(world.OverlapCircle({1.2f, 0}, 0.1f)), ElementsAre("a"));
  a.transform.SetEuler({0, 0, 90});
  EXPECT_THAT(Names(world.OverlapCircle({3, 1.8f}, 0.1f)), ElementsAre("a"));
  a.Destroy();
  EXPECT_THAT(world.OverlapCircle({3, 1.8f}, 0.1f), IsEmpty());
}

TEST_F(Physics2DTest, AgentsWalkAroundSolidCollidersOnAMap) {
  app.AddSystem<NavigationWorld>();
  SceneObject& wall = MakeBox("wall", {0, 3}, {6, 16});
  SceneObject& map = app.scenes.Active().Create("map");
  // Tips the surface's ground into the XY plane, where it covers -10 to 10 both ways. The wall
  // reaches up to 11, so the only way round is below its edge at -5.
  map.transform.SetEuler({-90, 0, 0});
  NavigationSurface& surface = map.AddComponent<NavigationSurface>();
  surface.size = {20, 10, 20};
  surface.hasFloor = true;
  surface.Rebuild();
  NavigationAgent& agent = app.scenes.Active().Create("agent").AddComponent<NavigationAgent>();
  agent.SetPosition({-6, 0, 0});
  std::vector<Vector3> corners;
  EXPECT_EQ(agent.FindPath({6, 0, 0}, &corners), PathStatus::Complete);
  // Below the wall, as near as it can pass.
  float lowest = 0, length = 0;
  Vector3 place{-6, 0, 0};
  for (const Vector3& corner : corners) {
    lowest = std::min(lowest, corner.y);
    // exchange returns the previous corner, so this adds up the legs, and place ends at the last
    // corner.
    length += Vector3::Distance(std::exchange(place, corner), corner);
  }
  EXPECT_NEAR(lowest, -5 - surface.settings.agentRadius, 0.1f);
  EXPECT_NEAR(length, 18.5f, 0.2f);
  EXPECT_LT(Vector3::Distance(place, {6, 0, 0}), 0.1f);
  EXPECT_EQ(agent.FindPath({0, 3, 0}), PathStatus::Invalid) << "nobody stands in a wall";
  wall.GetComponent<Collider2D>()->SetTrigger(true);
  surface.Rebuild();
  EXPECT_EQ(agent.FindPath({6, 0, 0}, &corners), PathStatus::Complete);
  // A trigger blocks nobody, which leaves one straight leg with the goal as its sole corner.
  EXPECT_EQ(corners.size(), 1u);
}

}  // namespace
}  // namespace Engine
