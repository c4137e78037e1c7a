/*
 * Exercises the small helpers between the engine and the game: singletons, a cache, a priority
 * queue, event channels, coroutines, scene geometry, ray casts, haptics and battery saving. The
 * fixture gives each test an app of its own, and tests that depend on time advance it with
 * RunFrame, so they wait for nothing real. Helpers that talk to the phone are watched through a
 * recording device in place of a real one. Expected values follow from the steps before them, so
 * the order within a test matters.
 */
#include <gmock/gmock.h>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/AsyncUtils.h"
#include "Foundation/BatterySaver.h"
#include "Foundation/Cache.h"
#include "Foundation/Device.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Haptics.h"
#include "Foundation/InterfaceUtils.h"
#include "Foundation/SceneObjectUtils.h"
#include "Foundation/Singleton.h"

namespace Kelbo {
namespace {

using Engine::App;
using Engine::Scene;
using Engine::SceneObject;
using testing::ElementsAre;
using testing::IsEmpty;

class FoundationSceneTest : public testing::Test {
 protected:
  SceneObject& Make(const char* name) { return app.scenes.Active().Create(name); }
  App app;
};

// Counts set-ups over all copies in a static and updates per object, so a copy that was set up by
// mistake would show.
class Manager : public Singleton<Manager> {
 public:
  static inline int initialized = 0;
  int updates = 0;
  void OnUpdate() override { ++updates; }

