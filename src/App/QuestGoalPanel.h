#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"
#include "Foundation/ScriptableReference.h"
#include "Foundation/StatefulObject.h"
#include "Widgets/HomeState.h"

namespace Engine {
class Image;
class Label;
class RectTransform;
}  // namespace Engine

// What frames a game that is played as a stop on the map.
namespace Kelbo {

class CurrentGame;
class PlayedGames;
class ExitGameContextEvent;
class NodeFeedbackManager;
class NodeProvider;
class Quest;
class QuestProgress;

class QuestGoalPanelPage final : public Engine::Component {
 public:
  QuestGoalState::State state = QuestGoalState::State::Start;
  Engine::Ref<Engine::SceneObject> particles;  // optional

  void OnEnabled() override;
};

// How far the player is with the quest.
class QuestGoalProgress final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> text, progressText;
  Engine::Ref<Engine::Image> progressFill;

  void Reset(std::shared_ptr<Quest> quest);
  void SetProgress(float progress);
  void SetUpdateEnabled() { _isUpdateEnabled = true; }
  void UpdateProgress(const std::shared_ptr<Quest>& changed);

 private:
  SharedState<CurrentGame> _currentGame;
  SharedState<PlayedGames> _playedGames;
  std::shared_ptr<Quest> _quest;
  bool _isUpdateEnabled = false;
};

class QuestGoalPanel final : public Engine::Component {
 public:
  using Page = Engine::Ref<QuestGoalPanelPage>;
  QuestGoalPanel();

  std::shared_ptr<NodeProvider> nodeProvider;
  Engine::Ref<Engine::SceneObject> content;
  std::vector<Page> pages;
  Page defaultPage;
  Engine::Ref<Engine::Label> nodeText, flavorText;
  Engine::Ref<QuestGoalProgress> questProgress;
  Engine::Ref<Engine::RectTransform> resizablePanel;
  // How high the open panel is: as this, if it is there.
  Engine::Ref<Engine::RectTransform> contents;
  float defaultPanelHeight = 300, minimizedPanelHeight = 44, panelAnimDuration = 0.2f;
  std::string nodeTitle = "Number {0}";
  Engine::Ref<Engine::SceneObject> feedbackForm;  // optional
  // Whether it covers the game.
  Engine::Event<bool> onOpened;

  void TryQuestStart();
  void ShowPage(const Page& page);
  void SetMinimized(bool minimized);
  void SetGamePaused(bool paused);
  void StartGame();
  void RestartGame();
  void NextNode();
  void Exit();
  void ShowFeedbackForm(bool show);

 private:
  std::string NodeName() const;
  void ShowQuest();

  std::shared_ptr<QuestGoalState> _state;
  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<GameControllerReference> _gameController;
  std::shared_ptr<ExitGameContextEvent> _exitEvent;
  std::shared_ptr<NodeFeedbackManager> _feedbackManager;
};

// Counts up to where the player is on the map.
class LevelNumberUI final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> levelNumber;
  float scaleUp = 1.3f, scaleDuration = 0.4f, counterDuration = 0.6f, initialDelay = 0.3f;

  void IncrementLevelNumber(int startNumber, int targetNumber);
  void OnEnabled() override;

 private:
  Engine::Routine Count(int start, int end);
  SharedState<PlayedGames> _playedGames;
};

}  // namespace Kelbo
