#pragma once

#include <functional>
#include <string>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Widgets/PlayedScreen.h"

namespace Engine {
class Label;
class Ui;
}  // namespace Engine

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

// How the test ended.
class TestResult final : public Engine::Component {
 public:
  static TestResult& AddTo(const Engine::Ui& testPage, GameController& game, std::function<void()> playAgain);

  bool IsShown() const;
  void OnDisabled() override { Hide(); }
  void OnUpdate() override { _screen.Update(!IsShown()); }

 private:
  void Show(const std::string& result, const std::string& why);
  void Hide();

  Engine::Ref<Engine::SceneObject> _card;
  Engine::Ref<Engine::Label> _result, _why;
  PlayedScreen _screen;
};

}  // namespace Kelbo
