/*
 * Builds small tutorials out of single steps and checks when each one begins, ends and lets the
 * next one start. Add attaches a step and appends it to the tutorial's list, so the order of the
 * calls is the order of the steps. StartTutorial then runs them, driven by frames, events or taps,
 * and a finished tutorial is recorded in the saved data under its guid.
 */
#include <gmock/gmock.h>

#include "Catch/SaveLoad/PlayerMetaData.h"
#include "Catch/Tutorial/TutorialHighlights.h"
#include "Catch/Tutorial/TutorialItems.h"
#include "Engine/Input/Input.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Foundation/Events/Events.h"
#include "Foundation/ObjectID.h"
#include "tests/Catch/CatchGame.h"

namespace Kelbo {
namespace {

using Engine::SceneObject;
using Engine::Ui;

struct TutorialTest : testing::Test, CatchGame {
  // The members below are built before this body runs, so the host and its tutorial already exist
  // when Load is called.
  TutorialTest() {
    app.AddSystem<Engine::Input>(app);
    Engine::RenderWorld::Get().screenSize = {390, 844};
    Load();
    tutorial.guid = "steps";
  }
  template <class T>
  T& Add(SceneObject* object = nullptr) {
    T& step = (object ? object : &host)->AddComponent<T>();
    tutorial.tutorialItems.push_back(&step);
    return step;
  }
  bool IsComplete() const {
    return testing::Value(SaveLoadController::Get<PlayerMetaData>()->completedTutorials,
                          testing::Contains("steps"));
  }
  // Sends a touch to the middle of the control instead of calling its handler, so whatever lies on
  // top of it catches the tap.
  void Tap(const Engine::Component& control) {
    Engine::ScriptedInput touches(app.System<Engine::Input>());
    touches.Tap(Engine::RectTransform::Of(control.Object())->ScreenCenter()).Finish();
    app.RunFrames(2);
  }

