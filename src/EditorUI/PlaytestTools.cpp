#include "EditorUI/PlaytestTools.h"

#include "Runtime/GameController.h"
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
  const auto add = [](const Ui& parent, const char* icon, float right, std::function<void()> action) {
    Engine::Button& button = Kit::AddGlassButton(parent, icon, std::move(action));
    Ui(button).At({1, 1}, {-right, -16});
    return &button.Object();
  };
  made._pauseButton = add(whole, "pause", 68, [&made] { made.Pause(); });
  const Ui panel = whole.AddPanel("Paused").Hidden();
  made._panel = &panel.Object();
  add(panel, "play", 68, [&made] { made.ResumePlayback(); });
  add(panel, "forward", 120, [&made] { made.StepForward(); });
  return made;
}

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

void DebugToolsUI::StepForward() {
  _game->SetPauseAfterUpdate();
  _game->SetPaused(false);
}

}  // namespace Kelbo
