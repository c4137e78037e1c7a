/*
 * Runs scenes, objects and components in an App and checks which callbacks come and in what order.
 * Components write into one global journal; a test does something, lets frames run and takes the
 * journal, so that an expectation sees just what came since the last taking. Loads and ordinary
 * destruction wait for the end of a frame, which is why tests look both before and after RunFrame.
 * The last test compares a randomly changed tree with a simple model of it.
 */
#include <gmock/gmock.h>

#include <random>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> journal;

// Leaves the journal empty, so calling it without using the result throws away the entries of the
// setup.
std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }

// Writes down its callbacks, under its object's name.
class Witness : public Component {
 public:
  void OnCreated() override { Write("created"); }
  void OnEnabled() override { Write("enabled"); }
  void OnStart() override { Write("start"); }
  void OnDisabled() override { Write("disabled"); }
  void OnDestroyed() override { Write("destroyed"); }

 private:
  void Write(const char* what) { journal.push_back(Object().name + " " + what); }
};

class SceneTest : public testing::Test {
 protected:
  // The journal is global and outlives a test, so entries that an earlier one left unread must go.
  SceneTest() { journal.clear(); }
  // Without a parent the object becomes a root of the active scene.
  SceneObject& Make(const char* name, SceneObject* parent = nullptr) {
    return parent ? parent->AddChild(name) : app.scenes.Active().Create(name);
  }
  App app;
};

TEST_F(SceneTest, SceneChangeEndsTheOldSceneBeforeTheNewOneWakes) {
  app.scenes.Declare("Scenes/A", [](Scene& scene) {
    scene.Create("a").AddComponent<Witness>();
    SceneObject& kept = scene.Create("kept");
    kept.AddComponent<Witness>();
    // This is why "kept" has no "disabled" or "destroyed" when the second scene replaces the
    // first.
    kept.SurviveLoads();
  });
  app.scenes.Declare("Scenes/B", [](Scene& scene) {
    SceneObject& parent = scene.Create("b");
    parent.AddChild("child").AddComponent<Witness>();
    parent.AddComponent<Witness>();
  });
  app.scenes.SetBuildIndices({"Scenes/A", "Scenes/B"});
  app.scenes.onActiveSceneChanged.Add([](const SceneInfo& from, const SceneInfo& to) {
    journal.push_back(from.path + " -> " + to.path + " " + std::to_string(to.buildIndex));
  });
  // The path is taken by value because the coroutine goes on after the call has returned, when the
  // temporary string made from the literal is gone. The App may be a reference, as it lives as
  // long as the test.
  auto loadAndNote = [](App& running, std::string path) -> Task<> {
    auto load = running.scenes.Load(path);
    co_await load;
    journal.push_back("awaited");
  };

  loadAndNote(app, "Scenes/A");
  EXPECT_THAT(TakeJournal(), IsEmpty()) << "loads wait for the end of the frame";
  // The first frame ends with the load, the second brings OnStart. That is why "awaited" comes
  // before "a start".
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("a created", "a enabled", "kept created", "kept enabled",
                                         " -> Scenes/A 0", "awaited", "a start", "kept start"));
  loadAndNote(app, "Scenes/B");
  app.RunFrames(2);
  // Objects wake from parent to child, although the child got its component first. Everything of
  // the old scene is over before "b created".
  EXPECT_THAT(TakeJournal(),
              ElementsAre("a disabled", "a destroyed", "b created", "b enabled", "child created",
                          "child enabled", "Scenes/A -> Scenes/B 1", "awaited", "b start", "child start"));
}

TEST_F(SceneTest, AnAdditiveSceneComesAndGoesBesideTheActiveOne) {
  app.scenes.Declare("Scenes/Extra", [](Scene& scene) { scene.Create("x").AddComponent<Witness>(); });
  Scene& before = app.scenes.Active();
  app.scenes.LoadAdditive("Scenes/Extra");
  app.RunFrame();
  EXPECT_EQ(&app.scenes.Active(), &before);
  EXPECT_THAT(TakeJournal(), ElementsAre("x created", "x enabled"));
  // A scene can be unloaded by the last part of its path alone. The object still starts in the
  // coming frame, as unloading waits for the end of it.
  auto unload = app.scenes.Unload("Extra");
  auto absent = app.scenes.Unload("Nowhere");
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("x start", "x disabled", "x destroyed"));
  EXPECT_FALSE(unload.HasFailed());
  EXPECT_TRUE(absent.HasFailed());
  EXPECT_TRUE(app.scenes.Load("Scenes/Unknown").HasFailed());
}

