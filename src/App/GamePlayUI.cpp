#include "App/GamePlayUI.h"

#include "Engine/Animation/Tween.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"

namespace Kelbo {
namespace {

constexpr float messageSeconds = 2;

template <class T>
std::shared_ptr<T> Asset() {
  return Engine::App::Current().assets.Get<T>();
}

std::string ToMinutes(float seconds) {
  const int whole = int(seconds);
  const std::string rest = std::to_string(whole % 60);
  return std::to_string(whole / 60) + (rest.size() < 2 ? ":0" : ":") + rest;
}

}  // namespace

// ---- Pause

Pause::Pause()
    : _gameController(Asset<GameControllerReference>()),
      _currentGame(Asset<CurrentGame>()),
      _exitEvent(Asset<ExitGameContextEvent>()) {}

void Pause::Open(Context context, std::string text) {
  const bool isPause = context == Context::Pause;
  _context = context;
  Object().SetActive(true);
  pauseBg->SetActive(isPause);
  for (const auto& button : resumeButtons) button->SetActive(isPause);
  replayButton->SetActive(!isPause);
  bgExitButton->SetInteractable(isPause);
  menuButtonRoot->SetActive(isPause);
  title->SetText(std::move(text));
  ShowResults();
  card->transform.SetLocalScale(Engine::Vector3::One * 0.7f);
  Engine::Tween::Scale(*card, 1, 0.3f).SetEase(Engine::Ease::OutBack).SetUnscaled();
}

void Pause::ShowResults() {
  const Game& game = _gameController->Reference()->GetGame();
  results->SetActive(true);
  score->SetText(std::to_string(game.score));
  time->SetText(ToMinutes(game.elapsedTime));
}

void Pause::Close() {
  _context = Context::None;
  Object().SetActive(false);
  pauseBg->SetActive(false);
  _gameController->Reference()->SetPaused(false);
}

void Pause::Show() {
  GameController& controller = *_gameController->Reference();
  if (_context == Context::GameEnd || !controller.IsGameInProgress()) return;
  controller.SetPaused(true);
  endText->Hide();
  Open(Context::Pause, "Paused");
}

void Pause::Continue() {
  Close();
  onResume();
}

void Pause::Restart() {
  Close();
  _gameController->Reference()->SetEndOfFrameAction(EndOfFrameAction::Restart);
  gamePlayUI->OnReplayClicked();
  onRestart();
}

void Pause::Exit() { _exitEvent->Invoke(ExitGameContext::Pause); }

void Pause::OnGameEnd(bool win) {
  Open(Context::GameEnd, win ? "You did it!" : "Oh no!");
  endText->Show();
  if (endText->text->Text().empty()) endText->Hide();
  StartRoutine(RevealButtons(win));
}

void Pause::OnCannotOpen() {
  Open(Context::GameEnd, "Oh no!");
  endText->Object().SetActive(true);
  endText->text->SetText("This game could not be opened.");
  results->SetActive(false);
  replayButton->SetActive(false);
  menuButtonRoot->SetActive(true);
  gamePlayUI->buttons->SetActive(false);
}

Engine::Routine Pause::RevealButtons(bool win) {
  co_await Engine::Wait::RealSeconds(buttonShowDelay);
  // A map of games says itself how it goes on after a win.
  if (!win || _currentGame->isWorldMenuAllowed || !_currentGame->nodeProvider)
    menuButtonRoot->SetActive(true);
}

// ---- GamePlayUI

void GamePlayUI::OnPlay() {
  buttons->SetActive(true);
  if (endGamePanel->GetContext() != Pause::Context::None) endGamePanel->Close();
  OnReplayClicked();
}

void GamePlayUI::ShowWin() { ShowEnd(true); }
void GamePlayUI::ShowFail() { ShowEnd(false); }

void GamePlayUI::ShowEnd(bool win) {
  endGamePanel->OnGameEnd(win);
  (win ? winParticles : loseParticles)->SetActive(true);
}

void GamePlayUI::OnReplayClicked() {
  winParticles->SetActive(false);
  loseParticles->SetActive(false);
}

void GamePlayUI::OnExitClicked() {
  game->Stop();
  Engine::App::Current().scenes.Load(Scenes::TitleSceneIndex).Detach();
}

void GamePlayUI::ShowMessage(const std::string& text) { StartRoutine(FlashMessage(text)); }

Engine::Routine GamePlayUI::FlashMessage(std::string text) {
  message->SetText(std::move(text));
  messagePanel->SetActive(true);
  co_await Engine::Wait::Seconds(messageSeconds);
  messagePanel->SetActive(false);
}

void GamePlayUI::OnUpdate() {
  if (!Engine::App::Current().System<Engine::Input>().WasPressed(Engine::Key::Escape)) return;
  if (endGamePanel->GetContext() == Pause::Context::Pause)
    endGamePanel->Continue();
  else
    endGamePanel->Show();
}

}  // namespace Kelbo
