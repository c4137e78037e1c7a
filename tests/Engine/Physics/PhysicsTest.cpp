/*
 * Runs whole scenes through the app and compares what the physics reports with what can be worked
 * out by hand. Most of these tests build objects with the fixture's helpers, advance by fixed
 * steps, and then read positions, query results or the journal in which Ear components write down
 * their contacts. The journal is shared by the whole program, so it is emptied before each test
 * and whenever it is read. Later tests crowd the world and hold its pairs and counted work to the
 * bounds in Limits, since measured time would differ between machines.
 */
#include <gmock/gmock.h>

#include <array>
#include <ctime>
#include <map>
#include <random>
#include <set>

#include "Engine/Core/App.h"
#include "Engine/Core/Limits.h"
#include "Engine/Core/StepBudget.h"
#include "Engine/Physics/CapsuleMover.h"
#include "Engine/Physics/Contact.h"
#include "Engine/Physics/PhysicsWorld.h"
#include "Engine/Physics/RigidBody.h"
#include "Engine/Physics/Simulation.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> journal;
// Returns what was heard since the last call and leaves the journal empty, so that each
// expectation sees only its own steps.
std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }

// Writes down its contacts, and calls what a test wants to happen in one.
class Ear : public Component, public ContactListener {
 public:
  void OnContactEnter(const Contact& contact) override {
    Write("enter", contact);
    // Comes after the writing, so the line stands in the journal before whatever the callback sets
    // off.
    if (onEnter) onEnter(contact);
  }
  void OnContactStay(const Contact& contact) override {
    if (hearsStay) Write("stay", contact);
    // A contact may have no points, and then the last normal stays.
    if (!contact.points.empty()) normal = contact.points[0].normal;
  }
  void OnContactExit(const Contact& contact) override { Write("exit", contact); }

  std::function<void(const Contact&)> onEnter;
  bool hearsStay = false;
  Vector3 normal;

 private:
  void Write(const char* what, const Contact& contact) {
    journal.push_back(Object().name + " " + what + " " + contact.other.Object().name);
  }
};

class PhysicsTest : public testing::Test {
 protected:
  PhysicsTest() { journal.clear(); }

  SceneObject& Make(const char* name, const Vector3& position, SceneObject* parent = nullptr) {
    SceneObject& object = parent ? parent->AddChild(name) : app.scenes.Active().Create(name);
    // With a parent, the position is relative to it.
    object.transform.SetLocalPosition(position);
    return object;
  }
  SceneObject& MakeBox(const char* name, const Vector3& position, const Vector3& size = Vector3::One) {
    SceneObject& object = Make(name, position);
    object.AddComponent<BoxCollider>().SetSize(size);
    return object;
  }
  // A floor whose top is at 0.
  void MakeFloor() { MakeBox("floor", {0, -1, 0}, {40, 2, 40}); }
  // The collider is added before the body, and isKinematic is set before the first step can move
  // anything.
  RigidBody& MakeBody(const char* name, const Vector3& position, bool isKinematic = false) {
    RigidBody& body = MakeBox(name, position).AddComponent<RigidBody>();
    body.isKinematic = isKinematic;
    return body;
  }
  // Each frame is exactly as long as a physics step, so count is the number of steps.
  void Step(int count = 1) { app.RunFrames(count, app.clock.physicsStep); }
  // Returns names in the order in which the world reports them, so callers can also check the
  // sorting. More than 10 hits would not fit.
  std::vector<std::string> Hit(const Ray& ray, QueryFilter filter = {}) {
    std::array<RayHit, 10> hits;
    std::vector<std::string> names;
    size_t count = world.RaycastAll(ray, hits, PhysicsWorld::Endless, filter);
    for (size_t i = 0; i < count; ++i) names.push_back(hits[i].collider->Object().name);
    return names;
  }
  std::vector<std::string> Overlap(const Vector3& center, float radius) {
    std::array<Ref<Collider>, 10> found;
    std::vector<std::string> names;
    size_t count = world.OverlapSphere(center, radius, found);
    for (size_t i = 0; i < count; ++i) names.push_back(found[i]->Object().name);
    return names;
  }

  App app;
  PhysicsWorld& world = app.AddSystem<PhysicsWorld>(app);
};

TEST_F(PhysicsTest, ABodyFallsAndComesToRestOnTheFloor) {
  MakeFloor();
  RigidBody& body = MakeBody("box", {0, 3, 0});
  // Lands with its pivot at 0 although its centre of mass is 2 higher. If the two were mixed up,
  // it would come to rest at the wrong height or tip over.
  SceneObject& tall = Make("tall", {5, 1, 0});
  // The pivot is at the feet, far from the centre of mass.
  tall.AddComponent<BoxCollider>().SetSize({1, 4, 1});
  tall.GetComponent<BoxCollider>()->SetCenter({0, 2, 0});
  tall.AddComponent<RigidBody>();
  Step(10);
  // Ten steps of 0.02 are 0.2 seconds of free fall.
  EXPECT_NEAR(body.Velocity().y, -9.81f * 0.2f, 0.01f);
  Step(190);
  EXPECT_NEAR(body.Object().transform.Position().y, 0.5f, 0.01f);
  EXPECT_NEAR(tall.transform.Position().y, 0, 0.01f);
  EXPECT_NEAR(tall.transform.Up().y, 1, 0.001f);
}

// A contact of a part is told to the part first and then to the body above it. Right was created
// before left, so its pair of lines comes first, although left has the smaller x.
TEST_F(PhysicsTest, ContactsComeInTheOrderOfCreationToColliderAndBody) {
  MakeFloor();
  SceneObject& compound = Make("body", {0, 0.5f, 0});
  compound.AddComponent<RigidBody>();
  compound.AddComponent<Ear>().hearsStay = true;
  // The order of creation is not that of the places.
  for (auto [name, x] : {std::pair("right", 2.0f), {"left", -2.0f}}) {
    SceneObject& part = Make(name, {x, 0, 0}, &compound);
    part.AddComponent<BoxCollider>();
    part.AddComponent<Ear>();
  }
  Step();
  EXPECT_THAT(TakeJournal(),
              ElementsAre("right enter floor", "body enter floor", "left enter floor", "body enter floor"));
  Step();
  // Only the body's Ear writes down stays, once for each of the two parts.
  EXPECT_THAT(TakeJournal(), ElementsAre("body stay floor", "body stay floor"));
  EXPECT_NEAR(compound.GetComponent<Ear>()->normal.y, 1, 0.01f) << "normals point at the receiver";
  // Long enough for the body to fall asleep; a contact must not end because of that.
  Step(300);
  TakeJournal();
  Step();
  EXPECT_THAT(TakeJournal(), ElementsAre("body stay floor", "body stay floor")) << "also while it sleeps";
  compound.GetComponent<RigidBody>()->SetPosition({0, 9, 0});
  Step();
  EXPECT_THAT(TakeJournal(),
              ElementsAre("right exit floor", "body exit floor", "left exit floor", "body exit floor"));
}

