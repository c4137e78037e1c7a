#include <gmock/gmock.h>

#include <cstdlib>
#include <ctime>

#include "App/GamePlayUI.h"
#include "App/PlayPanels.h"
#include "Database/CurrentGame.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Main/FrameLoop.h"
#include "Storage/GameValues.h"
#include "tests/Runtime/PlayGame.h"

namespace Kelbo {
namespace {

class PlayPanelsTest : public testing::Test, public PlayGame {
 protected:
  PlayPanelsTest() {
    Engine::RenderWorld::Get().screenSize = {390, 844};
    panels = &Scenes::AddPlayPanels(app.scenes.Active(), play);
    app.assets.Get<CurrentGame>()->Open({"game", "public"});
    Start();
    app.RunFrame();
  }
  // The label of each button that shows.
  std::vector<std::string> Buttons() {
    std::vector<std::string> texts;
    for (const auto* button : panels->endGamePanel->Object().AllInChildren<Engine::Button>())
      if (const auto* label = button->Object().GetInChildren<Engine::Label>()) texts.push_back(label->Text());
    return texts;
  }
  void Tap(const std::string& text) {
    for (const auto* button : panels->endGamePanel->Object().AllInChildren<Engine::Button>())
      if (const auto* label = button->Object().GetInChildren<Engine::Label>(); label && label->Text() == text)
        return void(player.Tap(Engine::RectTransform::Of(button->Object())->ScreenCenter()).Finish());
    FAIL() << "There is no button " << text;
  }
  void Wait(float seconds) {
    for (float time = 0; time < seconds; time += 0.05f) app.RunFrame(0.05f);
  }
  bool IsOpen() { return panels->endGamePanel->Object().IsActive(); }

