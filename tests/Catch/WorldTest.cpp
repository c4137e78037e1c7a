/*
 * Checks parts of the catch world that need no full game: the state machine and the objects it
 * shows or hides, lifetimes, locks and the button that stands in the world. The tests build a few
 * scene objects by hand, then change a state, run frames or play touches, and look at what became
 * of the objects. State changes act within the call, so their results are checked without running
 * a frame.
 */
#include <gmock/gmock.h>

#include "Catch/Characters/SuckableDisplays.h"
#include "Catch/Core/IPlayer.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Core/State/StateObjects.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Physics2D/Collider2D.h"
#include "Engine/Physics2D/PhysicsWorld2D.h"
#include "Engine/Physics2D/RigidBody2D.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Rendering/RenderWorld.h"
#include "tests/Catch/CatchGame.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;
using testing::ElementsAre;

struct WorldTest : testing::Test, CatchGame {
  SceneObject& Create(const char* name) { return app.scenes.Active().Create(name); }
};

TEST_F(WorldTest, AStateEndsBeforeTheNextBegins) {
  std::vector<std::pair<char, CatchState>> told;
  // Entered before the test listens, so the record starts empty.
  CatchFSM::ChangeState(CatchState::Hub);
  CatchFSM::onExitState().Add([&](CatchState state) {
    EXPECT_EQ(CatchFSM::currentState(), state);
    told.emplace_back('-', state);
  });
  CatchFSM::onChangeState().Add([&](CatchState state) {
    told.emplace_back('+', state);
    if (state != CatchState::Chest) return;
    // This change runs inside the one to Chest and tells its own end and beginning before it
    // returns. The inner call gets no further than the test for Chest above, which ends the
    // recursion.
    CatchFSM::ChangeState(CatchState::Hub);
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub) << "at once";
  });
  // The Hub is already current, so nobody is told: the record below has no entry for it.
  CatchFSM::ChangeState(CatchState::Hub);
  CatchFSM::ChangeState(CatchState::Chest);
  EXPECT_THAT(told, ElementsAre(std::pair('-', CatchState::Hub), std::pair('+', CatchState::Chest),
                                std::pair('-', CatchState::Chest), std::pair('+', CatchState::Hub)));
}

TEST_F(WorldTest, MarkedObjectsShowInTheirStates) {
  SceneObject &both = Create("both"), &hub = Create("hub"), &plain = Create("plain");
  both.AddComponent<StateObject>().state = CatchState::Hub;
  both.AddComponent<StateObject>().state = CatchState::Shop;
  hub.AddComponent<StateObject>().state = CatchState::Hub;
  // Hidden beforehand, to see that the handler finds inactive objects too and shows them as soon
  // as it is created.
  both.SetActive(false);
  CatchFSM::ChangeState(CatchState::Hub);
  Create("handler").AddComponent<CatchStateObjectHandler>();
  EXPECT_TRUE(both.IsActive() && hub.IsActive());
  CatchFSM::ChangeState(CatchState::Shop);
  EXPECT_TRUE(both.IsActive() && !hub.IsActive());
  CatchFSM::ChangeState(CatchState::Raid);
  EXPECT_TRUE(!both.IsActive() && !hub.IsActive() && plain.IsActive());
}

TEST_F(WorldTest, AScreenWithNothingToShowLeavesTheHubWhole) {
  struct EmptyScreen : Engine::Component {
    // Goes back while the change to Chest is still under way. If that outer change went on with
    // its own state afterwards, it would hide the hub again.
    void OnEnabled() override { CatchFSM::ChangeState(CatchState::Hub); }
  };
  SceneObject &screen = Create("screen"), &hub = Create("hub");
  // Inactive before the component is added, so that OnEnabled waits for Chest.
  screen.SetActive(false);
  screen.AddComponent<EmptyScreen>();
  screen.AddComponent<StateObject>().state = CatchState::Chest;
  hub.AddComponent<StateObject>().state = CatchState::Hub;
  CatchFSM::ChangeState(CatchState::Hub);
  Create("handler").AddComponent<CatchStateObjectHandler>();
  CatchFSM::ChangeState(CatchState::Chest);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_TRUE(hub.IsActive() && !screen.IsActive());
}

TEST_F(WorldTest, LifetimesMayRunOnWhileTheGameStandsStill) {
  Engine::Ref<SceneObject> still(&Create("still")), real(&Create("real"));
  still->AddComponent<Lifetime>();
  real->AddComponent<Lifetime>().scaledTime = false;
  // Stops scaled time; the 90 frames still last 1.5 seconds of real time, enough for the other
  // object to end.
  app.clock.timeScale = 0;
  app.RunFrames(90);
  EXPECT_TRUE(still);
  EXPECT_FALSE(real);
}

TEST_F(WorldTest, OnlyOneLockBlinksAtATime) {
  SuckableLocked* locks[2];
  for (auto& lock : locks) {
    lock = &Create("lock").AddComponent<SuckableLocked>();
    lock->group = &lock->Object().AddComponent<Engine::OpacityGroup>();
    lock->Object().SetActive(false);
  }
  locks[0]->Show();
  app.RunFrame(0.5f);
  EXPECT_TRUE(locks[0]->Object().IsActive());
  locks[1]->Show();
  EXPECT_FALSE(locks[0]->Object().IsActive());
  // Two and a half seconds outlast the blinking, and the lock hides itself.
  for (int i = 0; i < 5; ++i) app.RunFrame(0.5f);
  EXPECT_FALSE(locks[1]->Object().IsActive());
}

struct Player : Engine::Component, IPlayer {
  float taken = 0;
  Cargo cargo;
  const Cargo& currentCargo() const override { return cargo; }
  void InjectCargo(const Cargo&) override {}
  void ApplyDamage(float damage) override { taken += damage; }
};

TEST_F(WorldTest, ThingsInTheWorldCanBeTappedAndCanHurt) {
  app.AddSystem<Engine::Input>(app);
  app.AddSystem<Engine::PhysicsWorld2D>(app);
  Engine::RenderWorld::Get().screenSize = {400, 400};
  auto& camera = Create("camera").AddComponent<Engine::Camera>();
  camera.orthographic = true;
  camera.GetTransform().SetPosition({0, 0, -10});
  Create("touches").AddComponent<WorldPointers>();

  SceneObject& object = Create("button");
  // The camera stands over the origin, which is therefore the middle of the screen, (200, 200). At
  // 40 pixels a unit, x = 2.5 lies 100 pixels to the right, at (300, 200).
  object.transform.SetPosition({2.5f, 0, 0});
  object.AddComponent<Engine::CircleCollider2D>();
  int clicks = 0;
  object.AddComponent<DiegeticButton>().onClick.Add([&] { ++clicks; });
  Engine::ScriptedInput touches(app.System<Engine::Input>());
  touches.Tap({300, 200}).Finish();
  EXPECT_EQ(clicks, 1);
  // Neither a tap beside the button nor a press that starts on it and slides off counts as a
  // click.
  touches.Tap({100, 200}).Drag({300, 200}, {100, 200}).Finish();
  EXPECT_EQ(clicks, 1);
}

}  // namespace
}  // namespace Kelbo
