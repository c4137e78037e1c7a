#pragma once

#include <string>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Ui;
}

// Small helps of those who test their game.
namespace Kelbo {

class FlashText;
class GameController;

// Shows what the game says.
class PlaytestMessage final : public Engine::Component {
 public:
  static PlaytestMessage& AddTo(const Engine::Ui& screen);
  void ShowMessage(const std::string& message);

 private:
  Engine::Ref<FlashText> _flashText;
};

// Stops the game, and lets it go on frame by frame.
class DebugToolsUI final : public Engine::Component {
 public:
  static DebugToolsUI& AddTo(const Engine::Ui& screen, GameController& game);

  void Pause();
  void ResumePlayback();
  void TogglePause();
  void StepForward();
  void SetPanelVisible(bool visible);

 private:
  Engine::Ref<GameController> _game;
  Engine::Ref<Engine::SceneObject> _panel, _pauseButton;
};

}  // namespace Kelbo
