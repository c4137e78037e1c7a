#include "App/QuestNews.h"

#include <algorithm>

#include "App/Cards/Plome.h"
#include "Database/Analytics.h"
#include "Database/CurrentGame.h"
#include "Database/PlayedGame.h"
#include "Database/PlayedGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/Inventory.h"
#include "Tables/TierLibrary.h"

namespace Kelbo {

template <class T>
static std::shared_ptr<T> Shared() {
  return Engine::App::Current().assets.Get<T>();
}

template <class T>
static bool Holds(const std::vector<T>& list, const T& item) {
  return std::ranges::find(list, item) != list.end();
}

// ---- Quests and tiers

QuestCompletionNotifier::QuestCompletionNotifier()
    : _playedGames(Shared<PlayedGames>()),
      _currentGame(Shared<CurrentGame>()),
      _tierLibrary(Shared<TierLibrary>()) {}

PlayedGame& QuestCompletionNotifier::Record() const {
  return *_playedGames->GetOrCreatePlayedGame(_currentGame->Guid());
}

void QuestCompletionNotifier::OnQuestProgressChanged(const std::shared_ptr<Quest>& quest) {
  if (_currentGame->IsQuestSelected(*quest) && !Holds(_questsCompleted, quest) &&
      !Holds(_progressChanged, quest))
    _progressChanged.push_back(quest);
}

void QuestCompletionNotifier::OnLateUpdate() {
  for (const auto& quest : std::exchange(_progressChanged, {})) {
    if (!Record().GetOrCreateQuestProgress(quest->guid).completed) continue;
    _questsCompleted.push_back(quest);
    onQuestCompleted(quest);
    onQuestGuidCompleted(quest->guid);
  }
}

void QuestCompletionNotifier::CheckGameCollected() {
  PlayedGame& played = Record();
  const int completed = CountCompletedQuests();
  const int total = int(_currentGame->Quests().size());
  // Where nothing is asked for, nothing is earned.
  if (total == 0) return;
  int index = 0;
  const TierData& tier = _tierLibrary->GetHighestUnlockableTier(completed, total, index);
  // What was reached stays, also when its maker asks for more by now.
  if (tier.guid == played.tier || _tierLibrary->IsTierCollected(tier.guid, played.tier)) return;
  if (!_tierLibrary->IsGameCollected(played.tier)) played.collectedOn = Engine::DateTime::UtcNow();
  played.tier = tier.guid;
  onTierUnlocked(tier.guid);
  if (const auto* analytics = Analytics::Instance()) analytics->EventTierUnlocked(tier.guid, index);
}

// ---- Points

QuestMeter::QuestMeter() : _playedGames(Shared<PlayedGames>()), _currentGame(Shared<CurrentGame>()) {}

void QuestMeter::Begin() { _score = 0; }

void QuestMeter::OnLateUpdate() {
  // Who has lost earns nothing more, whatever pushes him on.
  if (controller->IsRunning() && controller->GetResult() != Result::Lose &&
      controller->GetGame().score != _score)
    Measure(false);
}

static bool Meets(const Quest& quest, float points, bool isWon) {
  if (quest.condition == QuestCondition::GreaterThanOrEqual) return points >= quest.target;
  return isWon &&
         (quest.condition == QuestCondition::Equal ? points == quest.target : points <= quest.target);
}

void QuestMeter::Measure(bool isWon) {
  const int score = controller->GetGame().score;
  const int gained = score - std::exchange(_score, score);
  const auto played = _playedGames->GetOrCreatePlayedGame(_currentGame->Guid());
  for (const auto& quest : _currentGame->Quests()) {
    if (!_currentGame->IsQuestSelected(*quest)) continue;
    QuestProgress& record = played->GetOrCreateQuestProgress(quest->guid);
    record.progress = quest->isCumulative ? record.progress + float(gained) : float(score);
    record.bestProgress = std::max(record.bestProgress, record.progress);
    // What was done once stays done.
    const bool wasCompleted = record.completed;
    record.completed = wasCompleted || Meets(*quest, record.progress, isWon);
    _isUnsaved = true;
    onProgressChanged(quest);
    if (record.completed && !wasCompleted) onCompleted(quest);
  }
}

void QuestMeter::Save() {
  if (std::exchange(_isUnsaved, false)) _playedGames->Save(_currentGame->Guid());
}

// ---- After the run

GameEndNotifications::GameEndNotifications()
    : _achievementTracker(Shared<AchievementTracker>()),
      _tierLibrary(Shared<TierLibrary>()),
      _currentGame(Shared<CurrentGame>()),
      _playedGames(Shared<PlayedGames>()) {}

void GameEndNotifications::Show() { StartRoutine(Run(_achievementTracker->UnlockedTier())); }

void GameEndNotifications::Skip() {
  StopRoutines();
  gameCollectedScreen->Hide();
}

Engine::Routine GameEndNotifications::Run(std::string unlockedTier) {
  co_await Engine::Wait::Seconds(delay);
  if (unlockedTier.empty()) co_return;
  gameCollectedScreen->ShowUnlockedTier(unlockedTier);
  co_await Engine::Wait::Seconds(gameCollectedDuration);
  if (unlockedTier != _tierLibrary->GetHighestTier().guid) {
    // At once: whoever reached for a button of the panel behind it would touch this instead.
    const auto played = _playedGames->GetOrCreatePlayedGame(_currentGame->Guid());
    const TierData& next = _tierLibrary->GetNextLockedTier(played->tier, CountCompletedQuests(),
                                                           int(_currentGame->Quests().size()));
    gameCollectedScreen->ShowNextTier(next.guid);
    co_await Engine::Wait::Seconds(gameCollectedDuration);
  }
  gameCollectedScreen->Hide();
}

// ---- Once more

void QuestResetController::ResetQuests() {
  const auto game = Shared<CurrentGame>();
  const auto played = Shared<PlayedGames>();
  std::vector<std::string> guids;
  for (const auto& quest : game->Quests()) guids.push_back(quest->guid);
  played->GetOrCreatePlayedGame(game->Guid())->ResetProgress(guids);
  played->SaveAnew(game->Guid());
  onQuestsReset();
}

}  // namespace Kelbo
