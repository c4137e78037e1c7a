#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Label;
}

// The ways into a played game and out of it, and small parts of its last screen.
namespace Kelbo {

class GameEndText;
struct GameToOpen;

// Shows that the app is busy for as long as somebody holds a block.
class ILoadingOverlay {
 public:
  virtual ~ILoadingOverlay() = default;
  virtual std::shared_ptr<void> CreateLoadingBlock(const std::string& text) = 0;
};

namespace PlaymodeController {
// Opens the game in the scene that plays it. Failures are logged; the present
// scene stays then. There may be no overlay.
Engine::Task<> PlayGame(GameToOpen game, Engine::Ref<ILoadingOverlay> overlay);
}  // namespace PlaymodeController

// What surrounds a played game. It stops the run and leads home.
class IGamePlayUI {
 public:
  virtual ~IGamePlayUI() = default;
  virtual void OnExitClicked() = 0;
};

// The panel from which the player leaves.
enum class ExitGameContext { Pause, GameFailed, GameWon, GameStart };

class ExitGame final : public Engine::Component {
 public:
  Engine::Ref<IGamePlayUI> gamePlayUI;

  void Exit(ExitGameContext context);

 private:
  SharedState<GameControllerReference> _gameController;
};

// Shows what the game says at its end.
class GameEndTextUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> text;

  void Show();
  void Hide();

 private:
  SharedState<GameEndText> _textData;
};

}  // namespace Kelbo
