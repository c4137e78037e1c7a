/*
 * Checks that the Escape key backs out of what is open: state panels with a close button, two
 * popups one above the other, and the card for a new feature. Each test starts its own game in a
 * temporary folder, opens something through CatchFSM, a popup request or play, presses the key as
 * scripted input and then reads the state that is left.
 */
#include <gtest/gtest.h>

#include "Catch/Core/State/StateObjects.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Interface/PopupData.h"
#include "Catch/Interface/PopupHandler.h"
#include "Catch/Interface/StatePanel.h"
#include "Catch/Region/CatchArea.h"
#include "Engine/Interface/Image.h"
#include "Foundation/OpenPanels.h"
#include "tests/Catch/ScreenGame.h"

namespace Kelbo {
namespace {

struct EscapeTest : testing::Test {
  Engine::TemporaryFolder folder;
  ScreenGame game{folder.path};

  void SetUp() override { game.Start(); }
  void Press(Engine::Key key) {
    game.app.RunFrames(25);  // who reads it first
    Engine::ScriptedInput(game.app.System<Engine::Input>()).Press(key).Finish();
    game.app.RunFrames(2);
  }
};

TEST_F(EscapeTest, ItDoesWhatThePanelsCloseButtonDoes) {
  int closed = 0;
  for (const auto* panel : game.app.scenes.FindAll<StatePanel>(true)) {
    const CatchState state = panel->Object().Require<StateObject>().state;
    CatchFSM::ChangeState(state);
    game.app.RunFrames(2);
    // Passed over are states that have already given way to another one and panels that show no
    // Close. The count after the loop keeps the test from succeeding when nearly all were passed
    // over.
    if (CatchFSM::currentState() != state || !game.Find("Close")) continue;
    SCOPED_TRACE(panel->Object().name);
    Press(Engine::Key::Escape);
    EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
    ++closed;
  }
  EXPECT_GT(closed, 12);
  CatchFSM::ChangeState(CatchState::Hub);
}

TEST_F(EscapeTest, ItClosesThePopupOnTopWithoutAgreeing) {
  game.Go(CatchState::Settings);
  int agreed = 0;
  const auto ask = [&](const char* name) {
    PopupHandler::Instance()
        ->RequestPopup<CancellablePopup>(game.app.assets.Get<CancellablePopupData>(name))
        .onConfirm.Add([&] { ++agreed; });
  };
  ask("unstuck");
  ask("logout");
  Press(Engine::Key::Escape);
  EXPECT_TRUE(game.ShowsText("Back to the ship?"));
  // One press takes one layer. The first left one question standing, this one removes the last
  // popup while Settings stays, and only the third press leaves Settings for the hub.
  Press(Engine::Key::Escape);
  EXPECT_FALSE(game.app.scenes.FindFirst<SimplePopup>());
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Settings);
  Press(Engine::Key::Escape);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_TRUE(OpenPanels::Get().IsEmpty());
  EXPECT_EQ(agreed, 0);
}

TEST_F(EscapeTest, ItClosesTheCardThatShowsANewFeature) {
  game.ReachTheWoods();
  // The card comes up by itself, so frames run until its button shows, 1200 at most.
  for (int i = 0; i < 1200 && !game.Shows("Great"); ++i) game.app.RunFrame();
  ASSERT_EQ(CatchFSM::currentState(), CatchState::AreaUnlock);
  const auto feature = StateOf<AreaUnlocks>()->pendingUnlock;
  EXPECT_TRUE(
      std::ranges::any_of(game.Find(feature->title)->Object().Parent()->AllInChildren<Engine::Image>(),
                          [&](const auto* image) { return image->sprite == feature->icon; }));
  Press(Engine::Key::Escape);
  EXPECT_EQ(CatchFSM::currentState(), CatchState::Hub);
  EXPECT_TRUE(OpenPanels::Get().IsEmpty());
}

}  // namespace
}  // namespace Kelbo