TEST_F(SceneTest, ActivityFollowsAllParentsAndCreationWaitsForIt) {
  SceneObject& parent = Make("parent");
  parent.SetActive(false);
  SceneObject& child = Make("child", &parent);
  child.AddComponent<Witness>();
  EXPECT_THAT(TakeJournal(), IsEmpty());
  // The first activation brings both "created" and "enabled", the second only "enabled": creation
  // happens once.
  parent.SetActive(true);
  parent.SetActive(false);
  parent.SetActive(true);
  EXPECT_THAT(TakeJournal(),
              ElementsAre("child created", "child enabled", "child disabled", "child enabled"));
  // The component was enabled but no frame has run yet, so OnStart is still due, and switching it
  // off holds that back.
  child.GetComponent<Witness>()->SetEnabled(false);
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("child disabled")) << "what is off does not start";
}

TEST_F(SceneTest, DestroyedObjectsStayReadableUntilTheFrameEnds) {
  SceneObject& parent = Make("parent");
  SceneObject& object = Make("object", &parent);
  object.AddComponent<Witness>();
  Ref<Witness> witness = object.GetComponent<Witness>();
  TakeJournal();
  object.Destroy();
  // Switching off an object that is already dying must not add a second "disabled" to the journal.
  object.SetActive(false);
  // Until the frame ends the reference holds and the parent still lists the child, but IsLive is
  // already false.
  EXPECT_TRUE(witness);
  EXPECT_FALSE(witness->IsLive());
  EXPECT_EQ(parent.Children().size(), 1u);
  EXPECT_EQ(parent.FindChild("object"), &object);
  EXPECT_EQ(parent.GetInChildren<Witness>(), nullptr) << "searches leave the dying out";
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("object disabled", "object destroyed"));
  // After the frame the reference is empty, and using it throws instead of reaching into freed
  // memory.
  EXPECT_THROW(witness->IsLive(), MissingObjectError);
  EXPECT_THAT(parent.Children(), IsEmpty());
}

// Ends something in the middle of its own callback.
class SelfEnding : public Component {
 public:
  explicit SelfEnding(bool now) : _now(now) {}
  void OnUpdate() override {
    journal.push_back("update");
    // Destroy only marks the object, so its OnDestroyed comes after this callback. DestroyNow
    // calls OnDestroyed before it returns, but the object itself has to last until the callback is
    // over, since the next line reads its name.
    _now ? Object().DestroyNow() : Object().Destroy();
    journal.push_back(Object().name);
  }
  void OnDestroyed() override { journal.push_back("destroyed"); }

 private:
  bool _now;
};

TEST_F(SceneTest, AnObjectMayDestroyItselfInItsOwnCallback) {
  Make("later").AddComponent<SelfEnding>(false);
  // The second frame shows that no further update comes.
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("update", "later", "destroyed"));
  Make("now").AddComponent<SelfEnding>(true);
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("update", "destroyed", "now"));
}

TEST_F(SceneTest, ComponentsGoAloneAndAtOnceIfAsked) {
  SceneObject& object = Make("object");
  // An object may hold several components of one type; GetComponent finds the second once the
  // first is gone.
  Ref<Witness> first = &object.AddComponent<Witness>();
  Ref<Witness> second = &object.AddComponent<Witness>();
  first->DestroyNow();
  EXPECT_FALSE(first);
  EXPECT_EQ(object.GetComponent<Witness>(), second.Get());
  second->Destroy();
  EXPECT_TRUE(second);
  app.RunFrame();
  EXPECT_FALSE(second);
  // Losing its last component doesn't end the object.
  EXPECT_TRUE(object.GetLife().IsAlive());
}

class Failing : public Component {
 public:
  void OnEnabled() override { throw FormatError("enabling"); }
  void OnUpdate() override { throw FormatError("updating"); }
};

TEST_F(SceneTest, AThrowingCallbackIsLoggedAndStopsNothingElse) {
  std::vector<std::string> lines;
  auto listening = Log::Listen([&](const LogLine& line) { lines.push_back(line.text); });
  SceneObject& object = Make("object");
  object.AddComponent<Failing>();
  object.AddComponent<Witness>();
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("object created", "object enabled", "object start"));
  // The component is updated although its OnEnabled threw, and the Witness added after it gets its
  // callbacks as usual.
  EXPECT_THAT(lines, ElementsAre("FormatError: enabling", "FormatError: updating"));
}

