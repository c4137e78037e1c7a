#include <gmock/gmock.h>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> journal;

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
  SceneTest() { journal.clear(); }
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
  auto loadAndNote = [](App& running, std::string path) -> Task<> {
    auto load = running.scenes.Load(path);
    co_await load;
    journal.push_back("awaited");
  };

  loadAndNote(app, "Scenes/A");
  EXPECT_THAT(TakeJournal(), IsEmpty()) << "loads wait for the end of the frame";
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("a created", "a enabled", "kept created", "kept enabled",
                                         " -> Scenes/A 0", "awaited", "a start", "kept start"));
  loadAndNote(app, "Scenes/B");
  app.RunFrames(2);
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
  parent.SetActive(true);
  parent.SetActive(false);
  parent.SetActive(true);
  EXPECT_THAT(TakeJournal(),
              ElementsAre("child created", "child enabled", "child disabled", "child enabled"));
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
  object.SetActive(false);
  EXPECT_TRUE(witness);
  EXPECT_FALSE(witness->IsLive());
  EXPECT_EQ(parent.Children().size(), 1u);
  EXPECT_EQ(parent.FindChild("object"), &object);
  EXPECT_EQ(parent.GetInChildren<Witness>(), nullptr) << "searches leave the dying out";
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("object disabled", "object destroyed"));
  EXPECT_THROW(witness->IsLive(), MissingObjectError);
  EXPECT_THAT(parent.Children(), IsEmpty());
}

// Ends something in the middle of its own callback.
class SelfEnding : public Component {
 public:
  explicit SelfEnding(bool now) : _now(now) {}
  void OnUpdate() override {
    journal.push_back("update");
    _now ? Object().DestroyNow() : Object().Destroy();
    journal.push_back(Object().name);
  }
  void OnDestroyed() override { journal.push_back("destroyed"); }

 private:
  bool _now;
};

TEST_F(SceneTest, AnObjectMayDestroyItselfInItsOwnCallback) {
  Make("later").AddComponent<SelfEnding>(false);
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("update", "later", "destroyed"));
  Make("now").AddComponent<SelfEnding>(true);
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("update", "destroyed", "now"));
}

TEST_F(SceneTest, ComponentsGoAloneAndAtOnceIfAsked) {
  SceneObject& object = Make("object");
  Ref<Witness> first = &object.AddComponent<Witness>();
  Ref<Witness> second = &object.AddComponent<Witness>();
  first->DestroyNow();
  EXPECT_FALSE(first);
  EXPECT_EQ(object.GetComponent<Witness>(), second.Get());
  second->Destroy();
  EXPECT_TRUE(second);
  app.RunFrame();
  EXPECT_FALSE(second);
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
  EXPECT_THAT(lines, ElementsAre("FormatError: enabling", "FormatError: updating"));
}

template <int Order>
class Ordered : public Component {
 public:
  static constexpr int updateOrder = Order;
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
  second.SetActive(false);
  second.SetActive(true);
  app.RunFrame(0.02f);
  EXPECT_THAT(TakeJournal(),
              ElementsAre("step 1", "step 2", "step 3", "1", "2", "3", "late 2", "late 3", "late 1"));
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
  coin.Model();
  EXPECT_EQ(built, 1);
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
  EXPECT_NEAR(child.transform.LocalScale().x, 0.5f, 1e-6f);
  uint32_t version = child.transform.Version();
  parent.transform.SetPosition({1, 2, 4});
  EXPECT_NE(child.transform.Version(), version);
  EXPECT_NEAR(child.transform.Position().z, 1, 1e-5f);
  EXPECT_THROW(parent.SetParent(&child), ArgumentError);
}

}  // namespace
}  // namespace Engine
