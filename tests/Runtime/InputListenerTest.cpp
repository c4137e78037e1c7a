#include <gmock/gmock.h>

#include "Engine/Core/App.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Scene/SceneManager.h"
#include "Runtime/InputListener.h"

namespace Kelbo {
namespace {

using Engine::Vector2;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using G = InputGesture;

class InputListenerTest : public testing::Test {
 protected:
  InputListenerTest() {
    // The lower part of the screen is interface.
    touches.AddHitTester(touchesOwner, [](const Vector2& point) { return point.y < 100; });
    listener.onGestureData.Add([this](const Gesture& gesture) { gestures.push_back(gesture); });
  }
  // What was found since the last call, each kind once.
  std::vector<G> Take() {
    std::vector<G> types;
    for (const Gesture& gesture : std::exchange(gestures, {}))
      if (std::ranges::find(types, gesture.type) == types.end()) types.push_back(gesture.type);
    return types;
  }

  Engine::App app;
  Engine::Input& touches = app.AddSystem<Engine::Input>(app);
  Engine::Trackable touchesOwner;
  Engine::ScriptedInput player{touches};
  InputListener& listener = app.scenes.Active().Create("Game").AddComponent<InputListener>();
  std::vector<Gesture> gestures;
};

TEST_F(InputListenerTest, TellsGesturesApart) {
  player.Tap({200, 300}).Finish();
  EXPECT_THAT(Take(), ElementsAre(G::Press, G::Hold, G::Release, G::Tap));
  int slowTaps = 0;
  listener.onSlowTap.Add([&](const Gesture&) { ++slowTaps; });
  player.Wait(1).Down(1, {200, 300}).Wait(0.8f).Up(1).Finish();
  EXPECT_THAT(Take(), ElementsAre(G::Press, G::Hold, G::LongPress, G::Release));
  EXPECT_EQ(slowTaps, 1);
  player.Drag({200, 300}, {300, 300}, 1).Finish();
  EXPECT_THAT(Take(), ElementsAre(G::Press, G::Hold, G::Drag, G::Release));
  player.Pinch({300, 400}, 100, 200).Finish();
  EXPECT_THAT(Take(), AllOf(Contains(G::Pinch), Contains(G::Release), Not(Contains(G::Drag))));
  // Neither is a drag that ends where it began, nor a finger that rests while another one moves.
  player.Down(1, {200, 300}).Move(1, {300, 300}).Wait(0.5f).Move(1, {200, 300}).Wait(0.5f).Up(1).Finish();
  player.Down(1, {200, 300}).Wait(0.1f).Down(2, {400, 300}).Wait(0.5f).Up(2).Wait(0.5f).Up(1).Finish();
  EXPECT_EQ(slowTaps, 1);
}

TEST_F(InputListenerTest, TouchesOfTheInterfaceBelongToIt) {
  player.Tap({200, 50}).Finish();
  EXPECT_THAT(Take(), ElementsAre(G::UIRelease));
  // From the interface into the world.
  player.Wait(1).Drag({200, 50}, {200, 300}, 1).Finish();
  EXPECT_THAT(Take(), ElementsAre(G::Release));
  // And the other way round.
  player.Drag({200, 300}, {200, 50}, 1).Finish();
  EXPECT_THAT(Take(), ElementsAre(G::Press, G::Hold, G::Drag, G::UIDrag));
}

TEST_F(InputListenerTest, SwipesSnapToDirections) {
  struct Case {
    Vector2 move;
    G swipe, flick;
  };
  for (const Case& c :
       {Case{{0, 300}, G::SwipeUp, G::FlickUp}, Case{{-300, 20}, G::SwipeLeft, G::FlickLeft},
        Case{{300, 0}, G::SwipeRight, G::FlickRight}, Case{{0, -300}, G::SwipeDown, G::FlickDown}}) {
    player.Wait(1).Drag({500, 500}, Vector2(500, 500) + c.move, 0.1f).Finish();
    EXPECT_THAT(Take(), AllOf(Contains(c.swipe), Contains(c.flick)));
  }
  // Finer steps leave diagonals out.
  listener.swipeAccuracy = 45;
  player.Wait(1).Drag({500, 500}, {700, 700}, 0.1f).Finish();
  EXPECT_THAT(Take(), ElementsAre(G::Press, G::Hold, G::Drag, G::Release));
}

TEST_F(InputListenerTest, RulesSeeAGestureForOneFrameAfterIt) {
  std::vector<bool> seen;
  touches.onFingers.Add([&](const auto&) { seen.push_back(listener.HasGesture(G::Press)); });
  player.Down(1, {200, 300}).Wait(0.1f).Up(1).Finish();
  ASSERT_GE(seen.size(), 3u);
  EXPECT_FALSE(seen[0]);
  EXPECT_TRUE(seen[1]);
  EXPECT_FALSE(seen[2]);
}

TEST_F(InputListenerTest, TheOneThatWasSwitchedOnLastIsTheLiveOne) {
  EXPECT_EQ(InputListener::Instance(), &listener);
  auto& other = app.scenes.Active().Create("Workshop").AddComponent<InputListener>();
  listener.SetEnabled(false);
  EXPECT_EQ(InputListener::Instance(), &other);
  player.Tap({200, 300}).Finish();
  EXPECT_THAT(Take(), IsEmpty());
  other.SetEnabled(false);
  EXPECT_EQ(InputListener::Instance(), nullptr);
  listener.SetEnabled(true);
  EXPECT_EQ(InputListener::Instance(), &listener);
}

}  // namespace
}  // namespace Kelbo