 protected:
  void Initialize() override { ++initialized; }
};

TEST_F(FoundationSceneTest, TheFirstSingletonStaysAndCopiesGo) {
  // The static outlives a test, so the count has to start again here.
  Manager::initialized = 0;
  for (const char* path : {"Scenes/A", "Scenes/B"})
    app.scenes.Declare(path, [](Scene& scene) {
      // Objects on both sides of the manager show that removing a copy while its scene starts
      // leaves its neighbours alone.
      scene.Create("before");
      scene.Create(scene.Name()).AddComponent<Manager>();
      scene.Create("after");
    });
  EXPECT_FALSE(Manager::Exists());
  app.scenes.Load("Scenes/A");
  app.RunFrames(2);
  Manager* first = Manager::Instance();
  ASSERT_TRUE(first);
  app.scenes.Load("Scenes/B");
  app.RunFrames(3);
  EXPECT_EQ(Manager::Instance(), first);
  // The manager that survived still belongs to the object of the first scene, which was named
  // after it.
  EXPECT_EQ(first->Object().name, "A");
  EXPECT_EQ(Manager::initialized, 1);
  EXPECT_EQ(app.scenes.FindAll<Manager>().size(), 1u);
  EXPECT_EQ(app.scenes.Active().Roots().size(), 2u) << "the duplicate took its object along";

  // Gives up the place at once, without a frame in between, so that the next manager becomes the
  // instance and is not taken for a copy.
  first->ForceDestroy();
  EXPECT_FALSE(Manager::Exists());
  Make("new").AddComponent<Manager>();
  app.RunFrame();
  EXPECT_EQ(Manager::Instance()->Object().name, "new");
}

TEST_F(FoundationSceneTest, ACacheSharesRunningLookupsAndDropsTheOldest) {
  std::vector<std::string> fetched;
  Engine::CompletionSource<int> running;
  // With a limit of 3 the cache holds two entries: a new one that would make it three pushes out
  // the one unused for longest.
  Cache<int> cache(
      [&](const std::string& guid) {
        fetched.push_back(guid);
        // A stays unfinished until the test fails it by hand; other guids finish at once with the
        // code of their first letter.
        return guid == "A" ? running.GetTask() : Engine::FinishedTask(int(guid[0]));
      },
      3);
  const auto first = cache.GetData("A");
  // Asked again while the first lookup is running, the cache hands out the same one, so only one
  // fetch is recorded.
  EXPECT_EQ(cache.GetData("A").State(), first.State());
  EXPECT_THAT(fetched, ElementsAre("A"));
  running.Fail(Engine::Error("offline"));
  EXPECT_TRUE(cache.GetData("A").HasFailed()) << "a failure is kept, too";

  cache.GetData("B");
  cache.GetData("C");  // drops A
  // Using B again makes C the oldest, which decides what D pushes out.
  cache.GetData("B");
  cache.GetData("D");  // drops C
  fetched.clear();
  EXPECT_EQ(cache.GetData("B").Result(), 'B');
  EXPECT_EQ(cache.GetData("D").Result(), 'D');
  EXPECT_THAT(fetched, IsEmpty());
  cache.GetData("C");
  EXPECT_THAT(fetched, ElementsAre("C"));
}

TEST_F(FoundationSceneTest, ACacheKeepsWhatAPlainListWould) {
  constexpr size_t kept = 19;
  int fetched = 0;
  // Each fetch returns the next number, so a result tells whether it was kept or fetched anew. The
  // limit is one above the number of entries that stay.
  Cache<int> cache([&](const std::string&) { return Engine::FinishedTask(++fetched); }, int(kept) + 1);
  std::vector<std::pair<std::string, int>> plain;  // used last stands last
  // The fixed seed makes a failing step come up again in the next run.
  Engine::Random random(1);
  for (int step = 0, made = 0; step < 5000; ++step) {
    const std::string guid = std::to_string(random.Range(0, 40));
    const auto known = std::ranges::find(plain, guid, &std::pair<std::string, int>::first);
    // The list predicts the result: a known guid must give its old number, an unknown one the next
    // number to be fetched.
    const int expected = known == plain.end() ? ++made : known->second;
    if (known != plain.end()) plain.erase(known);
    plain.emplace_back(guid, expected);
    // The entry just used stands last, so cutting from the front never removes it.
    if (plain.size() > kept) plain.erase(plain.begin());
    // Once the two disagree, later steps would tell nothing, so the first difference ends the
    // test.
    ASSERT_EQ(cache.GetData(guid).Result(), expected) << "step " << step;
    ASSERT_EQ(cache.Requests().Size(), plain.size());
  }
}

TEST_F(FoundationSceneTest, APriorityQueueServesTheMostUrgentFirst) {
  // Four levels, 0 to 3, with 0 the most urgent; level 4 is already out of range.
  LimitedPriorityQueue<char> queue(4);
  queue.Enqueue('c', 2);
  queue.Enqueue('a', 0);
  queue.Enqueue('b', 0);
  EXPECT_THROW(queue.Enqueue('x', 4), Engine::IndexError);
  std::string order;
  char item;
  int priority;
  while (queue.TryDequeue(item, priority)) order += item;
  // The letter c went in first but is least urgent, and a and b share a level and leave in the
  // order they came.
  EXPECT_EQ(order, "abc");
  // The last item had priority 2. The 4 comes from the call that found nothing and set the
  // priority to the number of levels.
  EXPECT_EQ(priority, 4);
}

TEST_F(FoundationSceneTest, RespondersListenWhileTheyAreEnabled) {
  auto channel = app.assets.Get<BoolEvent>();
  std::vector<std::string> heard;
  auto respond = [&](const char* name, bool invert) -> SceneObject& {
    SceneObject& object = Make(name);
    object.AddComponentWith<BoolEventResponder>([&](BoolEventResponder& responder) {
      responder.event = channel;
      responder.invert = invert;
      // The name is captured by value because the lambda outlives the call that made it; heard
      // belongs to the test and can be captured by reference.
      responder.response.Add([&heard, name](bool value) { heard.push_back(name + std::to_string(value)); });
    });
    return object;
  };
  SceneObject& a = respond("a", false);
  respond("b", true);
  channel->Invoke(true);
  a.SetActive(false);
  channel->Invoke(true);
  a.SetActive(true);
  channel->Invoke(false);
  // The first raise reaches both, the second only b, which turns true into 0. In the third a comes
  // after b, because enabling it again puts it at the end of the listeners.
  EXPECT_THAT(heard, ElementsAre("a1", "b0", "b0", "b1", "a0"));
}

TEST_F(FoundationSceneTest, AThrowingListenerEndsTheRaiseUnlessItIsInvokedSafely) {
  auto channel = app.assets.Get<VoidEvent>();
  Engine::Trackable owner;
  int calls = 0;
  channel->AddListener(owner, [&] { ++calls; });
  const auto bad = channel->AddListener(owner, [] { throw Engine::Error("broken listener"); });
  channel->AddListener(owner, [&] { ++calls; });
  EXPECT_THROW(channel->Invoke(), Engine::Error);
  // The listener before the broken one was called, the one after it was not.
  EXPECT_EQ(calls, 1);

  std::vector<Engine::LogLevel> log;
  auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) { log.push_back(line.level); });
  SafeInvoke([&] { channel->Invoke(); });
  // An empty function counts as a failure as well and accounts for the second entry in the log.
  SafeInvoke(std::function<void(int)>(), 3);
  EXPECT_THAT(log, ElementsAre(Engine::LogLevel::Exception, Engine::LogLevel::Exception));
  channel->RemoveListener(bad);
  channel->Invoke();
  // One call from each of the two raises that broke off, then two from the last, when the broken
  // listener is gone.
  EXPECT_EQ(calls, 4);
}

