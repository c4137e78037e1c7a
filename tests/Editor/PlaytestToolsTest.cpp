/*
 * Tests the console and the frame stepping that a maker has while trying out a game. `Playtest`
 * starts a test from the editor and gives access to its running controller. Messages go straight
 * into the controller's log and events into its event bus, without any rules, and the results are
 * read from the interface and the controller's state.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "EditorUI/LogDisplay.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Interface/Build.h"
#include "Engine/Scene/SceneManager.h"
#include "RuleSystem/RuleEventBus.h"
#include "RuleSystem/RuleLog.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/RuntimeLibrary.h"
#include "tests/Editor/EditorGame.h"
#include "tests/Widgets/ScreenCheck.h"

namespace Kelbo {
namespace {

struct Playtest {
  // By the time this body runs, `controller` is already bound, so the reference has to hold a
  // controller before "Try it" is tapped. The exception ends a test whose later steps would make
  // no sense without a running game.
  Playtest() {
    game.TapButton("Try it");
    if (!game.RunUntil([this] { return controller.IsRunning(); })) throw Engine::Error("No test begins.");
  }
  void Print(const std::string& text) {
    const auto channels = game.app.assets.Get<RuntimeLibrary>()->GetRuntimes<LogChannelData>();
    controller.log->LogItem(std::make_shared<PrintData>(text, "", nullptr, channels.front()));
  }
  // The whole text has to match, and labels that are not live are passed over. That is how a
  // closed console counts as showing nothing.
  bool Shows(std::string_view text) const {
    for (const auto* label : game.app.scenes.FindAll<Engine::Label>())
      if (label->IsLive() && label->Text() == text) return true;
    return false;
  }

  // Has to stay above `controller`: members are initialised in the order of declaration, and
  // `controller` is looked up through `game`.
  EditorGame game;
  GameController& controller = *game.app.assets.Get<GameControllerReference>()->Reference();
};

TEST(PlaytestToolsTest, ShowWhatRulesPrint) {
  Playtest test;
  LogDisplay& console = *test.game.app.scenes.FindFirst<LogDisplay>();
  // The button is missing until something has been printed, and tapping a missing button throws.
  EXPECT_THROW(test.game.TapButton("comment"), Engine::MissingObjectError);
  test.Print("Hello");
  test.Print("Hello");
  test.Print("The coin is gone.");
  // Messages that come while the console is closed are kept in the log; their entries are built
  // when it opens.
  EXPECT_TRUE(console.Elements().empty());
  test.game.TapButton("comment");
  // Three prints make two entries, because both "Hello" share one. "All 2" counts entries, not
  // prints.
  ASSERT_EQ(console.Elements().size(), 2u);
  EXPECT_TRUE(test.Shows("All 2"));
  // The sign of its channel.
  const auto& entry = *console.Elements().front();
  EXPECT_EQ(entry.Object().FindChild("Image")->Require<Engine::Image>().sprite, entry.Data()->channel->icon);
  EXPECT_THAT(ScreenCheck(test.game.app, "test-console").InAllShapes(), testing::IsEmpty());
  test.game.Run(0.1f);
  EXPECT_THROW(test.game.TapButton("down"), Engine::MissingObjectError) << "short ones are whole";
  test.Print(
      "A long story that goes on and on, because whoever wrote this rule had a lot to tell about it, and "
      "more.");
  // How often it came.
  test.Print("Hello");
  // Other messages came between the second and the third "Hello", so equal texts are counted
  // together even when they are not neighbours.
  EXPECT_TRUE(test.Shows("3"));
  // The number makes each text different, so none are merged and the limit is really exceeded.
  // With a limit of 50 this would print 100 messages and leave 51 entries.
  for (int i = 0; i < 2 * LogDisplay::maxElements; ++i) test.Print(std::to_string(i) + " sheep");
  EXPECT_EQ(console.Elements().size(), size_t(LogDisplay::maxElements) + 1);
  test.game.Run(0.1f);
  auto& list = *console.Elements().back()->Object().GetInParents<Engine::ScrollView>();
  // Position 0 is the lower end of the list. The frame run before gives the layout time to take in
  // the new entries.
  EXPECT_LT(list.NormalizedPosition().y, 0.01f) << "the newest is in sight";
  test.Print("A wolf");
  test.game.Run(0.1f);
  EXPECT_LT(list.NormalizedPosition().y, 0.01f);
  list.SetVerticalPosition(0.5f);
  test.game.Run(0.1f);
  // The list stands in the middle now, so a new entry must not pull it down. The check asks for
  // 0.4 instead of 0.5 because the added height shifts the relative position a little.
  test.Print("A second\nwolf");
  test.game.Run(0.1f);
  EXPECT_GT(list.NormalizedPosition().y, 0.4f) << "whoever reads what came before reads on";
  test.game.TapButton("close");
  EXPECT_FALSE(test.Shows("99 sheep"));
  EXPECT_EQ(test.game.Complaints(), "");
}

TEST(PlaytestToolsTest, GoFrameByFrame) {
  Playtest test;
  test.game.TapButton("pause");
  EXPECT_EQ(test.controller.GetState(), RunState::Paused);
  EXPECT_THAT(ScreenCheck(test.game.app, "test-paused").InAllShapes(), testing::IsEmpty());
  // What rules send in one step, they hear in the next one only.
  RuleEventBus& events = *test.controller.eventBus;
  // Sent while the game is paused, so it waits for the first step.
  events.AddEvent("bell");
  std::string heard;
  for (int step = 0; step < 3; ++step) {
    test.game.TapButton("forward");
    EXPECT_EQ(test.controller.GetState(), RunState::Paused);
    heard += events.HasEvent("bell") ? "1" : "0";
  }
  // The first step hears the bell, the second and third do not. "000" would mean the event was
  // lost, "111" that it was never cleared.
  EXPECT_EQ(heard, "100");
  test.game.TapButton("play");
  EXPECT_TRUE(test.controller.IsRunning());
}

}  // namespace
}  // namespace Kelbo