// Two colliders meet only if at least one has a body, and two solid ones only if one of the bodies
// is moved by forces. A kinematic body with a solid wall therefore stays silent, while a kinematic
// trigger notices the same wall.
TEST_F(PhysicsTest, OnlySomePairsTouch) {
  struct Thing {
    bool hasBody, isKinematic, isTrigger;
  };
  constexpr Thing solid{false, false, false}, trigger{false, false, true};
  constexpr Thing moving{true, false, false}, kinematic{true, true, false}, sensor{true, true, true};
  struct Case {
    Thing a, b;
    bool touch;
  };
  for (auto [a, b, touch] : std::initializer_list<Case>{{solid, moving, true},
                                                        {solid, kinematic, false},
                                                        {kinematic, kinematic, false},
                                                        {kinematic, moving, true},
                                                        {trigger, solid, false},
                                                        {trigger, trigger, false},
                                                        {trigger, kinematic, true},
                                                        {trigger, moving, true},
                                                        {trigger, sensor, true},
                                                        {sensor, solid, true},
                                                        {sensor, sensor, true}}) {
    std::vector<SceneObject*> objects;
    for (const Thing& thing : {a, b}) {
      // In exactly the same place, as a coin may be in a player.
      SceneObject& object = MakeBox(objects.empty() ? "a" : "b", {0, 0, 0});
      object.GetComponent<Collider>()->SetTrigger(thing.isTrigger);
      object.AddComponent<Ear>();
      if (thing.hasBody) object.AddComponent<RigidBody>().isKinematic = thing.isKinematic;
      objects.push_back(&object);
    }
    Step();
    // Both sides have an Ear and a single step is made, so a contact is exactly two lines, both of
    // them enters.
    size_t expected = touch ? 2 : 0;
    EXPECT_EQ(TakeJournal().size(), expected)
        << a.hasBody << a.isKinematic << a.isTrigger << " " << b.hasBody << b.isKinematic << b.isTrigger;
    // Destroying the pair may end its contact. Those lines are thrown away, or they would be
    // counted for the next case.
    for (SceneObject* object : objects) object->DestroyNow();
    TakeJournal();
  }
}

TEST_F(PhysicsTest, ATriggerSeesWhoComesAndGoes) {
  SceneObject& area = MakeBox("area", {0, 0, 0}, {4, 4, 4});
  area.GetComponent<Collider>()->SetTrigger(true);
  area.AddComponent<Ear>().hearsStay = true;
  // At x = 9 it is far from the area, which ends at 2.
  RigidBody& guest = MakeBody("guest", {9, 0, 0}, true);
  Step();
  EXPECT_THAT(TakeJournal(), IsEmpty());
  guest.SetPosition({0.3f, 0, 0});
  // The first step brings the enter, the second the first stay.
  Step(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("area enter guest", "area stay guest"));
  // Nothing moves for 200 steps, yet the stays must go on.
  Step(200);
  TakeJournal();
  Step();
  EXPECT_THAT(TakeJournal(), ElementsAre("area stay guest"));
  // This time moved by its transform and not by the body; the trigger must notice either.
  guest.GetTransform().SetPosition({9, 0, 0});
  Step();
  EXPECT_THAT(TakeJournal(), ElementsAre("area exit guest"));
}

TEST_F(PhysicsTest, ARemovedColliderEndsItsContactsOnce) {
  MakeFloor();
  SceneObject& area = MakeBox("area", {0, 0, 0}, {20, 20, 20});
  area.GetComponent<Collider>()->SetTrigger(true);
  area.AddComponent<Ear>();
  RigidBody& destroyed = MakeBody("destroyed", {0, 5, 0});
  RigidBody& disabled = MakeBody("disabled", {3, 5, 0});
  RigidBody& hidden = MakeBody("hidden", {6, 5, 0});
  Step();
  EXPECT_THAT(TakeJournal(), ElementsAre("area enter destroyed", "area enter disabled", "area enter hidden"));
  // Three ways to vanish, used in another order than that of creation. None of them reports
  // anything right away: the exits wait for the next step and then come in the order of creation.
  disabled.Object().GetComponent<Collider>()->SetEnabled(false);
  hidden.Object().SetActive(false);
  destroyed.Object().Destroy();
  EXPECT_THAT(Overlap({0, 5, 0}, 0.1f), ElementsAre("area")) << "the dying are not seen";
  EXPECT_THAT(TakeJournal(), IsEmpty());
  Step();
  // The frame's step comes first: for it, all three are gone.
  EXPECT_THAT(TakeJournal(), ElementsAre("area exit destroyed", "area exit disabled", "area exit hidden"));
  // An exit that was reported must not come again in later steps.
  Step(3);
  EXPECT_THAT(TakeJournal(), IsEmpty());

  // Destroyed within the step's contacts, or after them.
  RigidBody& coin = MakeBody("coin", {0, 5, 0});
  // Destroys the coin while the step is still handing out contacts, so the enter and the exit both
  // fall within one step.
  area.GetComponent<Ear>()->onEnter = [](const Contact& contact) { contact.other.Object().Destroy(); };
  // A Ref turns empty when its object is gone, where a plain pointer would dangle.
  Ref<SceneObject> gone = &coin.Object();
  Step();
  EXPECT_FALSE(gone);
  EXPECT_THAT(TakeJournal(), ElementsAre("area enter coin", "area exit coin"));
}