TEST_F(FoundationSceneTest, ARoutinesResultIsSetOnce) {
  CoroutineResult<int> result;
  EXPECT_EQ(result.GetResult(), 0);
  result.Set(5);
  std::vector<std::string> log;
  auto listener = Engine::Log::Listen([&](const Engine::LogLine& line) { log.push_back(line.text); });
  // The second value is dropped with a message, and the first one stays.
  result.Set(6);
  EXPECT_EQ(result.GetResult(), 5);
  EXPECT_THAT(log, ElementsAre("Coroutine result already set. Do not set twice!"));
}

TEST_F(FoundationSceneTest, SceneObjectsAreFoundMeasuredAndMoved) {
  SceneObject& root = Make("Root");
  SceneObject& child = root.AddChild("Child");
  EXPECT_EQ(GetPath(child), "/Root/Child");
  EXPECT_TRUE(IsChildOrParentOf(root, child));
  EXPECT_FALSE(IsChildOrParentOf(child, Make("Other")));

  root.transform.SetEuler({0, 90, 0});
  root.transform.SetLocalScale({2, 2, 2});
  // Scale 2 halves the size to 2, 1, 4, and the quarter turn about y then swaps x and z, which
  // gives 4, 1, 2.
  const Engine::Bounds local = ToLocal(Engine::Bounds({0, 0, 0}, {4, 2, 8}), root.transform);
  EXPECT_TRUE(Approximately(local.Size(), Engine::Vector3(4, 1, 2)));

  const std::vector<SceneObject*> objects = {&Make("far"), &Make("near"), &Make("equal")};
  objects[0]->transform.SetPosition({5, 0, 0});
  // The last two objects stand at the same place; on a tie the earlier one wins.
  EXPECT_EQ(GetNearest(objects, {1, 0}), objects[1]);
  // The search has a greatest distance, so objects too far away count as none.
  EXPECT_EQ(GetNearest(objects, {9000, 0}), nullptr);

  float fraction = 0;
  const Engine::Plane ground;
  EXPECT_TRUE(Intersects(ground, {0, 1, 0}, {0, -1, 0}, fraction));
  EXPECT_EQ(fraction, 0.5f);
  EXPECT_FALSE(Intersects(ground, {0, -1, 0}, {0, 1, 0}, fraction));
  EXPECT_EQ(fraction, 0);
  // The way leads down but ends too early: the plane lies at three times its length. The fraction
  // is written even when the answer is no, so only the return value tells of a hit.
  EXPECT_FALSE(Intersects(ground, {0, 3, 0}, {0, 2, 0}, fraction));
  EXPECT_EQ(fraction, 3);

  child.AddComponent<Translate>().Init(&child, 2, {0, 3, 0});
  const float before = child.transform.Position().y;
  app.RunFrame(0.25f);
  EXPECT_NEAR(child.transform.Position().y - before, 1.5f, 1e-4);
}

TEST_F(FoundationSceneTest, ColliderBoundsAreInTheParentsSpace) {
  SceneObject& parent = Make("parent");
  parent.transform.SetPose({10, 0, 0}, Engine::Quaternion::Euler(0, 90, 0));
  SceneObject& skin = parent.AddChild("skin");
  skin.transform.SetLocalPosition({3, 0, 0});
  // Without any collider the result is an empty box at the origin.
  EXPECT_EQ(CalculateColliderBounds(skin), Engine::Bounds());
  skin.AddChild("shape").AddComponent<Engine::BoxCollider>().SetSize({2, 2, 4});
  const Engine::Bounds bounds = CalculateColliderBounds(skin);
  // The box alone spans x from 2 to 4. The result starts at 0 because the origin of the parent is
  // included. The turn of the parent leaves no trace: the box stays 4 deep along z.
  EXPECT_TRUE(Approximately(bounds.Min(), Engine::Vector3(0, -1, -2)));
  EXPECT_TRUE(Approximately(bounds.Max(), Engine::Vector3(4, 1, 2)));
}

TEST_F(FoundationSceneTest, AWideRayIsTurnedToItsWay) {
  app.AddSystem<Engine::PhysicsWorld2D>(app);
  const auto add = [&](const char* name, Engine::Vector3 position) {
    SceneObject& object = Make(name);
    object.transform.SetPosition(position);
    object.AddComponent<Engine::BoxCollider2D>();
  };
  add("far", {0, 8, 0});
  add("near", {1.4f, 4, 0});
  add("beside", {2.6f, 4, 0});
  // The ray reaches 1 to either side of its middle. The box near, centred at 1.4, is touched by
  // its edge, while beside at 2.6 stays clear. Hits come sorted by distance, although far was
  // added first.
  const auto hits = Raycast2DUtils::WideRaycastAll({0, 0}, {0, 10}, 2);
  ASSERT_EQ(hits.size(), 2u);
  EXPECT_EQ(hits[0].collider->Object().name, "near");
  EXPECT_EQ(hits[1].collider->Object().name, "far");
  EXPECT_EQ(Raycast2DUtils::WideRaycast({0, 0}, {0, 10}, 2).value().collider, hits[0].collider);
  // The second point ends the ray, here well before the first box at y 4.
  EXPECT_FALSE(Raycast2DUtils::WideRaycast({0, 0}, {0, 2}, 2));
}

