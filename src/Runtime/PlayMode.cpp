#include "Runtime/PlayMode.h"

#include "Database/Analytics.h"
#include "Database/CurrentGame.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Label.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Storage/GameValues.h"

namespace Kelbo {

// ---- In

Engine::Task<> PlaymodeController::PlayGame(GameToOpen game, Engine::Ref<ILoadingOverlay> overlay) {
  const std::shared_ptr<void> block = overlay ? overlay->CreateLoadingBlock("Loading") : nullptr;
  try {
    StateOf<CurrentGame>()->Open(std::move(game));
    const Engine::Task<> loading = Engine::App::Current().scenes.Load(Scenes::PlayLevel);
    co_await loading;
  } catch (...) {
    Engine::Log::CurrentException();
  }
}

// ---- Out

void ExitGame::Exit(ExitGameContext context) {
  static constexpr const char* names[] = {"Pause", "GameFailed", "GameWon", "GameStart"};
  GameController& controller = *_gameController->Reference();
  Game& game = controller.GetGame();
  if (const auto* analytics = Analytics::Instance())
    analytics->EventGameExit({game.score, game.unscaledElapsedTime, controller.GetResult() == Result::Win},
                             names[size_t(context)]);
  game.SetTimeScale(1);
  // A paused run could not be stopped.
  controller.SetPaused(false);
  gamePlayUI->OnExitClicked();
}

// ---- Its last screen

void GameEndTextUI::Show() {
  Object().SetActive(true);
  text->SetText(_textData->text);
}

void GameEndTextUI::Hide() { Object().SetActive(false); }

}  // namespace Kelbo