template <int Order>
class Ordered : public Component {
 public:
  static constexpr int updateOrder = Order;
  // The late phase has an order of its own: the object with -5 is first in OnUpdate but last in
  // OnLateUpdate, as Autosave comes after PlayLoop.
  static constexpr LateOrder lateOrder = Order < 0 ? LateOrder::Autosave : LateOrder::PlayLoop;
  void OnPhysicsStep() override { journal.push_back("step " + Object().name); }
  void OnUpdate() override { journal.push_back(Object().name); }
  void OnLateUpdate() override { journal.push_back("late " + Object().name); }
};

TEST_F(SceneTest, PhasesRunByOrderNumberThenByFirstCreation) {
  SceneObject& second = Make("2");
  second.AddComponent<Ordered<0>>();
  Make("3").AddComponent<Ordered<0>>();
  Make("1").AddComponent<Ordered<-5>>();
  // Going off and on again must not move "2" behind "3", as the place comes from the first
  // creation.
  second.SetActive(false);
  second.SetActive(true);
  app.RunFrame(0.02f);
  EXPECT_THAT(TakeJournal(),
              ElementsAre("step 1", "step 2", "step 3", "1", "2", "3", "late 2", "late 3", "late 1"));
  // With the time stopped there are no physics steps, but both update phases go on.
  app.clock.timeScale = 0;
  app.RunFrame(0.02f);
  EXPECT_THAT(TakeJournal(), ElementsAre("1", "2", "3", "late 2", "late 3", "late 1"));
}

TEST_F(SceneTest, TemplatesAreBuiltAnewAndWakeFinished) {
  int built = 0;
  Template coin("coin", [&](SceneObject& object) {
    ++built;
    object.AddComponent<Witness>();
    object.AddChild("shine").AddComponent<Witness>();
    EXPECT_THAT(journal, IsEmpty()) << "nothing wakes while the builder runs";
  });
  EXPECT_NE(coin.Model().FindChild("shine"), nullptr);
  // The model is built at the first request and kept, so this second one doesn't run the builder.
  coin.Model();
  EXPECT_EQ(built, 1);
  // The second function runs after the builder but before anything wakes, so even "created" is
  // written under the new name. The model itself never shows up in the journal.
  SceneObject& instance = coin.Instantiate(nullptr, [](SceneObject& object) { object.name = "prepared"; });
  EXPECT_EQ(built, 2);
  EXPECT_THAT(TakeJournal(),
              ElementsAre("prepared created", "prepared enabled", "shine created", "shine enabled"));
  EXPECT_TRUE(instance.IsLive());
}

TEST_F(SceneTest, MovingUnderAParentKeepsTheWorldPose) {
  SceneObject& parent = Make("parent");
  parent.transform.SetLocalPosition({1, 2, 3});
  parent.transform.SetLocalEuler({0, 90, 0});
  parent.transform.SetLocalScale({2, 2, 2});
  SceneObject& child = Make("child");
  child.transform.SetPosition({5, 0, 0});
  child.SetParent(&parent);
  EXPECT_TRUE(Approximately(child.transform.Position(), Vector3(5, 0, 0)));
  // The parent doubles sizes, so the child needs a local scale of 1 / 2 to look as before.
  EXPECT_NEAR(child.transform.LocalScale().x, 0.5f, 1e-6f);
  uint32_t version = child.transform.Version();
  // Moves the parent by 1 along z, and the child, no longer moved by itself, goes from z 0 to 1.
  // Its version has to change too, although only the parent was touched.
  parent.transform.SetPosition({1, 2, 4});
  EXPECT_NE(child.transform.Version(), version);
  EXPECT_NEAR(child.transform.Position().z, 1, 1e-5f);
  // An object can't go under its own child, as that would close a circle.
  EXPECT_THROW(parent.SetParent(&child), ArgumentError);
}

class Lifetime : public Component {
 public:
  // Shared by all instances and not reset by the fixture, so the test sets them to zero itself.
  static inline int created, destroyed;
  void OnCreated() override { ++created; }
  void OnDestroyed() override { ++destroyed; }
  void OnUpdate() override { EXPECT_TRUE(IsLive()); }
};

