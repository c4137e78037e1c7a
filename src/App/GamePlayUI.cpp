#include "App/GamePlayUI.h"

#include <algorithm>

#include "App/Comments/CommentsUI.h"
#include "App/LevelMenu.h"
#include "App/Map/NodeProvider.h"
#include "Database/CurrentGame.h"
#include "Database/GameDataDbCommon.h"
#include "Editor/WorldGrid.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Events/Events.h"
#include "Foundation/OpenPanels.h"
#include "Foundation/Scenes.h"
#include "RuleSystem/RuleEventBus.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/RoomManager.h"
#include "Storage/GameData.h"
#include "Storage/GameValues.h"
#include "Tables/MenuButtonLibrary.h"
#include "Widgets/MenuButton.h"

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
    : _gameController(StateOf<GameControllerReference>()),
      _currentGame(StateOf<CurrentGame>()),
      _exitEvent(Asset<ExitGameContextEvent>()) {}

void Pause::Open(Context context, std::string text) {
  const bool isPause = context == Context::Pause;
  _context = context;
  cover->SetEnabled(isPause);
  Object().SetActive(true);
  pauseBg->SetActive(isPause);
  for (const auto& button : resumeButtons) button->SetActive(isPause);
  replayButton->SetActive(!isPause);
  retryButton->SetActive(false);
  menuButtonRoot->SetActive(isPause);
  winButtonsRoot->SetActive(false);
  commentsButton->SetActive(HasComments());
  const bool hasWays = isPause && _currentGame->Opened().hasWorldMenu;
  hasWays ? levelMenu->Show() : levelMenu->Hide();
  worldMenu->SetActive(hasWays && HasWorldsBesideLevels());
  title->SetText(std::move(text));
  ShowResults();
  ShowMenuButtons();
  card->transform.SetLocalScale(Engine::Vector3::One * 0.7f);
  Engine::Tween::Scale(*card, 1, 0.3f).SetEase(Engine::Ease::OutBack).SetUnscaled();
}

bool Pause::HasWorldsBesideLevels() const {
  const auto& worlds = _gameController->Reference()->roomManager->GetWorlds();
  return std::ranges::any_of(worlds, [&](const auto& world) {
    const Engine::Vector2Int place = world->Position();
    // No way leads to one that stands apart: it is only for whoever opens it by itself.
    return (place.y != 0 || place.x < 0) && std::ranges::any_of(worlds, [&](const auto& other) {
             return WorldGrid::IsNeighbor(place, other->Position());
           });
  });
}

void Pause::ShowResults() {
  const Game& game = _gameController->Reference()->GetGame();
  results->SetActive(true);
  // Many games have no points.
  score->Object().Parent()->SetActive(game.score != 0);
  score->SetText(std::to_string(game.score));
  scoreUnit->SetText(game.score == 1 ? "point" : "points");
  time->SetText(ToMinutes(game.elapsedTime));
}

// Rules hear of them as events.
void Pause::ShowMenuButtons() {
  const auto& game = _currentGame->GetGameData();
  if (!game || !menuButton) return;
  for (; _menuButtonsRead < game->menuButtons.size(); ++_menuButtonsRead) {
    const auto data = Asset<MenuButtonLibrary>()->GetButtonData(game->menuButtons[_menuButtonsRead]);
    if (!data) continue;
    auto& button = menuButton->Instantiate<MenuButton>(menuButtonRoot.Get());
    button.Initialize(data);
    button.onClicked.Add([this](const std::string& event) {
      _gameController->Reference()->eventBus->AddEvent(event);
      if (_context == Context::Pause) Continue();
    });
    _menuButtons.push_back(&button);
  }
  for (const auto& button : _menuButtons) button->ApplyContext(int(_context));
}

void Pause::Close() {
  _context = Context::None;
  Object().SetActive(false);
  pauseBg->SetActive(false);
}

void Pause::Show() {
  GameController& controller = *_gameController->Reference();
  // Without its button there is no pause, whoever asks for one.
  if (_context == Context::GameEnd || !controller.IsGameInProgress() || !gamePlayUI->buttons->IsActive())
    return;
  endText->Hide();
  Open(Context::Pause, "Paused");
}

void Pause::ShowTooHeavy() {
  // What goes on behind the panel of its end can stop, too.
  if (_context == Context::GameEnd) return gamePlayUI->game->SetPaused(true);
  Open(Context::Pause, "Phew!");
  endText->Object().SetActive(true);
  endText->text->SetText("There is too much in this game for this device.");
}

void Pause::Continue() {
  Close();
  onResume();
}

void Pause::Restart() {
  Close();
  _gameController->Reference()->StartAgain();
  gamePlayUI->OnReplayClicked();
  onRestart();
}

void Pause::Exit() { _exitEvent->Invoke(ExitGameContext::Pause); }

bool Pause::HasComments() const {
  return hasComments && _currentGame->Collection() == "public" && _currentGame->IsLoaded();
}