TEST_F(PhysicsTest, WhatLiesOnAColliderFallsWhenThatGoes) {
  SceneObject& shelf = MakeBox("shelf", {0, 0, 0});
  RigidBody& body = MakeBody("box", {0, 1, 0});
  // By now the box is asleep, and a sleeping body is not moved by gravity. Taking the shelf away
  // has to wake it, or it would hang in the air.
  Step(300);
  ASSERT_NEAR(body.Position().y, 1, 0.01f);
  shelf.GetComponent<BoxCollider>()->SetCenter({5, 0, 0});
  // 0.4 seconds of free fall are almost 0.8, so a drop of 0.2 leaves room for a late start.
  Step(20);
  EXPECT_LT(body.Position().y, 0.8f);
}

TEST_F(PhysicsTest, RaysPassOverWhatTheyStartInside) {
  MakeFloor();
  SceneObject& character = Make("character", {0, 1, 0});
  // Reaches from 0 to 2, so the rays below start in its middle and must find the floor instead of
  // the character's own collider.
  character.AddComponent<CapsuleCollider>().SetHeight(2);
  character.AddComponent<RigidBody>().isKinematic = true;
  auto ground = world.Raycast({{0, 1, 0}, Vector3::Down}, 1.1f);
  ASSERT_TRUE(ground);
  EXPECT_EQ(ground->collider->Object().name, "floor");
  EXPECT_NEAR(ground->distance, 1, 1e-5f);
  EXPECT_EQ(ground->normal, Vector3::Up);
  EXPECT_FALSE(world.Raycast({{0, 1, 0}, Vector3::Down}, 0.9f));
  // A ray without a direction hits nothing, instead of dividing by its length.
  EXPECT_FALSE(world.Raycast({{0, 1, 0}, Vector3::Zero}));
  auto swept = world.SphereCast({{0, 1, 0}, Vector3::Down}, 0.25f);
  ASSERT_TRUE(swept);
  EXPECT_EQ(swept->collider->Object().name, "floor");
  // The sphere's centre stops one radius before the floor: 1 - 0.25.
  EXPECT_NEAR(swept->distance, 0.75f, 0.01f);
  EXPECT_NEAR(swept->point.y, 0, 0.01f);
  EXPECT_TRUE(world.Raycast({{3, -0.001f, 0}, Vector3::Down})) << "feet sink in a little";
}

TEST_F(PhysicsTest, RaysMeetEachShapeWhereItIs) {
  SceneObject& object = Make("shape", {10, 0, 0});
  // Twice the size, so the default box and sphere reach 1 to each side, and the box is met at 9.
  object.transform.SetLocalScale({2, 2, 2});
  // Shoots from 1000 away and a little off the centre, and removes the collider afterwards so that
  // the next shape stands alone. The answer must also keep its precision over that distance.
  auto meet = [&](const char* what, const Vector3& expected) {
    auto hit = world.Raycast({{-1000, 0.2f, 0.2f}, Vector3::Right});
    ASSERT_TRUE(hit) << what;
    EXPECT_NEAR(hit->point.x, expected.x, 0.001f) << what;
    EXPECT_LT(hit->normal.x, -0.5f) << what;
    EXPECT_NEAR(hit->normal.Length(), 1, 0.001f) << what;
    object.GetComponent<Collider>()->DestroyNow();
  };
  // Depths of the round shapes 0.2 beside the centre. The sphere curves in y and z, which takes
  // off 0.04 twice; the capsule stands upright and is straight in y there, so only z counts.
  float bulge = std::sqrt(1 - 0.04f), round = std::sqrt(1 - 0.08f);
  object.AddComponent<BoxCollider>();
  meet("box", {9, 0, 0});
  object.AddComponent<SphereCollider>();
  meet("sphere", {10 - round, 0, 0});
  object.AddComponent<CapsuleCollider>().SetHeight(3);
  meet("capsule", {10 - bulge, 0, 0});
  // A wall that looks to the left, and from whose back nothing is hit.
  object.AddComponent<MeshCollider>().SetMesh({{0, -1, -1}, {0, -1, 1}, {0, 1, 1}, {0, 1, -1}},
                                              {0, 1, 2, 0, 2, 3});
  EXPECT_FALSE(world.Raycast({{20, 0.2f, 0.2f}, Vector3::Left}));
  // Overlaps count from behind as well: the side that a triangle faces matters to rays only.
  EXPECT_THAT(Overlap({10, 0, 0}, 0.1f), ElementsAre("shape"));
  meet("mesh", {10, 0, 0});
  // Index 1 points past the only corner, and is refused right when the mesh is set.
  EXPECT_THROW(object.AddComponent<MeshCollider>().SetMesh({{0, 0, 0}}, {0, 0, 1}), IndexError);
}

TEST_F(PhysicsTest, QueriesSeeTheSceneAsItIsNowAndFilterIt) {
  // Far is created first, so a correct order can only come from sorting by distance.
  SceneObject& far = MakeBox("far", {0, 0, 6});
  SceneObject& near = MakeBox("near", {0, 0, 3});
  SceneObject& coin = MakeBox("coin", {0, 0, 9});
  coin.GetComponent<Collider>()->SetTrigger(true);
  Ray ray({0, 0, 0}, Vector3::Forward);
  EXPECT_THAT(Hit(ray), ElementsAre("near", "far", "coin"));
  EXPECT_THAT(Hit(ray, {.withTriggers = false}), ElementsAre("near", "far"));
  near.SetLayer(3);
  EXPECT_THAT(Hit(ray, {.layers = 1u << 3}), ElementsAre("near"));
  // No step is run between the changes and the queries in this test; each query has to take over
  // pending moves by itself.
  near.transform.SetPosition({0, 0, 7.5f});
  EXPECT_THAT(Hit(ray), ElementsAre("far", "near", "coin"));
  far.Destroy();
  coin.SetActive(false);
  EXPECT_THAT(Hit(ray), ElementsAre("near"));
  near.AddComponent<RigidBody>().isKinematic = true;
  near.GetComponent<RigidBody>()->SetPosition({0, 0, 40});
  // The near face of a box at 40 is at 39.5.
  EXPECT_NEAR(world.Raycast(ray)->distance, 39.5f, 1e-4f);
}

