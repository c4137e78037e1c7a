#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"
#include "Foundation/IDataProvider.h"
#include "Runtime/PlayMode.h"
#include "Widgets/PlayedScreen.h"

namespace Engine {
class Button;
class Image;
class Label;
class RichLabel;
class Template;
}  // namespace Engine

// What surrounds a game while it is played.
namespace Kelbo {

class CommentsUI;
class Cover;
class ExitGameContextEvent;
class GameController;
class GamePlayUI;
class CurrentGame;
class LevelMenu;
class MenuButton;

// What a win is worth outside of the game. Whoever pays for it stands in a scene.
class IWinReward {
 public:
  virtual ~IWinReward() = default;
  virtual ThumbnailData Icon() const = 0;
  virtual int Amount() const = 0;  // 0: nothing
};

// The panel of a game that is paused or decided.
class Pause final : public Engine::Component {
 public:
  enum class Context { None, Pause = 1, GameEnd = 2 };
  Pause();

  // ---- Set by the scene
  Engine::Ref<GamePlayUI> gamePlayUI;
  Engine::Ref<Engine::SceneObject> pauseBg;  // shades the game
  // Only while the game can go on.
  std::vector<Engine::Ref<Engine::SceneObject>> resumeButtons;
  Engine::Ref<Engine::SceneObject> replayButton;  // once it cannot
  Engine::Ref<Engine::SceneObject> retryButton;   // if it did not load
  Engine::Ref<Cover> cover;                       // only in a pause: the end of a game goes on behind it
  Engine::Ref<Engine::SceneObject> menuButtonRoot;
  Engine::Ref<Engine::SceneObject> card;
  Engine::Ref<Engine::Label> title;
  Engine::Ref<GameEndTextUI> endText;
  Engine::Ref<Engine::SceneObject> results;  // holds these two
  Engine::Ref<Engine::Label> score, scoreUnit, time;
  Engine::Ref<LevelMenu> levelMenu;
  Engine::Ref<Engine::SceneObject> worldMenu;  // where not all worlds are levels
  // Only of published games; the second one stands over the running game.
  Engine::Ref<Engine::SceneObject> commentsButton, directCommentsButton;
  bool hasComments = true;  // where players have names
  Engine::Ref<CommentsUI> comments;
  std::shared_ptr<Engine::Template> menuButton;  // for those that the game has chosen
  Engine::Ref<Engine::SceneObject> winButtonsRoot;
  Engine::Ref<Engine::Image> rewardIcon, claimIcon;
  Engine::Ref<Engine::Label> rewardCount;
  float buttonShowDelay = 0.8f;  // real seconds, against fingers that still play
  Engine::Event<> onResume, onRestart;

  // Only while there is a run, and not over the panel of its end.
  void Show();
  // By itself, since the game asks too much of the device.
  void ShowTooHeavy();
  void Continue();
  void Restart();
  void Exit();
  // With a picture of the game: in place of the panel, which comes back, or straight from the
  // running game, which goes on afterwards.
  void ShowComments();
  void ShowCommentsDirect();
  bool HasComments() const;
  void OnGameEnd(bool win, std::string text);
  // There is nothing to play. If it did not load, that can be tried again.
  void OnCannotOpen(bool canRetry, const std::exception_ptr& failure = nullptr);
  void Retry();
  void Close();
  Context GetContext() const { return _context; }

 private:
  void Open(Context context, std::string text);
  bool HasWorldsBesideLevels() const;
  void ShowResults();
  void ShowMenuButtons();
  void ShowReward(const IWinReward& reward);
  Engine::Routine RevealButtons(bool win);

  std::shared_ptr<GameControllerReference> _gameController;
  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<ExitGameContextEvent> _exitEvent;
  Context _context = Context::None;
  std::vector<Engine::Ref<MenuButton>> _menuButtons;
  size_t _menuButtonsRead = 0;  // of the game's: it may name some that nobody knows
};

// Shows how the run went, and leads home.
class GamePlayUI final : public Engine::Component, public IGamePlayUI {
 public:
  Engine::Ref<Pause> endGamePanel;
  Engine::Ref<Engine::SceneObject> winParticles, loseParticles;
  Engine::Ref<GameController> game;
  Engine::Ref<Engine::SceneObject> buttons;  // over the running game
  PlayedScreen screen;
  Engine::Ref<Engine::SceneObject> messagePanel;  // hidden while there is none
  Engine::Ref<Engine::RichLabel> message;
  // With whether the game was won. Whoever listens shows its end, in place of the panel.
  Engine::Event<bool> onEnd;

  // A run began, whoever asked for it: nothing of the one before may cover it.
  void OnPlay();
  void ShowWin();
  void ShowFail();
  void ShowMessage(const std::string& text);
  void OnReplayClicked();
  void OnExitClicked() override;

  void OnCreated() override;
  // Escape pauses.
  void OnUpdate() override;

 private:
  void ShowEnd(bool win, std::string text);
  // While anything lies over the game; it goes on when the last of it is gone. One that waits
  // for its player already goes on waiting.
  void Rest();
  Engine::Routine FlashMessage(std::string text);

  Engine::Routine _flashing;
  bool _isResting = false;  // under what lies over it
};

}  // namespace Kelbo
