#include "App/QuestGoalPanel.h"

#include <cmath>

#include "App/Map/NodeProvider.h"
#include "Database/Analytics.h"
#include "Database/CurrentGame.h"
#include "Database/NodeFeedback.h"
#include "Database/PlayedGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Animation/Tween.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/RectTweens.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Text/Format.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Runtime/GameController.h"
#include "Widgets/ScreenSounds.h"

namespace Kelbo {

using State = QuestGoalState::State;

template <class T>
static std::shared_ptr<T> Asset() {
  return Engine::App::Current().assets.Get<T>();
}

void QuestGoalPanelPage::OnEnabled() {
  if (particles) particles->SetActive(true);
}

// ---- The quest

void QuestGoalProgress::Reset(std::shared_ptr<Quest> quest) {
  _quest = std::move(quest);
  text->SetText(_quest->name);
  SetProgress(0);
}

void QuestGoalProgress::SetProgress(float progress) {
  progressFill->fillAmount = _quest->target == 0 ? 0 : Engine::Clamp01(progress / _quest->target);
  progressText->SetText(
      Engine::Format("{0}{1}{2}", _quest->prefix, int(std::nearbyint(progress)), _quest->suffix));
}

void QuestGoalProgress::UpdateProgress(const std::shared_ptr<Quest>&) {
  if (!_isUpdateEnabled || !_quest) return;
  const auto played = _playedGames->GetOrCreatePlayedGame(_currentGame->Guid());
  SetProgress(played->GetOrCreateQuestProgress(_quest->guid).progress);
}

// ---- The panel

QuestGoalPanel::QuestGoalPanel()
    : _state(StateOf<QuestGoalState>()),
      _currentGame(StateOf<CurrentGame>()),
      _gameController(StateOf<GameControllerReference>()),
      _exitEvent(Asset<ExitGameContextEvent>()),
      _feedbackManager(Asset<NodeFeedbackManager>()) {}

std::string QuestGoalPanel::NodeName() const {
  const auto node = nodeProvider->GetSelectedNode();
  return node ? node->Flavor() : "";
}

// Most stops on the map ask for nothing but a win.
void QuestGoalPanel::ShowQuest() {
  const auto quest = _currentGame->GetSelectedQuest();
  flavorText->Object().SetActive(quest && !quest->flavour.empty());
  questProgress->Object().SetActive(quest != nullptr);
  if (!quest) return;
  flavorText->SetText(quest->flavour);
  questProgress->Reset(quest);
}

void QuestGoalPanel::TryQuestStart() {
  if (!std::exchange(_state->skipStart, false)) {
    nodeText->SetText(Engine::Format(nodeTitle, nodeProvider->SelectedNodeIndex() + 1));
    ShowQuest();
    ShowPage(defaultPage);
    // The game is seen behind the panel.
    _gameController->Reference()->SetPauseAfterUpdate();
  }
}

void QuestGoalPanel::ShowPage(const Page& page) {
  _state->SetState(page->state);
  if (const auto* analytics = Analytics::Instance()) {
    const int node = nodeProvider->SelectedNodeIndex();
    if (page->state == State::Failed) analytics->EventNodeFailed(node, NodeName());
    if (page->state == State::Won) analytics->EventNodeCompleted(node, NodeName());
  }
  for (const Page& each : pages) each->Object().SetActive(each == page);
  resizablePanel->Object().SetActive(true);
  SetMinimized(false);
}

void QuestGoalPanel::SetMinimized(bool minimized) {
  Engine::Tween::KillAll(*resizablePanel);
  content->SetActive(!minimized);
  // Without a quest there is nothing to follow.
  float height = questProgress->Object().IsActive() ? minimizedPanelHeight : 0;
  if (!minimized) {
    if (contents) Engine::InterfaceSystem::RebuildLayout(contents->Object());
    height = contents ? contents->Height() : defaultPanelHeight;
  }
  Engine::RectTweens::Height(*resizablePanel, height, panelAnimDuration)
      .SetEase(Engine::Ease::OutCubic)
      .SetUnscaled();
  onOpened(!minimized);
}

void QuestGoalPanel::SetGamePaused(bool paused) { _gameController->Reference()->SetPaused(paused); }

void QuestGoalPanel::StartGame() {
  SetMinimized(true);
  SetGamePaused(false);
  questProgress->SetUpdateEnabled();
  if (const auto* analytics = Analytics::Instance())
    analytics->EventNodeStarted(nodeProvider->SelectedNodeIndex(), NodeName());
}

void QuestGoalPanel::RestartGame() {
  SetMinimized(true);
  ShowQuest();
  _state->SetSkipStart(true);
  SetGamePaused(false);
  _gameController->Reference()->StartAgain();
  if (const auto* analytics = Analytics::Instance())
    analytics->EventNodeRestarted(nodeProvider->SelectedNodeIndex(), NodeName());
}

void QuestGoalPanel::NextNode() {
  if (_state->CurrentState() == State::Won) nodeProvider->Advance();
  _currentGame->Open(nodeProvider->GameOf(*nodeProvider->GetSelectedNode()));
  Engine::App::Current().scenes.Load(Scenes::Play).Detach();
}

void QuestGoalPanel::Exit() {
  if (_state->CurrentState() == State::Won) nodeProvider->Advance();
  _exitEvent->Invoke(_state->GetExitGameContext());
}

void QuestGoalPanel::ShowFeedbackForm(bool show) {
  if (feedbackForm)
    feedbackForm->SetActive(show && !_feedbackManager->HasNodeFormShown(nodeProvider->SelectedNodeIndex()));
}

// ---- The player's number

void LevelNumberUI::OnEnabled() { IncrementLevelNumber(0, _playedGames->CurrentNodeIndex() + 1); }

void LevelNumberUI::IncrementLevelNumber(int startNumber, int targetNumber) {
  StartRoutine(Count(startNumber, targetNumber));
}

Engine::Routine LevelNumberUI::Count(int start, int end) {
  co_await Engine::Wait::Seconds(initialDelay);
  Engine::Tween::Scale(levelNumber->Object(), scaleUp, scaleDuration / 2);
  for (int number = start; number <= end; ++number) {
    levelNumber->SetText(std::to_string(number));
    ScreenSounds::Play("Tick");
    co_await Engine::Wait::Seconds(counterDuration / float(end - start + 1));
  }
  Engine::Tween::Scale(levelNumber->Object(), 1, scaleDuration / 2);
}

}  // namespace Kelbo