// A collider may hang from a parent, from a body on that parent, or from a body of its own. Each
// change of place or of owner must reach the queries without a step.
TEST_F(PhysicsTest, QueriesSeeWhatMovesWithOthers) {
  SceneObject &carrier = Make("carrier", {}), &other = Make("other", {0, 0, 50});
  SceneObject& part = Make("part", {10, 0, 0}, &carrier);
  part.AddComponent<BoxCollider>();
  Step();
  const auto isAt = [&](const Vector3& place) { return Overlap(place, 0.1f).size() == 1; };
  EXPECT_TRUE(isAt({10, 0, 0}));
  carrier.transform.SetPosition({0, 5, 0});
  EXPECT_TRUE(isAt({10, 5, 0}));
  carrier.AddComponent<RigidBody>().isKinematic = true;
  EXPECT_TRUE(isAt({10, 5, 0}));
  carrier.transform.SetPosition({0, 6, 0});
  EXPECT_TRUE(isAt({10, 6, 0}));
  // The false keeps the local position, so the part jumps to (10, 0, 0) from its new parent.
  part.SetParent(&other, false);
  EXPECT_TRUE(isAt({10, 0, 50}));
  EXPECT_FALSE(isAt({10, 6, 0}));
  part.AddComponent<RigidBody>().isKinematic = true;
  part.transform.SetPosition({3, 0, 0});
  EXPECT_TRUE(isAt({3, 0, 0}));
}

// Thousands of things may each look around in each frame.
TEST_F(PhysicsTest, ARayDoesNotVisitAllBodies) {
  // Compares the same work alone and among 2000 others, so only the ratio counts and not the
  // machine's speed. Looking at each body would cost far more than ten times as much.
  SceneObject& mover = MakeBody("mover", {0, 5, 0}, true).Object();
  const auto measure = [&] {
    Step();
    const auto start = std::clock();
    for (int i = 0; i < 500; ++i) {
      // Moved before each ray, so that the price of taking over one change is measured too: it
      // must not mean going over all bodies again.
      mover.transform.SetPosition({0, 5 + float(i % 2), 0});
      EXPECT_TRUE(world.Raycast({{0, 10, 0}, Vector3::Down}));
    }
    return std::clock() - start;
  };
  const auto alone = measure();
  for (int i = 0; i < 2000; ++i) MakeBody("far", {10 + 2 * float(i), 0, 0}, true);
  EXPECT_LT(measure(), 10 * alone);
}

TEST_F(PhysicsTest, KinematicMovesPushBodiesAndTeleportsPass) {
  MakeFloor();
  RigidBody& pusher = MakeBody("pusher", {-3, 0.5f, 0}, true);
  RigidBody& pushed = MakeBody("pushed", {0, 0.5f, 0});
  for (int i = 0; i < 100; ++i) {
    // MoveTo sweeps the body there during the step, with the velocity that this takes: 0.04 in
    // 0.02 seconds is 2. SetPosition further below just puts it there and gives it no velocity.
    pusher.MoveTo(pusher.Position() + Vector3{0.04f, 0, 0});
    Step();
  }
  EXPECT_NEAR(pusher.Object().transform.Position().x, 1, 0.001f);
  EXPECT_NEAR(pusher.Velocity().x, 2, 0.01f);
  // The pusher ends at x = 1 and each box is 1 wide, so the pushed one must be close to 2.
  EXPECT_GT(pushed.Position().x, 1.95f);
  EXPECT_NEAR(pushed.Position().y, 0.5f, 0.05f);
  Step(2);
  // A target holds for one step; with no new one the body stands still.
  EXPECT_EQ(pusher.Velocity(), Vector3::Zero);
  pusher.SetPosition({30, 0.5f, 0});
  float before = pushed.Position().x;
  Step();
  EXPECT_NEAR(pushed.Position().x, before, 0.1f);
}

TEST_F(PhysicsTest, ACharacterSlidesOverTheSeamsOfALevel) {
  SceneObject& level = Make("level", {0, -0.5f, 0});
  for (int x = 0; x < 20; ++x)
    for (int z = -1; z < 2; ++z) level.AddComponent<BoxCollider>().SetCenter({float(x), 0, float(z)});
  // Close to the seam at z = 0.5 as well, and 0.01 above the ground.
  SceneObject& character = Make("character", {0, 0.01f, 0.45f});
  character.AddComponent<CapsuleCollider>().SetCenter({0, 1, 0});
  character.GetComponent<CapsuleCollider>()->SetHeight(2);
  RigidBody& body = character.AddComponent<RigidBody>();
  body.lockRotation = {true, true, true};
  float highest = 0;
  for (int i = 0; i < 200; ++i) {
    // Keeps the vertical speed, so that gravity still acts and a bump at a seam would show in the
    // height.
    body.SetVelocity({4, body.Velocity().y, 0});
    Step();
    highest = std::max(highest, std::abs(body.Position().y));
  }
  EXPECT_NEAR(body.Position().x, 16, 1) << "friction takes a little";
  // Barely more than the height it started from, so even a small hop fails, and so does sinking
  // in.
  EXPECT_LT(highest, 0.011f);
}

// Each tile of such a level has corners of its own.
TEST_F(PhysicsTest, ACrateSlidesOverTheSeamsOfAMesh) {
  std::vector<Vector3> corners;
  std::vector<int> triangles;
  for (int x = -1; x < 24; ++x)
    for (int z = -2; z < 2; ++z) {
      const int first = int(corners.size());
      for (const Vector3& corner : {Vector3(0, 0, 0), {0, 0, 1}, {1, 0, 1}, {1, 0, 0}})
        corners.push_back(corner + Vector3(float(x), 0, float(z)));
      // Two triangles per tile, wound so that they face up. The second tile's corners begin at 4,
      // which makes 4, 5, 6 and 4, 6, 7.
      for (const int corner : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + corner);
    }
  Make("level", {}).AddComponent<MeshCollider>().SetMesh(corners, triangles);
  RigidBody& crate = MakeBody("crate", {0, 0.5f, 0.1f});
  crate.lockRotation = {true, true, true};
  float slowest = 9, highest = 0;
  for (int i = 0; i < 200; ++i) {
    crate.SetVelocity({4, crate.Velocity().y, 0});
    Step();
    // Read after the step, when a seam that caught the crate would already have slowed it down.
    slowest = std::min(slowest, crate.Velocity().x);
    highest = std::max(highest, crate.Position().y);
  }
  EXPECT_GT(slowest, 3.5f);
  EXPECT_LT(highest, 0.52f);
  EXPECT_NEAR(crate.Position().x, 16, 1);
}