void Pause::ShowComments() {
  card->SetActive(false);
  pauseBg->SetActive(false);
  const auto comeBack = [this] {
    card->SetActive(true);
    pauseBg->SetActive(_context == Context::Pause);
  };
  comments->Show(_currentGame->GetGameData(), false, comeBack, true);
}

void Pause::ShowCommentsDirect() {
  gamePlayUI->buttons->SetActive(false);
  const auto comeBack = [this] { gamePlayUI->buttons->SetActive(_context == Context::None); };
  comments->Show(_currentGame->GetGameData(), false, comeBack, true);
}

void Pause::OnGameEnd(bool win, std::string text) {
  Open(Context::GameEnd, std::move(text));
  endText->Show();
  if (!win) endText->text->SetText(StateOf<GameEndText>()->OfLoss());
  if (endText->text->Text().empty()) endText->Hide();
  StartRoutine(RevealButtons(win));
}

void Pause::OnCannotOpen(bool canRetry, const std::exception_ptr& failure) {
  Open(Context::GameEnd, "Oh no!");
  endText->Object().SetActive(true);
  endText->text->SetText(GameDataDbCommon::WhyNotOpened(failure, "The game can't get here. Are you online?"));
  results->SetActive(false);
  replayButton->SetActive(false);
  retryButton->SetActive(canRetry);
  commentsButton->SetActive(false);
  menuButtonRoot->SetActive(true);
  gamePlayUI->buttons->SetActive(false);
}

void Pause::Retry() {
  Engine::SceneManager& scenes = Engine::App::Current().scenes;
  scenes.Load(scenes.Active().Path()).Detach();
}

Engine::Routine Pause::RevealButtons(bool win) {
  co_await Engine::Wait::RealSeconds(buttonShowDelay);
  // By now whoever pays has heard of the win.
  const auto* reward = win ? Engine::App::Current().scenes.FindFirst<IWinReward>() : nullptr;
  if (reward) {
    ShowReward(*reward);
    co_return;
  }
  menuButtonRoot->SetActive(true);
  if (_currentGame->Opened().hasWorldMenu) levelMenu->Show();
}

void Pause::ShowReward(const IWinReward& reward) {
  winButtonsRoot->SetActive(true);
  const ThumbnailData icon = reward.Icon();
  for (const auto& image : {rewardIcon, claimIcon}) {
    image->sprite = icon.sprite;
    image->color = icon.color;
    image->Object().SetActive(icon.sprite != nullptr);
  }
  rewardCount->SetText(std::to_string(reward.Amount()));
  rewardCount->Object().SetActive(reward.Amount() > 0);
}

// ---- GamePlayUI

void GamePlayUI::OnPlay() {
  buttons->SetActive(true);
  endGamePanel->directCommentsButton->SetActive(endGamePanel->HasComments());
  if (endGamePanel->GetContext() != Pause::Context::None) endGamePanel->Close();
  OnReplayClicked();
}

void GamePlayUI::ShowWin() {
  ShowEnd(true, "You did it!");
  winParticles->SetActive(true);
}
void GamePlayUI::ShowFail() {
  ShowEnd(false, "Oh no!");
  loseParticles->SetActive(true);
}

void GamePlayUI::ShowEnd(bool win, std::string text) {
  buttons->SetActive(false);  // there is nothing to pause
  if (onEnd.Count() > 0)
    onEnd(win);
  else
    endGamePanel->OnGameEnd(win, std::move(text));
  const auto map = StateOf<CurrentGame>()->Opened().map;
  if (win && map) map->CompleteNode();
}

void GamePlayUI::OnReplayClicked() {
  winParticles->SetActive(false);
  loseParticles->SetActive(false);
}

void GamePlayUI::OnExitClicked() {
  game->Stop();
  Engine::App::Current().scenes.Load(Scenes::TitleSceneIndex).Detach();
}

// What goes on says the same in each frame.
void GamePlayUI::ShowMessage(const std::string& text) {
  _flashing.Stop();
  _flashing = StartRoutine(FlashMessage(text));
}

Engine::Routine GamePlayUI::FlashMessage(std::string text) {
  message->SetText(std::move(text));
  messagePanel->SetActive(true);
  co_await Engine::Wait::Seconds(messageSeconds);
  messagePanel->SetActive(false);
}

void GamePlayUI::OnCreated() {
  OpenPanels::Get().onChanged.Add(*this, [this] { Rest(); });
}

void GamePlayUI::Rest() {
  const bool isCovered = !OpenPanels::Get().IsEmpty();
  if (isCovered ? game->IsRunning() : _isResting) game->SetPaused(_isResting = isCovered);
}

void GamePlayUI::OnUpdate() {
  const bool isPlaying = buttons->IsActive() && endGamePanel->GetContext() == Pause::Context::None;
  // A notice may have come while the game was loading.
  if (isPlaying) Rest();
  screen.Update(isPlaying, !OpenPanels::Get().IsEmpty());
  if (OpenPanels::Get().IsBackFree()) endGamePanel->Show();
}

}  // namespace Kelbo
