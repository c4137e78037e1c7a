/*
 * Gives someone testing a game a short message, a pause with single steps and a card with the
 * result. Each AddTo builds the widgets and returns the component that drives them. The pause
 * tools act on the GameController, and whether their panel is visible doubles as the record of
 * being paused. The card instead waits for the game's own events.
 */
#include "EditorUI/PlaytestTools.h"

#include "Engine/Interface/Label.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/GameController.h"
#include "Storage/GameValues.h"
#include "Widgets/Effects.h"
#include "Widgets/Kit.h"

namespace Kelbo {

using Engine::Ui;

PlaytestMessage& PlaytestMessage::AddTo(const Ui& screen) {
  FlashText& text = FlashText::AddTo(screen);
  auto& made = text.Object().AddComponent<PlaytestMessage>();
  made._flashText = &text;
  return made;
}

void PlaytestMessage::ShowMessage(const std::string& message) {
  constexpr float seconds = 2;
  _flashText->Show(message, seconds);
}

DebugToolsUI& DebugToolsUI::AddTo(const Ui& screen, GameController& game) {
  const Ui whole = screen.AddPanel("Frame by frame");
  auto& made = whole.Get<DebugToolsUI>();
  made._game = &game;
  // One below the other: on an upright phone, what a game counts stands beside them.
  const auto add = [](const Ui& parent, const char* icon, float top, std::function<void()> action) {
    Engine::Button& button = Kit::AddGlassButton(parent, icon, std::move(action));
    // Pause and play are both 16 from the edge, so one stands where the other was when they swap;
    // forward sits 52 further on.
    Ui(button).At({1, 1}, {-68, -top});
    return &button.Object();
  };
  made._pauseButton = add(whole, "pause", 16, [&made] { made.Pause(); });
  const Ui panel = whole.AddPanel("Paused").Hidden();
  made._panel = &panel.Object();
  add(panel, "play", 16, [&made] { made.ResumePlayback(); });
  add(panel, "forward", 68, [&made] { made.StepForward(); });
  return made;
}

// Shows exactly one of the two. TogglePause goes by the panel, so calling this alone changes what
// the next toggle does without touching the game.
void DebugToolsUI::SetPanelVisible(bool visible) {
  _panel->SetActive(visible);
  _pauseButton->SetActive(!visible);
}

void DebugToolsUI::Pause() {
  if (!_game->IsGameInProgress()) return;
  _game->SetPaused(true);
  SetPanelVisible(true);
}

void DebugToolsUI::ResumePlayback() {
  SetPanelVisible(false);
  _game->SetPaused(false);
}

void DebugToolsUI::TogglePause() { _panel->IsActive() ? ResumePlayback() : Pause(); }

// The stop is asked for before the game is let go, so the request is in place when the next update
// runs. The panel stays up, and TogglePause still resumes.
void DebugToolsUI::StepForward() {
  _game->SetPauseAfterUpdate();
  _game->SetPaused(false);
}

// ---- Its end

TestResult& TestResult::AddTo(const Ui& testPage, GameController& game, std::function<void()> playAgain) {
  const auto& look = Engine::InterfaceTheme::Get();
  const Ui card = testPage.AddColumn().Named("Result").Padding(16).Spacing(12);
  card.Background(look.surface, look.surfaceRadius).Width(260).FitContents().At({0.5f, 0.75f}).Hidden();
  // The component sits on the page because the card is inactive while hidden, and OnUpdate has to
  // run then too.
  auto& made = testPage.Get<TestResult>();
  made._card = &card.Object();
  made._result = &card.AddTitle("");
  made._why = &card.AddText("");
  for (const auto& text : {made._result, made._why}) text->SetAlign(Engine::TextAlign::Center);
  card.AddButton("play", "Play again", std::move(playAgain), Engine::ButtonLook::Play);
  made._screen.stage = game.stage;
  made._screen.cards = {made._card};
  // Fetched once, but its text is read only when the game ends. Play again does not hide the card
  // itself; the game's onPlay does.
  const auto said = StateOf<GameEndText>();
  game.onPlay.Add(made, [&made] { made.Hide(); });
  game.onGameWon.Add(made, [&made, said] { made.Show("You did it!", said->text); });
  game.onGameLost.Add(made, [&made, said] { made.Show("Oh no!", said->OfLoss()); });
  game.onStartFailed.Add(made, [&made] { made.Show("Oh no!", "This game could not start."); });
  return made;
}

bool TestResult::IsShown() const { return _card->IsActive(); }

void TestResult::Show(const std::string& result, const std::string& why) {
  _result->SetText(result);
  _why->SetText(why);
  // Without a reason the label goes too, so it leaves no gap.
  _why->Object().SetActive(!why.empty());
  _card->SetActive(true);
}

void TestResult::Hide() { _card->SetActive(false); }

}  // namespace Kelbo