TEST_F(PhysicsTest, ACapsuleMoverSlidesClimbsAndStands) {
  MakeFloor();
  MakeBox("step", {2, 0, 0}, {2, 0.4f, 20});
  MakeBox("wall", {5, 0, 0}, {1, 10, 40});
  SceneObject& coin = MakeBox("coin", {0, 0.5f, 3});
  coin.GetComponent<Collider>()->SetTrigger(true);
  coin.AddComponent<Ear>();
  SceneObject& character = Make("character", {-2, 1, 0});
  CapsuleMover& mover = character.AddComponent<CapsuleMover>();
  mover.SetRadius(0.3f);
  // The capsule is raised by its skin, so that the object's position is at 0 when it stands on the
  // floor.
  mover.SetCenter({0, 1 + mover.skinWidth, 0});
  auto walk = [&](const Vector3& velocity, int frames) {
    for (int i = 0; i < frames; ++i) {
      mover.Move(velocity * 0.02f);
      Step();
    }
  };
  // A short way down through the air: without ground below, it is not grounded.
  mover.Move({0, -0.1f, 0});
  EXPECT_FALSE(mover.IsGrounded());
  walk({0, -5, 0}, 20);
  EXPECT_TRUE(mover.IsGrounded());
  EXPECT_NEAR(character.transform.Position().y, 0, 0.02f);
  // The small downward speed keeps it on the ground. 100 frames at 2 a second lead from -2 to 2,
  // onto the step whose top is at 0.2.
  walk({2, -0.5f, 0}, 100);
  EXPECT_NEAR(character.transform.Position().x, 2, 0.1f);
  EXPECT_NEAR(character.transform.Position().y, 0.2f, 0.02f) << "up the step";
  walk({2, -0.5f, 1}, 150);
  // The wall begins at 4.5; radius and skin keep the centre about 0.38 away from it. The part of
  // the motion along the wall goes on: 150 frames at 1 a second make 3.
  EXPECT_NEAR(character.transform.Position().x, 4.12f, 0.05f) << "stopped by the wall";
  EXPECT_NEAR(character.transform.Position().z, 3, 0.1f) << "but not along it";
  EXPECT_NEAR(character.transform.Position().y, 0, 0.02f);
  // Tells how fast it really moved, not what was asked for.
  EXPECT_NEAR(mover.Velocity().x, 0, 0.05f);
  EXPECT_TRUE(mover.IsGrounded());
  // At z = 3 the way back leads through the coin.
  walk({-2, -0.5f, 0}, 200);
  EXPECT_THAT(TakeJournal(), testing::Contains("coin enter character"));
  // Something has come into it.
  character.transform.SetPosition({4.4f, -0.1f, 0});
  walk({0, -0.5f, 0}, 3);
  EXPECT_LT(character.transform.Position().x, 4.2f);
  EXPECT_GT(character.transform.Position().y, -0.02f);
}

TEST_F(PhysicsTest, ABodysPoseIsAheadOfItsTransform) {
  RigidBody& body = MakeBody("body", {0, 0, 0}, true);
  Transform& transform = body.Object().transform;
  body.SetPosition({1, 2, 3});
  body.SetRotation(Quaternion::Euler(0, 90, 0));
  EXPECT_EQ(body.Position(), Vector3(1, 2, 3));
  // With time standing still the frame makes no step, so the new pose stays with the body and the
  // transform does not follow yet.
  app.clock.timeScale = 0;
  Step();
  EXPECT_EQ(transform.Position(), Vector3::Zero) << "without a step";
  app.clock.timeScale = 1;
  Step();
  EXPECT_EQ(transform.Position(), Vector3(1, 2, 3));
  EXPECT_NEAR(transform.Euler().y, 90, 0.01f);
  transform.SetPosition({7, 0, 0});
  EXPECT_EQ(body.Position(), Vector3(7, 0, 0)) << "a transform write reaches the body before the step";
  EXPECT_TRUE(Approximately(body.Rotation(), Quaternion::Euler(0, 90, 0)));
  Step();
  EXPECT_EQ(transform.Position(), Vector3(7, 0, 0));
  // Still pending when the object is switched off, which must hand it over to the transform at
  // once.
  body.SetPosition({8, 0, 0});
  body.Object().SetActive(false);
  EXPECT_EQ(transform.Position(), Vector3(8, 0, 0)) << "nothing is lost when it is switched off";
}

TEST_F(PhysicsTest, InterpolatedBodiesGlideBetweenSteps) {
  RigidBody& body = MakeBody("body", {0, 0, 0});
  body.useGravity = false;
  body.isInterpolated = true;
  body.SetVelocity({1, 0, 0});
  // Steps are four times as long as frames, so without interpolation the transform would stand
  // still for three frames and then jump by 0.1.
  app.clock.physicsStep = 0.1f;
  std::vector<float> places;
  for (int i = 0; i < 8; ++i) {
    app.RunFrame(0.025f);
    // Who looks around does not stumble.
    body.Object().transform.SetEuler({0, float(i) * 10, 0});
    places.push_back(body.Object().transform.Position().x);
  }
  // The first step is done in the fourth frame; from there on it shows the way to it.
  for (int i = 4; i < 8; ++i) EXPECT_NEAR(places[size_t(i)] - places[size_t(i - 1)], 0.025f, 0.001f) << i;
  // The body itself is already at the second step, ahead of what the transform shows.
  EXPECT_NEAR(body.Position().x, 0.2f, 0.001f);
}

