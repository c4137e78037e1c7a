/*
 * Feeds pointer events and scripts into Input and checks which callbacks fire and what the finger
 * list shows. Events are queued first and take effect when a frame runs. Most tests go through the
 * scripted player, whose Finish plays what is still outstanding; the callbacks write to the
 * fixture's journal, which is emptied when read.
 */
#include <gmock/gmock.h>

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/ScriptedInput.h"

namespace Engine {
namespace {

using testing::ElementsAre;

class InputTest : public testing::Test {
 protected:
  InputTest() {
    input.onFingerDown.Add([this](const Finger&) { journal.push_back("down"); });
    input.onSwipe.Add([this](const Finger&) { journal.push_back("swipe"); });
    input.onFingerUp.Add([this](const Finger& finger) {
      journal.push_back("up");
      EXPECT_NE(input.FindFinger(finger.id), nullptr) << "a lifted finger is still listed";
    });
    input.onTap.Add(
        [this](const Finger& finger) { journal.push_back("tap " + std::to_string(finger.tapCount)); });
  }
  std::vector<std::string> TakeJournal() { return std::exchange(journal, {}); }

  App app;
  Input& input = app.AddSystem<Input>(app);
  ScriptedInput player{input};
  std::vector<std::string> journal;
};

TEST_F(InputTest, TellsTapsSwipesAndSlowDragsApart) {
  // Two taps close together in time and place count up to 2. After a second's wait the count
  // starts again at 1.
  player.Tap({100, 100}).Tap({105, 100}).Finish();
  EXPECT_THAT(TakeJournal(), ElementsAre("down", "up", "tap 1", "down", "up", "tap 2"));
  player.Wait(1).Tap({100, 100}).Finish();
  EXPECT_THAT(TakeJournal(), ElementsAre("down", "up", "tap 1"));
  player.Wait(1).Drag({100, 100}, {300, 100}, 0.1f).Finish();
  EXPECT_THAT(TakeJournal(), ElementsAre("down", "swipe", "up"));
  // The same 200 pixels take 1 second instead of 0.1, too slow for a swipe and too far for a tap.
  player.Drag({100, 100}, {300, 100}, 1).Finish();
  EXPECT_THAT(TakeJournal(), ElementsAre("down", "up"));
  // On a coarse screen the same number of pixels is a longer way.
  input.pixelsPerInch = 100;
  player.Drag({100, 100}, {160, 100}, 0.1f).Finish();
  EXPECT_THAT(TakeJournal(), ElementsAre("down", "swipe", "up"));
}

TEST_F(InputTest, AQuickTapWithinOneFrameIsSeenDownAndThenUp) {
  // One finger changes its phase at most once per frame, so these three events spread over three
  // frames. Otherwise a quick tap would be over before anyone saw the finger down.
  input.Push(PointerEvent{7, PointerPhase::Down, {10, 20}});
  input.Push(PointerEvent{7, PointerPhase::Up, {10, 20}});
  input.Push(PointerEvent{7, PointerPhase::Down, {10, 20}});
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("down"));
  EXPECT_FALSE(input.Fingers()[0].isLifting);
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("up", "tap 1"));
  EXPECT_TRUE(input.Fingers()[0].isLifting);
  app.RunFrame();
  EXPECT_THAT(TakeJournal(), ElementsAre("down"));
  // A cancelled touch is lifted like any other but counts as no tap. The first frame reports it,
  // the second takes the finger off the list.
  input.Push(PointerEvent{7, PointerPhase::Cancel, {10, 20}});
  app.RunFrames(2);
  EXPECT_THAT(TakeJournal(), ElementsAre("up"));
  EXPECT_TRUE(input.Fingers().empty());
}

TEST_F(InputTest, APinchScalesAndTwistsFromFrameToFrame) {
  float scale = 1, twist = 0;
  Vector2 center;
  int lifted = 0;
  input.onFingers.Add([&](const FingerList& fingers) {
    ASSERT_EQ(fingers.size(), 2u);
    // Scale and twist are changes since the last frame, so they are multiplied and added up: from
    // 100 to 250 gives 2.5 in all.
    scale *= fingers.PinchScale();
    twist += fingers.TwistDegrees();
    center = fingers.Center();
    // Each finger must be seen lifting in exactly one frame, which makes 2.
    for (const Finger& finger : fingers) lifted += finger.isLifting;
  });
  player.Pinch({200, 300}, 100, 250, 0.5f, 90).Finish();
  EXPECT_NEAR(scale, 2.5f, 1e-3f);
  EXPECT_NEAR(twist, 90, 0.01f);
  EXPECT_NEAR(Vector2::Distance(center, {200, 300}), 0, 1e-3f);
  EXPECT_EQ(lifted, 2);
}

TEST_F(InputTest, KnowsWhatStartedOverTheInterface) {
  Trackable panel;
  auto gone = std::make_unique<Trackable>();
  input.AddHitTester(panel, [](const Vector2& point) { return point.x < 100; });
  // This tester would claim every point, but it goes with its Trackable. If it were still asked,
  // finger 1 at x = 500 would count as over the interface.
  input.AddHitTester(*gone, [](const Vector2&) { return true; });
  gone.reset();
  player.Down(0, {50, 0}).Down(1, {500, 0}).Wait(0.1f).Move(0, {400, 0}).Wait(0.1f).Finish();
  const Finger& dragged = *input.FindFinger(0);
  EXPECT_TRUE(dragged.startedOverInterface);
  EXPECT_FALSE(dragged.isOverInterface);
  // Finger 0 began at x = 50 on the panel and has left it. Only the first flag drops it, so 1
  // finger remains with it and 2 without.
  EXPECT_EQ(input.FingersWithout(true, true).size(), 1u);
  EXPECT_EQ(input.FingersWithout(false, true).size(), 2u);
}

TEST_F(InputTest, PlaysScripts) {
  player.Play(
      "# walk, then tap\n"
      "0.5 down 1 200 300\n"
      "0.1 up 1\n"
      "key w 0.5  # forward\n"
      "text Hello there\n");
  // The leading numbers are seconds to wait, one after the other: the finger comes down at 0.5 and
  // lifts at 0.6, and then w is held for 0.5.
  app.RunFrames(20);
  EXPECT_TRUE(input.Fingers().empty());
  app.RunFrames(13);
  ASSERT_EQ(input.Fingers().size(), 1u);
  EXPECT_EQ(input.Fingers()[0].startPosition, Vector2(200, 300));
  app.RunFrames(10);
  EXPECT_EQ(input.KeyStick(), Vector2(0, 1));
  player.Finish();
  EXPECT_EQ(input.KeyStick(), Vector2());
  ASSERT_FALSE(input.Typed().empty());
  EXPECT_EQ(std::get<TextEvent>(input.Typed().back()).text, "Hello there");

  for (const char* wrong : {"tap 1 1\njump", "tap 1 1\ntap 1", "tap 1 1\ndown 99 1 1", "tap 1 1\nkey Hyper",
                            "tap 1 1\nwait -1", "tap 1 1\ntap 1 1 1"}) {
    try {
      // The first line of each script is fine and the second is not. Input stays idle afterwards,
      // so nothing is played from a script with a fault anywhere.
      player.Play(wrong);
      ADD_FAILURE() << wrong;
    } catch (const FormatError& error) {
      EXPECT_NE(std::string(error.what()).find("line 2"), std::string::npos) << error.what();
    }
    EXPECT_TRUE(input.IsIdle());
  }
}

}  // namespace
}  // namespace Engine