  SceneObject& host = app.scenes.Active().Create("Tutorial");
  // Has to stay below host, on which it is built.
  Tutorial& tutorial = host.AddComponent<Tutorial>();
};

TEST_F(TutorialTest, StepsThatAreDoneAtOnceRunInOneGo) {
  SceneObject& sign = app.scenes.Active().Create("Sign");
  sign.SetActive(false);
  Add<TutorialItemShow>(&sign);
  Add<TutorialItemWait>().waitSeconds = 2;
  Add<TutorialItemHide>(&sign);
  tutorial.StartTutorial();
  EXPECT_TRUE(sign.IsActive());
  // Showing the sign was done within StartTutorial, so the wait at index 1 is already the current
  // step.
  EXPECT_EQ(tutorial.currentStepIndex(), 1);
  app.RunFrames(60);
  EXPECT_TRUE(sign.IsActive());
  // After 60 frames the wait of 2 seconds still holds; after 130 it is over, and hiding the sign
  // ends the tutorial.
  app.RunFrames(70);
  EXPECT_FALSE(sign.IsActive());
  EXPECT_TRUE(IsComplete());
  tutorial.StartTutorial();
  EXPECT_FALSE(tutorial.isRunning()) << "never again";
}

TEST_F(TutorialTest, WhatIsNotThereHoldsNobodyUp) {
  const auto known = app.assets.Declare<ObjectID>("known"), unknown = app.assets.Declare<ObjectID>("unknown");
  // Only this object carries a key, for known. Nothing answers to unknown or to the tag, and the
  // object has no child to highlight, so three of the four steps find nothing and must still let
  // the tutorial go on.
  SceneObject& far = app.scenes.Active().Create("Far");
  far.AddComponentWith<TutorialKeyItem>([&](TutorialKeyItem& key) { key.id = known; });
  Add<TutorialItemRemoteShow>().objectID = unknown;
  Add<TutorialItemRemoteHide>().objectID = known;
  Add<TutorialItemFindWithTag>().tag = "nobody";
  Add<TutorialItemChild>().parent = &far;
  tutorial.StartTutorial();
  EXPECT_FALSE(far.IsActive());
  app.RunFrames(20);
  EXPECT_TRUE(IsComplete());
}

TEST_F(TutorialTest, OnlyTheStepWhoseTurnItIsHearsItsEvent) {
  const auto channel = app.assets.Declare<VoidEvent>("done");
  auto& first = Add<TutorialItemWaitForEvent>();
  Add<TutorialItemVoidEventResponder>().event = channel;
  auto& last = Add<TutorialItemWaitForEvent>();
  tutorial.StartTutorial();
  // Neither call may count, as both belong to steps whose turn has not come. They must not be
  // remembered for later either, which the index 1 below confirms.
  channel->Invoke();
  last.OnReceivedEvent();
  EXPECT_EQ(tutorial.currentStepIndex(), 0);
  first.OnReceivedEvent();
  // The second call comes after the step is done and must not skip the next one.
  first.OnReceivedEvent();
  EXPECT_EQ(tutorial.currentStepIndex(), 1);
  channel->Invoke();
  EXPECT_EQ(tutorial.currentStepIndex(), 2);
  last.OnReceivedEvent();
  EXPECT_TRUE(IsComplete());
}

TEST_F(TutorialTest, AHighlightedControlCanBeUsedThroughTheBlocker) {
  const Ui screen = Ui::Screen(app.scenes.Active(), "Screen");
  const Ui row = screen.AddColumn().Size(200, 200).At({0.5f, 0.5f});
  int taps = 0;
  Engine::Button& button = row.AddButton("Tap", [&] { ++taps; });
  Engine::Toggle& toggle = row.AddSwitch("Switch", true);
  // Added after the row, so it lies over both controls and catches their taps until a step lifts
  // one of them.
  screen.AddPanel("Blocker").Background(Engine::Color::Black);
  auto& first = Add<TutorialItemChild>();
  auto& second = Add<TutorialItemChild>();
  first.parent = second.parent = &row.Object();
  // The switch is the second child of the row, after the button.
  second.childIndex = 1;
  second.isToggle = true;
  app.RunFrames(2);
  Tap(button);
  EXPECT_EQ(taps, 0);

  tutorial.StartTutorial();
  app.RunFrames(10);
  Tap(button);
  EXPECT_EQ(taps, 1);
  EXPECT_EQ(tutorial.currentStepIndex(), 1);
  Tap(button);
  EXPECT_EQ(taps, 1) << "it lies behind the blocker again";
  app.RunFrames(10);
  Tap(toggle);
  // The switch began as on, so the first tap turns it off. The step waits until it is on, which
  // takes a second tap.
  EXPECT_FALSE(toggle.IsOn());
  EXPECT_FALSE(IsComplete()) << "it was switched off";
  Tap(toggle);
  EXPECT_TRUE(IsComplete());
}

TEST_F(TutorialTest, AStepMayBeTheSignThatIsTapped) {
  const Ui screen = Ui::Screen(app.scenes.Active(), "Screen");
  screen.Object().AddComponent<TutorialTag>().tag = "others";
  const Ui layer = Ui::Screen(app.scenes.Active(), "Signs", 1);
  const Ui sign = layer.AddRow().Size(200, 80).At({0.5f, 0.5f}).Background(Engine::Color::White);
  // The step sits on the sign itself, which the blocker added below would otherwise cover. The tap
  // gets through only while the step holds the sign above it.
  auto& step = Add<TutorialItemTapLock>(&sign.Object());
  Engine::Button& area = sign.AddButton("Go on", [&step] { step.OnTapped(); });
  layer.AddPanel("Blocker").Background(Engine::Color::Black);
  Add<TutorialItemHideWithTag>().tag = "others";
  app.RunFrames(2);
  tutorial.StartTutorial();
  app.RunFrames(2);
  Tap(area);
  EXPECT_TRUE(IsComplete());
  // Hiding by tag is the last step, so the screen goes dark only after the sign was tapped.
  EXPECT_FALSE(screen.Object().IsActive());
}

}  // namespace
}  // namespace Kelbo