TEST_F(PhysicsTest, LocksForcesAndDragAct) {
  RigidBody& locked = MakeBody("locked", {0, 0, 0});
  locked.lockPosition.y = true;
  locked.lockRotation = {true, true, true};
  // The 5 along the locked axis must be dropped, and gravity with it, while x goes on at 1 a
  // second.
  locked.SetVelocity({1, 5, 0});
  locked.SetAngularVelocity({1, 1, 1});
  RigidBody& heavy = MakeBody("heavy", {0, 0, 5});
  heavy.mass = 4;
  heavy.useGravity = false;
  heavy.AddForce({8, 0, 0});
  heavy.AddForce({0, 8, 0}, ForceMode::Impulse);
  // An impulse acts right away, 8 / 4 = 2, while the force before it waits for the step.
  EXPECT_EQ(heavy.Velocity(), Vector3(0, 2, 0));
  RigidBody& slowed = MakeBody("slowed", {0, 0, 10});
  slowed.useGravity = false;
  slowed.drag = 5;
  slowed.SetVelocity({1, 0, 0});
  Step(1);
  EXPECT_NEAR(heavy.Velocity().x, 8.0f / 4 * 0.02f, 1e-5f) << "for one step only";
  // Fifty steps in all. The force was used up in the first, so the speed must not have grown
  // since.
  Step(49);
  EXPECT_NEAR(heavy.Velocity().x, 8.0f / 4 * 0.02f, 1e-5f);
  EXPECT_NEAR(locked.Position().x, 1, 0.001f);
  EXPECT_EQ(locked.Position().y, 0);
  EXPECT_EQ(locked.Rotation(), Quaternion::Identity);
  // Drag of 5 takes 5 * 0.02, a tenth, off the speed in each step.
  EXPECT_NEAR(slowed.Velocity().x, std::pow(0.9f, 50.0f), 0.001f);
}

TEST_F(PhysicsTest, AContinuousBodyIsStoppedByAThinWall) {
  MakeBox("wall", {5, 0, 0}, {0.1f, 10, 10});
  RigidBody& bullet = MakeBody("bullet", {0, 0, 0});
  bullet.useGravity = false;
  bullet.isContinuous = true;
  // 4 per step against a wall of 0.1: the box would be before the wall after one step and behind
  // it after the next, without ever touching it.
  bullet.SetVelocity({200, 0, 0});
  Step(20);
  EXPECT_LT(bullet.Position().x, 5);
}

TEST_F(PhysicsTest, FlatEmptyAndEndlessThingsDoNoHarm) {
  MakeFloor();
  RigidBody& body = MakeBody("grown", {0, 2, 0});
  // Each of these takes the collider through a shape without volume or without finite size. The
  // last one is ordinary, so the body has to recover from the others.
  for (const Vector3& scale :
       {Vector3{0, 0, 0}, {1, 1, 0}, {-1, 1, 1}, {NAN, 1, 1}, {1, INFINITY, 1}, {1, 1, 1}}) {
    body.Object().transform.SetLocalScale(scale);
    Step(2);
    world.Raycast({{0, 9, 0}, Vector3::Down});
  }
  // Values that are not finite must not get into the world, where they would spread to whatever
  // the body touches.
  body.SetPosition({NAN, 0, 0});
  body.SetVelocity({INFINITY, 0, 0});
  Step(5);
  body.SetVelocity({});
  EXPECT_TRUE(std::isfinite(body.Position().x));
  EXPECT_FALSE(world.Raycast({{NAN, 9, 0}, Vector3::Down}));
  // A sphere below a parent of scale 0, together with a collider that never got a mesh. Nothing is
  // expected of them but that the steps get through.
  SceneObject& flat = Make("flat", {0, 5, 0}, &MakeBox("parent", {20, 0, 0}));
  flat.Parent()->transform.SetLocalScale({0, 0, 0});
  flat.AddComponent<SphereCollider>();
  flat.AddComponent<RigidBody>();
  flat.AddComponent<MeshCollider>();
  Step(3);
}

TEST_F(PhysicsTest, TheSameStepsGiveTheSameResult) {
  auto play = [] {
    // Each play has an app of its own, so nothing is left over from the first.
    App fresh;
    fresh.AddSystem<PhysicsWorld>(fresh);
    Scene& scene = fresh.scenes.Active();
    SceneObject& floor = scene.Create("floor");
    floor.AddComponent<BoxCollider>().SetSize({50, 1, 50});
    std::vector<RigidBody*> bodies;
    for (int i = 0; i < 60; ++i) {
      SceneObject& object = scene.Create("box");
      // Closer together than the boxes are wide, so they start inside of each other and the
      // outcome hangs on the order in which many contacts are solved.
      object.transform.SetPosition({float(i % 4) * 0.9f, 1 + float(i / 4), float(i % 3) * 0.4f});
      if (i % 5)
        object.AddComponent<BoxCollider>();
      else
        object.AddComponent<SphereCollider>();
      bodies.push_back(&object.AddComponent<RigidBody>());
    }
    fresh.RunFrames(200, 0.02f);
    std::vector<float> places;
    // Folds two coordinates into one number; the lists are compared exactly, with no tolerance.
    for (RigidBody* body : bodies) places.push_back(body->Position().x + body->Position().y * 3);
    return places;
  };
  auto first = play();
  // Other addresses must not matter.
  std::vector<std::unique_ptr<char[]>> litter;
  // Stays allocated during the second play, so its objects get other addresses. An order that came
  // from comparing pointers would show here.
  for (size_t i = 1; i < 500; ++i) litter.push_back(std::make_unique<char[]>(i * 7));
  EXPECT_EQ(play(), first);
}