  Engine::Ref<GamePlayUI> panels;
  Engine::ScriptedInput player{app.System<Engine::Input>()};
};

TEST_F(PlayPanelsTest, ThePauseButtonStopsTheGameUntilItGoesOn) {
  player.Tap({390 - 34, 844 - 34}).Finish();
  Wait(0.4f);
  EXPECT_THAT(Buttons(), testing::ElementsAre("Continue", "Start again", "Leave"));
  const float time = Controller().GetGame().elapsedTime;
  Wait(1);
  EXPECT_EQ(Controller().GetGame().elapsedTime, time);
  Tap("Continue");
  EXPECT_FALSE(IsOpen());
  EXPECT_TRUE(Controller().IsRunning());
  EXPECT_EQ(app.clock.timeScale, 1);

  player.Press(Engine::Key::Escape).Finish();
  EXPECT_TRUE(IsOpen());
  Wait(0.4f);
  player.Tap({20, 60}).Finish();
  EXPECT_FALSE(IsOpen()) << "a tap beside the panel closes it";
}

TEST_F(PlayPanelsTest, AGameThatGetsTooHeavyPausesByItself) {
  struct Burden final : Engine::Component {
    void OnUpdate() override {
      const std::clock_t end = std::clock() + CLOCKS_PER_SEC * 2 / 5;
      while (isOn && std::clock() < end) continue;
    }
    bool isOn = true;
  };
  auto& burden = app.scenes.Active().Create("Burden").AddComponent<Burden>();
  app.AddSystem<Engine::Renderer>();
  FrameLoop loop(app, false);
  for (int frame = 0; frame < 10 && !IsOpen(); ++frame) loop.RunFrame();
  ASSERT_TRUE(IsOpen());
  burden.isOn = false;
  loop.RunFrame();
  EXPECT_EQ(Controller().GetState(), RunState::Paused);
  EXPECT_THAT(panels->endGamePanel->endText->text->Text(), testing::HasSubstr("too much"));
  Wait(0.4f);
  if (const char* pictures = std::getenv("KELBO_SCREENSHOTS"))
    Engine::SaveScreenshot(std::string(pictures) + "/too-heavy.png");
  Tap("Continue");
  for (int frame = 0; frame < 10; ++frame) loop.RunFrame();
  EXPECT_TRUE(Controller().IsRunning());
}

TEST_F(PlayPanelsTest, ALostGameCanBePlayedAgain) {
  app.assets.Get<GameEndText>()->text = "The slime got you.";
  Controller().GetGame().AddScore(Game::maxScore);
  Controller().EndGame(Result::Lose);
  Wait(0.5f);
  const Pause& panel = *panels->endGamePanel;
  EXPECT_TRUE(panels->loseParticles->IsActive());
  EXPECT_EQ(panel.title->Text(), "Oh no!");
  EXPECT_EQ(panel.endText->text->Text(), "The slime got you.");
  EXPECT_EQ(panel.score->Text(), "100000");
  for (const auto& label : {panel.score, panel.scoreUnit, panel.time})
    EXPECT_EQ(label->GetLayout().Lines().size(), 1u) << label->Text();
  EXPECT_THAT(Buttons(), testing::IsEmpty()) << "fingers still play";
  Wait(0.5f);
  EXPECT_THAT(Buttons(), testing::ElementsAre("Leave", "Play again"));
  player.Tap({20, 60}).Finish();
  EXPECT_TRUE(IsOpen());
  Tap("Play again");
  Wait(0.1f);
  EXPECT_FALSE(IsOpen());
  EXPECT_FALSE(panels->loseParticles->IsActive());
  EXPECT_EQ(Controller().GetResult(), Result::InProgress);
  EXPECT_EQ(Controller().GetGame().score, 0);
}

TEST_F(PlayPanelsTest, ItsEndSaysWhyAndCountsOnlyWhatThereIs) {
  app.assets.Get<GameEndText>()->whyLost = "The time is up.";
  Controller().EndGame(Result::Lose);
  Wait(0.5f);
  const Pause& panel = *panels->endGamePanel;
  EXPECT_EQ(panel.endText->text->Text(), "The time is up.");
  EXPECT_TRUE(panel.endText->IsLive());
  EXPECT_FALSE(panel.score->IsLive()) << "there are no points in it";
  EXPECT_TRUE(panel.time->IsLive());
}

TEST_F(PlayPanelsTest, OnePointIsNoPoints) {
  for (const auto& [score, word] : {std::pair(1, "point"), {2, "points"}}) {
    Controller().GetGame().AddScore(score);
    Controller().EndGame(Result::Lose);
    Wait(0.5f);
    const auto labels = panels->endGamePanel->score->Object().Parent()->AllInChildren<Engine::Label>(true);
    EXPECT_EQ(labels.back()->Text(), word);
    Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
    Wait(1);
  }
}

TEST_F(PlayPanelsTest, AWonGameLeadsHome) {
  app.scenes.Declare("Home", [](Engine::Scene&) {});
  app.scenes.SetBuildIndices({"Play", "Home"});
  Controller().WinGame();
  Wait(1);
  EXPECT_TRUE(panels->winParticles->IsActive());
  EXPECT_THAT(Buttons(), testing::ElementsAre("Leave", "Play again"));
  Tap("Leave");
  Wait(0.1f);
  EXPECT_FALSE(panels) << "the play scene is gone";
  EXPECT_EQ(app.clock.timeScale, 1);
}

TEST_F(PlayPanelsTest, ThePanelsFollowTheGame) {
  const auto pauseFromRule = [&] { app.assets.Get<VoidEvent>("Pause")->Invoke(); };
  Controller().WinGame();
  Wait(1);
  pauseFromRule();
  EXPECT_EQ(panels->endGamePanel->title->Text(), "You did it!") << "the end is no pause";
  // A rule starts it again; another one asks for a pause in the same frame.
  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  app.RunFrame();
  EXPECT_FALSE(IsOpen());
  EXPECT_FALSE(panels->winParticles->IsActive());
  Controller().SetEndOfFrameAction(EndOfFrameAction::Restart);
  pauseFromRule();
  app.RunFrame();
  EXPECT_FALSE(IsOpen());
  EXPECT_EQ(Controller().GetState(), RunState::Running);

  // A rule can end it without a winner or a loser, and show an end of its own.
  Controller().EndGame(Result::None);
  Wait(1);
  EXPECT_FALSE(IsOpen());
  player.Tap({390 - 34, 844 - 34}).Finish();
  Wait(0.4f);
  Tap("Start again");
  app.RunFrame();
  EXPECT_EQ(Controller().GetState(), RunState::Running);

  Controller().Stop();
  pauseFromRule();
  EXPECT_FALSE(IsOpen()) << "there is nothing to pause";
}

TEST_F(PlayPanelsTest, AGameThatCannotOpenLeadsHome) {
  Controller().Stop();
  for (const auto& world : std::vector(play.rooms->GetWorlds())) play.rooms->RemoveWorld(world);
  Controller().Play();
  Wait(0.4f);
  EXPECT_TRUE(IsOpen());
  EXPECT_EQ(panels->endGamePanel->endText->text->Text(), "This game could not be opened.");
  EXPECT_THAT(Buttons(), testing::ElementsAre("Leave"));
  EXPECT_FALSE(panels->buttons->IsActive()) << "there is nothing to pause";
}

TEST_F(PlayPanelsTest, TouchesGoThroughWhatFlashesOverTheScreen) {
  int taps = 0;
  auto& button = Engine::Ui(*play.stage->canvas).AddButton("Jump", [&] { ++taps; });
  Engine::Ui(button).At({0.5f, 0.5f}, {});
  Engine::Ui(*play.overlays).AddPanel("Flash").Background(Engine::Color::White);
  app.RunFrame();
  player.Tap(Engine::RectTransform::Of(button.Object())->ScreenCenter()).Finish();
  EXPECT_EQ(taps, 1);
}

TEST_F(PlayPanelsTest, MessagesGoAwayByThemselves) {
  Controller().ShowMessage("Find the key");
  EXPECT_EQ(panels->message->Text(), "Find the key");
  EXPECT_TRUE(panels->messagePanel->IsActive());
  Controller().SetPaused(true);
  Wait(3);
  EXPECT_TRUE(panels->messagePanel->IsActive());
  Controller().SetPaused(false);
  Wait(2.2f);
  EXPECT_FALSE(panels->messagePanel->IsActive());
}

}  // namespace
}  // namespace Kelbo