TEST_F(FoundationSceneTest, AnInterfaceElementMovesInRealTime) {
  app.clock.timeScale = 0;
  auto& element = Engine::RectTransform::GetOrAdd(Make("canvas").AddChild("menu"));
  auto& host = Make("host").AddComponent<CallbackLogger>();
  int calls = 0;
  // The curve ends at one half, so the element gets no further than 50 on its way. After 0.625
  // seconds it is near 31, and when the time is up it is put on the target itself.
  const auto half = Engine::Curve::Linear(0, 0, 1, 0.5f);
  host.StartRoutine(MoveCoroutine::Start(&element, {0, 0}, {100, 0}, 1, half, [&] { ++calls; }));
  app.RunFrames(5, 0.125f);
  EXPECT_GT(element.AnchoredPosition().x, 10);
  EXPECT_LT(element.AnchoredPosition().x, 50);
  app.RunFrames(8, 0.125f);
  EXPECT_EQ(element.AnchoredPosition(), Engine::Vector2(100, 0)) << "wherever the curve ends";
  EXPECT_EQ(calls, 1);
}

TEST_F(FoundationSceneTest, AnEffectTakesItsSpawnerAlong) {
  EffectSpawner& spawner = Make("spawner").AddComponent<EffectSpawner>();
  // The Ref turns empty when the spawner is destroyed; the plain reference must not be used after
  // that.
  const Engine::Ref<SceneObject> object = &spawner.Object();
  spawner.lifespan = 1;
  spawner.Spawn(Engine::Template("Spark", [](SceneObject&) {}));
  app.RunFrame(0.5f);
  ASSERT_TRUE(object);
  EXPECT_TRUE(object->FindChild("Spark"));
  // The effect is its child and goes with it.
  app.RunFrames(3, 0.5f);
  EXPECT_FALSE(object);
}

TEST_F(FoundationSceneTest, HapticsRespectTheSetting) {
  // The cast is not checked, so the device in use must be a recording one.
  auto& device = static_cast<RecordingDevice&>(Device::Get());
  Haptics::HeavyFeedback();
  Haptics::MediumFeedback();
  Haptics::ErrorFeedback();
  EXPECT_THAT(device.hapticEffects, ElementsAre(0, 1, 17));
  // The effects before this already caused the preference to be read, so changing it now stops
  // nothing; only the field does.
  app.preferences.SetInt(Haptics::settingKey, 0);
  Haptics::LightFeedback();
  EXPECT_EQ(device.hapticEffects.size(), 4u) << "the preference is read once";
  Haptics::Get().isEnabled = 0;
  Haptics::LightFeedback();
  EXPECT_EQ(device.hapticEffects.size(), 4u);
}

TEST_F(FoundationSceneTest, TheScreenIsDrawnLessOftenWhileNobodyTouchesIt) {
  auto& device = static_cast<RecordingDevice&>(Device::Get());
  // A reference into the screen, so assigning to it opens or closes the keyboard for the saver.
  float& keyboard = Engine::InterfaceSystem::Get().screen.keyboardHeight;
  app.clock.timeScale = 0;  // a paused game saves power, too
  BatterySaver& saver = Make("saver").AddComponent<BatterySaver>();
  EXPECT_EQ(device.targetFrameRate, 60);
  // Steps of a tenth of a second; 0.1 gives a single frame.
  auto idle = [&](float seconds) { app.RunFrames(int(seconds * 10), 0.1f); };
  idle(4);
  EXPECT_EQ(device.renderFrameInterval, 1);
  // The saver waits longer than 4 and at most 6 seconds, then draws only every third frame.
  idle(2);
  EXPECT_EQ(device.renderFrameInterval, 3);
  keyboard = 300;
  idle(8);
  EXPECT_EQ(device.renderFrameInterval, 1);
  keyboard = 0;
  idle(4);
  keyboard = 300;  // cancels the delay
  idle(0.1f);
  keyboard = 0;
  // Untouched time adds up to 8 seconds by now, but the keyboard was open for a moment in between
  // and the wait began again.
  idle(4);
  EXPECT_EQ(device.renderFrameInterval, 1);
  idle(2);
  EXPECT_EQ(device.renderFrameInterval, 3);
  saver.EnterPlayMode();
  EXPECT_EQ(device.renderFrameInterval, 1);
  // In play mode even a long pause must not slow the drawing down.
  idle(9);
  EXPECT_EQ(device.renderFrameInterval, 1);
}

}  // namespace
}  // namespace Kelbo