// Otherwise a thousand things in one place would stop the game.
TEST_F(PhysicsTest, ACrowdMeetsOnlySoManyOthersButAllOfTheGround) {
  // Everybody touching everybody would be about 180000 pairs. The number must stay within a limit,
  // but never at the price of the ground, or bodies would fall through it.
  constexpr int crowd = 600;
  for (int i = 0; i < crowd; ++i) MakeBody("one", {0, 0.5f, 0});
  app.RunFrame(0.02f);
  // Comes a frame later, when the crowd has already used up its share of pairs.
  MakeFloor();
  app.RunFrame(0.02f);
  auto& places = static_cast<btDbvtBroadphase&>(app.System<PhysicsWorld>().GetSimulation().Broadphase());
  // Equal boxes can turn the tree into something like a list, where each search walks past all of
  // them.
  EXPECT_LT(btDbvt::maxdepth(places.m_sets[0].m_root), crowd / 10) << "each is looked for in it";
  const auto& pairs = *places.getOverlappingPairCache();
  int onFloor = 0;
  for (int i = 0; i < pairs.getNumOverlappingPairs(); ++i) {
    const btBroadphasePair& pair = pairs.getOverlappingPairArrayPtr()[i];
    const auto isFixed = [](const btBroadphaseProxy* proxy) {
      return static_cast<btCollisionObject*>(proxy->m_clientObject)->isStaticObject();
    };
    // The floor is the only fixed thing, so this counts its pairs; one for each body is expected.
    onFloor += isFixed(pair.m_pProxy0) || isFixed(pair.m_pProxy1);
  }
  EXPECT_EQ(onFloor, crowd);
  // Beyond the common limit, each body may have its least number of neighbours and, for the 1, the
  // floor.
  EXPECT_LE(pairs.getNumOverlappingPairs(), Limits::pairs + crowd * (Limits::leastNeighbours + 1));
  EXPECT_TRUE(app.System<PhysicsWorld>().IsOverfull());

  auto& world = app.System<PhysicsWorld>();
  EXPECT_TRUE(world.HasTimeToLook());
  // Each ray goes down through the whole crowd and uses up some of what the frame allows. The
  // count keeps the loop finite in case it is never used up.
  for (int i = 0; i < Limits::passedByRays / 20 && world.HasTimeToLook(); ++i)
    world.Raycast({{0, 9, 0}, Vector3::Down});
  EXPECT_FALSE(world.HasTimeToLook());
  // A new frame brings a new allowance.
  app.RunFrame(0.02f);
  EXPECT_TRUE(world.HasTimeToLook());
}

TEST_F(PhysicsTest, ACrowdWithinManyThingsThatStandMeetsSomeOfThem) {
  constexpr int crowd = 600, standing = 40;
  for (int i = 0; i < standing; ++i) MakeBox("standing", {0, 0, 0});
  for (int i = 0; i < crowd; ++i) MakeBody("one", {0, 0.5f, 0});
  // The second frame shows that the pairs neither pile up nor lose anybody.
  for (int frame = 0; frame < 2; ++frame) {
    app.RunFrame(0.02f);
    auto& pairs = *app.System<PhysicsWorld>().GetSimulation().Broadphase().getOverlappingPairCache();
    std::map<const void*, int> met;
    for (int i = 0; i < pairs.getNumOverlappingPairs(); ++i) {
      const btBroadphasePair& pair = pairs.getOverlappingPairArrayPtr()[i];
      // Counts the moving side only: each of the crowd must be in at least one pair, whoever the
      // other is.
      for (const btBroadphaseProxy* proxy : {pair.m_pProxy0, pair.m_pProxy1})
        if (!static_cast<btCollisionObject*>(proxy->m_clientObject)->isStaticObject()) ++met[proxy];
    }
    EXPECT_EQ(met.size(), size_t(crowd));
    // Twice the least number for each body, as there are many standing things to meet here besides
    // the crowd.
    EXPECT_LE(pairs.getNumOverlappingPairs(), Limits::pairs + crowd * 2 * Limits::leastNeighbours);
  }
}

TEST_F(PhysicsTest, WhoIsElsewhereMeetsAllWhateverIsPiledUp) {
  // They pass through each other, as all are on the layer that this bit stands for, but they still
  // crowd one place far from where the hero appears.
  for (int i = 0; i < 1000; ++i) MakeBody("one", {50, 0.5f, 0}).passableLayers = 1;
  app.RunFrames(2, 0.02f);
  MakeBox("ground", {0, -0.9f, 0}).AddComponent<Ear>();
  SceneObject& coin = MakeBox("coin", {0, 0, 0});
  coin.GetComponent<Collider>()->SetTrigger(true);
  coin.AddComponent<Ear>();
  MakeBody("crate", {0.9f, 0.2f, 0}).Object().AddComponent<Ear>();
  MakeBody("hero", {0, 0, 0});
  app.RunFrame(0.02f);
  // The hero has no Ear; each of the three others must have heard of it. They also meet one
  // another, so more lines are allowed.
  EXPECT_THAT(TakeJournal(), testing::IsSupersetOf({testing::ContainsRegex("ground .*hero"),
                                                    testing::ContainsRegex("coin .*hero"),
                                                    testing::ContainsRegex("crate .*hero")}));
}

// The same on every machine, unlike time.
TEST_F(PhysicsTest, TheWorkOfAFrameIsBounded) {
  // The costly things together: five colliders on each body, all in one place, half of the bodies
  // swept because they are continuous, and all of them fast.
  constexpr int crowd = 300;
  for (int i = 0; i < crowd; ++i) {
    RigidBody& body = MakeBody("one", {0, 0.5f, 0});
    for (int part = 1; part < 5; ++part)
      body.Object().AddComponent<BoxCollider>().SetCenter({0, 0.1f * float(part), 0});
    body.isContinuous = i % 2;
    body.SetVelocity({100, 0, float(i)});
  }
  const StepBudget& budget = app.System<StepBudget>();
  for (int i = 0; i < 10; ++i) {
    // Five times as long as a usual step, so the frame has more than one step to pay for; the
    // limit holds for the whole frame.
    app.RunFrame(0.1f);
    // Shows that work is counted at all, as the upper limit alone would also hold for a counter
    // stuck at 0.
    EXPECT_GT(budget.work, crowd);
    EXPECT_LT(budget.work, Limits::stepWork + 2 * crowd + Limits::parts + Limits::sweeps);
  }
}

// As signs that all wait for somebody to come.
TEST_F(PhysicsTest, HundredsThatStandInOnePlaceAreStillFoundByWhoComes) {
  constexpr int crowd = 700;
  for (int i = 0; i < crowd; ++i) {
    SceneObject& sign = MakeBox("sign", {0, 0, 0});
    sign.GetComponent<Collider>()->SetTrigger(true);
    // Only one from the middle listens, so the hero must be matched with that one among 700 in the
    // same place, not just with the first or the last few.
    if (i == crowd / 2) sign.AddComponent<Ear>();
  }
  MakeBox("ground", {0, -1, 0});
  MakeBody("hero", {0, 0, 0});
  app.RunFrame(0.02f);
  EXPECT_THAT(TakeJournal(), ElementsAre("sign enter hero"));
}