TEST_F(SceneTest, RandomChangesOfTheTreeAgreeWithAPlainModel) {
  // What the model knows of an object. The parent is an index into the list, or -1 for a root;
  // isActive is the object's own switch; wasActive says that its creation has been counted.
  struct Node {
    Ref<SceneObject> object;
    int parent;
    bool isActive, isDying, wasActive;
  };
  // The fixed seed makes each run take the same steps, so a failing step number can be reached
  // again.
  std::mt19937 random(1);
  auto pick = [&](int count) { return int(random() % unsigned(count)); };
  std::vector<Node> nodes;
  Lifetime::created = Lifetime::destroyed = 0;
  int expectedCreated = 0, expectedDestroyed = 0;
  // Climbs from the node until it meets the ancestor or passes the root at -1. A node counts as
  // under itself.
  auto isUnder = [&](int node, int ancestor) {
    while (node >= 0 && node != ancestor) node = nodes[size_t(node)].parent;
    return node >= 0;
  };
  // The switches of all ancestors count, but only the node's own isDying, because markDying and
  // the steps below have already handed that down.
  auto isLive = [&](int node) {
    bool live = !nodes[size_t(node)].isDying;
    for (; node >= 0; node = nodes[size_t(node)].parent) live &= nodes[size_t(node)].isActive;
    return live;
  };
  auto markDying = [&](int top) {
    for (int i = 0; i < int(nodes.size()); ++i)
      if (isUnder(i, top)) nodes[size_t(i)].isDying = true;
  };
  // The exchange runs only for live nodes and gives false just once for each, so a creation is
  // counted when a node is first live.
  auto noteCreated = [&] {
    for (int i = 0; i < int(nodes.size()); ++i)
      if (isLive(i) && !std::exchange(nodes[size_t(i)].wasActive, true)) ++expectedCreated;
  };
  for (int step = 0; step < 2000; ++step) {
    // Those that are gone stay in the list, without an object.
    std::vector<int> there{-1};
    for (int i = 0; i < int(nodes.size()); ++i)
      if (nodes[size_t(i)].object) there.push_back(i);
    const int one = there[size_t(pick(int(there.size())))], other = there[size_t(pick(int(there.size())))];
    SceneObject* otherObject = other < 0 ? nullptr : nodes[size_t(other)].object.Get();
    // Of ten actions 0 to 2 create, 3 switches, 4 destroys, 5 to 8 move and 9 does nothing. With
    // more than 40 entries only destroying is left, which keeps the tree small; picking -1 still
    // creates.
    const int action = there.size() > 40 ? 4 : pick(10);
    if (one < 0 || action < 3) {
      SceneObject& made = Make("node", otherObject);
      // A child made under a dying parent is dying from the start and never counts as created.
      nodes.push_back({&made, other, true, other >= 0 && nodes[size_t(other)].isDying, false});
      made.AddComponent<Lifetime>();
    } else if (action == 3) {
      nodes[size_t(one)].isActive = pick(2);
      nodes[size_t(one)].object->SetActive(nodes[size_t(one)].isActive);
    } else if (action == 4) {
      nodes[size_t(one)].object->Destroy();
      markDying(one);
    } else if (action < 9 && !isUnder(other, one)) {
      // The condition rules out moving a node under itself or its descendants, which SetParent
      // would refuse by throwing.
      nodes[size_t(one)].object->SetParent(otherObject);
      nodes[size_t(one)].parent = other;
      // Moving under a dying parent condemns the whole branch. Moving away from one saves nothing,
      // as the mark stays.
      if (other >= 0 && nodes[size_t(other)].isDying) markDying(one);
    }
    noteCreated();
    // Frames come only now and then, so several changes pile up between them.
    if (pick(6) == 0) {
      app.RunFrame();
      for (Node& node : nodes)
        if (node.object || node.isDying) {
          ASSERT_EQ(bool(node.object), !node.isDying) << step;
          if (std::exchange(node.isDying, false)) {
            // The entry stays in the list because others refer to it by index; switched off, it
            // can't count as live again.
            node.isActive = false;
            // Only objects that were once live get OnDestroyed, so the others add 0.
            expectedDestroyed += std::exchange(node.wasActive, false);
          }
        }
    }
    for (int i = 0; i < int(nodes.size()); ++i) {
      const Node& node = nodes[size_t(i)];
      if (!node.object) continue;
      ASSERT_EQ(node.object->IsDying(), node.isDying) << step;
      ASSERT_EQ(node.object->IsLive(), isLive(i)) << step;
      ASSERT_EQ(node.object->Parent(), node.parent < 0 ? nullptr : nodes[size_t(node.parent)].object.Get());
    }
    ASSERT_EQ(Lifetime::created, expectedCreated) << step;
    ASSERT_EQ(Lifetime::destroyed, expectedDestroyed) << step;
  }
}

}  // namespace
}  // namespace Engine