// A surface of thousands of triangles, and bodies that each lie on all of it.
TEST_F(PhysicsTest, HugeBodiesOnFineGroundMeetSomeOfItsTriangles) {
  constexpr int edge = 60, crowd = 100;
  std::vector<Vector3> corners;
  std::vector<int> triangles;
  for (int i = 0; i < edge * edge; ++i) {
    const int x = i % edge, z = i / edge;
    corners.emplace_back(float(x), 0.0f, float(z));
    // The last corner of each row and column starts no tile. The others make 59 * 59 tiles, nearly
    // 7000 triangles.
    if (x + 1 == edge || z + 1 == edge) continue;
    // Tile 0 is made of 0, 60, 1 and 1, 60, 61, both facing up.
    triangles.insert(triangles.end(), {i, i + edge, i + 1, i + 1, i + edge, i + edge + 1});
  }
  SceneObject& ground = Make("ground", {0, 0, 0});
  ground.AddComponent<MeshCollider>().SetMesh(corners, triangles);
  // Off the layer that the balls pass through, so they meet the ground but not each other.
  ground.SetLayer(3);
  std::vector<SceneObject*> balls;
  for (int i = 0; i < crowd; ++i) {
    // Centre at the height of the radius: it touches the ground in the middle of the surface.
    SceneObject& ball = Make("ball", {edge / 2, 500, edge / 2});
    ball.AddComponent<SphereCollider>().SetRadius(500);
    ball.AddComponent<RigidBody>().passableLayers = 1;  // each other
    balls.push_back(&ball);
  }
  const StepBudget& budget = app.System<StepBudget>();
  for (int frame = 0; frame < 16; ++frame) {
    app.RunFrame(0.1f);
    EXPECT_GT(budget.work, 2 * crowd);
    EXPECT_LT(budget.work, 2 * Limits::stepWork);
  }
  // On the triangles of a far corner a ball lies almost two lower; a free fall would go further.
  for (const SceneObject* ball : balls) ASSERT_GT(ball->transform.Position().y, 497.5f);
}

// As a coin does that is collected.
TEST_F(PhysicsTest, WhoTouchesWhatVanishesHearsTheStartAndTheEnd) {
  // Both orders matter: a coin made first hears of the contact first, and hides before the hero
  // has been told.
  for (bool isCoinFirst : {true, false}) {
    SceneObject* made[2];
    for (int i = 0; i < 2; ++i) {
      // The second round is 50 away, as the first pair is still in the scene.
      made[i] = &Make((i == 0) == isCoinFirst ? "coin" : "hero", {isCoinFirst ? 0.0f : 50.0f, 0, 0});
      made[i]->AddComponent<BoxCollider>().SetTrigger(true);
      made[i]->AddComponent<RigidBody>().isKinematic = true;
      made[i]->AddComponent<Ear>();
    }
    SceneObject* coin = made[isCoinFirst ? 0 : 1];
    coin->GetComponent<Ear>()->onEnter = [coin](const Contact&) { coin->SetActive(false); };
    app.RunFrames(4, 0.02f);
    std::vector<std::string> heard = TakeJournal();
    // The coin's own lines are left out; what the hero hears must be the same in both rounds.
    std::erase_if(heard, [](const std::string& line) { return line.starts_with("coin"); });
    EXPECT_THAT(heard, testing::ElementsAre("hero enter coin", "hero exit coin")) << isCoinFirst;
  }
}

// Knows whom it touches from what it hears alone.
class Feeler : public Component, public ContactListener {
 public:
  void OnContactEnter(const Contact& contact) override {
    // insert tells whether the object was new, so a second enter without an exit in between fails
    // here.
    EXPECT_TRUE(touching.insert(&contact.other.Object()).second) << "begun twice";
    // Switches the other off in the middle of the contacts, before others may have been told of
    // theirs.
    if (hidesOther) contact.other.Object().SetActive(false);
  }
  void OnContactExit(const Contact& contact) override {
    EXPECT_EQ(touching.erase(&contact.other.Object()), 1u) << "ended, but never begun";
  }
  // Whoever is switched off forgets its contacts; an exit that came afterwards would fail in
  // OnContactExit.
  void OnDisabled() override { touching.clear(); }
  std::set<const SceneObject*> touching;
  bool hidesOther = false;
};

// Things are made, moved, hidden and destroyed at random, and what each Feeler has gathered is
// compared with the distances. The seed is fixed, so a failure can be repeated by its step number.
TEST_F(PhysicsTest, WhatIsHeardOfRandomContactsAgreesWithTheirPlaces) {
  std::mt19937 random(1);
  std::vector<SceneObject*> things(12);
  // Places are 0.7 apart and the boxes 1 wide: neighbours overlap, the next but one at 1.4 do not,
  // and none lie exactly at the limit.
  auto place = [&] { return Vector3(float(random() % 12) * 0.7f, 0, 0); };
  for (int step = 0; step < 400; ++step) {
    SceneObject*& thing = things[random() % things.size()];
    const int action = int(random() % 6);
    if (!thing) {
      thing = &Make("thing", place());
      thing->AddComponent<BoxCollider>().SetTrigger(true);
      thing->AddComponent<RigidBody>().isKinematic = true;
      thing->AddComponent<Feeler>();
    } else if (action == 0) {
      // The slot is emptied first, so the dying object is neither used again nor expected near
      // anybody.
      std::exchange(thing, nullptr)->Destroy();
    } else if (action == 1) {
      thing->SetActive(!thing->IsActive());
    } else {
      thing->transform.SetPosition(place());
      // One action in six also makes the thing hide whomever it meets next; the other moves turn
      // that off again.
      thing->GetComponent<Feeler>()->hidesOther = action == 2;
    }
    // What is hidden during the contacts of the first step has to be settled by the end of the
    // second.
    Step(2);
    for (const SceneObject* one : things) {
      // Those switched off hear nothing and have cleared their set, so they are not compared.
      if (!one || !one->IsActive()) continue;
      std::set<const SceneObject*> near;
      for (const SceneObject* other : things)
        if (other && other != one && other->IsActive() &&
            std::abs(one->transform.Position().x - other->transform.Position().x) < 1)
          near.insert(other);
      ASSERT_EQ(one->GetComponent<Feeler>()->touching, near) << step;
    }
  }
}

}  // namespace
}  // namespace Engine
