#include "App/PlayedGames.h"

#include <algorithm>

#include "App/Cards/Plome.h"
#include "Database/Analytics.h"
#include "Database/QuestDB.h"
#include "Database/WriteOnlyTransaction.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/CurrentUser.h"
#include "Foundation/PlayedGame.h"
#include "Runtime/Game.h"
#include "Runtime/GameController.h"
#include "Runtime/Inventory.h"
#include "Services/DocumentStore.h"
#include "Tables/TierLibrary.h"

namespace Kelbo {

using Engine::Task;

template <class T>
static std::shared_ptr<T> Shared() {
  return Engine::App::Current().assets.Get<T>();
}

template <class T>
static bool Holds(const std::vector<T>& list, const T& item) {
  return std::ranges::find(list, item) != list.end();
}

// ---- In the cloud

Task<> PlayedGamesStore::Load() {
  const auto player = Shared<CurrentUser>();
  const Task<> signedIn = player->SignedIn();
  co_await signedIn;
  const std::string userId = player->user.guid;
  // A failed load is tried again.
  if (userId != _userId || !_loading.IsSet() || _loading.HasFailed()) {
    if (!_userId.empty() && userId != _userId) player->SetPlayedGames({});
    _userId = userId;
    _loading = Read(userId);
  }
  const Task<> loading = _loading;
  co_await loading;
}

// What was played before the answer came counts, too.
static void Join(PlayedGame& game, const PlayedGame& stored) {
  if (!Shared<TierLibrary>()->IsTierCollected(stored.tier, game.tier)) {
    game.tier = stored.tier;
    game.collectedOn = stored.collectedOn;
  }
  for (const auto& quest : stored.progress) {
    QuestProgress& record = game.GetOrCreateQuestProgress(quest->guid);
    record.progress = std::max(record.progress, quest->progress);
    record.completed = record.completed || quest->completed;
  }
}

Task<> PlayedGamesStore::Read(std::string userId) {
  const auto reading = QuestDB::LoadPlayedGames(userId);
  const std::vector<PlayedGameData> records = co_await reading;
  for (const PlayedGameData& data : records) {
    PlayedGame stored;
    stored.Initialize(data);
    stored.Validate(*Shared<TierLibrary>());
    Join(*Shared<CurrentUser>()->GetOrCreatePlayedGame(data.guid), stored);
  }
}

void PlayedGamesStore::Save(const std::string& gameGuid) {
  // Tools play without a cloud.
  if (Engine::App::Current().FindSystem<Services::DocumentStore>()) Write(gameGuid).Detach();
}

// Never over what is not known yet.
Task<> PlayedGamesStore::Write(std::string gameGuid) {
  const Task<> loading = Load();
  co_await loading;
  PlayedGameData data;
  Shared<CurrentUser>()->GetOrCreatePlayedGame(gameGuid)->WriteTo(data);
  WriteOnlyTransaction batch;
  QuestDB::SavePlayedGame(batch, _userId, data);
  const Task<> writing = batch.CommitAsync();
  co_await writing;
}

// ---- Quests and tiers

QuestCompletionNotifier::QuestCompletionNotifier()
    : _currentUser(Shared<CurrentUser>()),
      _currentGame(Shared<CurrentGame>()),
      _tierLibrary(Shared<TierLibrary>()) {}

void QuestCompletionNotifier::StoreQuestsState() {
  _playedGame = _currentUser->GetOrCreatePlayedGame(_currentGame->Guid());
}

void QuestCompletionNotifier::OnQuestProgressChanged(const std::shared_ptr<Quest>& quest) {
  if (_currentGame->IsQuestSelected(*quest) && !Holds(_questsCompleted, quest) &&
      !Holds(_progressChanged, quest))
    _progressChanged.push_back(quest);
}

void QuestCompletionNotifier::OnLateUpdate() {
  for (const auto& quest : std::exchange(_progressChanged, {})) {
    if (!_playedGame->GetOrCreateQuestProgress(quest->guid).completed) continue;
    _questsCompleted.push_back(quest);
    onQuestCompleted(quest);
    onQuestGuidCompleted(quest->guid);
  }
}

void QuestCompletionNotifier::CheckGameCollected() {
  const int completed = int(
      std::ranges::count_if(_playedGame->progress, [](const auto& progress) { return progress->completed; }));
  const int total = int(_currentGame->Quests().size());
  // Where nothing is asked for, nothing is earned.
  if (total == 0) return;
  int index = 0;
  const TierData& tier = _tierLibrary->GetHighestUnlockableTier(completed, total, index);
  if (tier.guid == _playedGame->tier) return;
  if (!_tierLibrary->IsGameCollected(_playedGame->tier))
    _playedGame->collectedOn = Engine::DateTime::UtcNow();
  _playedGame->tier = tier.guid;
  onTierUnlocked(tier.guid);
  if (const auto* analytics = Analytics::Instance()) analytics->EventTierUnlocked(tier.guid, index);
}

// ---- Points

QuestMeter::QuestMeter() : _currentUser(Shared<CurrentUser>()), _currentGame(Shared<CurrentGame>()) {}

void QuestMeter::Begin() { _score = 0; }

void QuestMeter::OnLateUpdate() {
  if (controller->IsRunning() && controller->GetGame().score != _score) Measure(false);
}

static bool Meets(const Quest& quest, float points, bool isWon) {
  if (quest.condition == QuestCondition::GreaterThanOrEqual) return points >= quest.target;
  return isWon &&
         (quest.condition == QuestCondition::Equal ? points == quest.target : points <= quest.target);
}

void QuestMeter::Measure(bool isWon) {
  const int score = controller->GetGame().score;
  const int gained = score - std::exchange(_score, score);
  const auto played = _currentUser->GetOrCreatePlayedGame(_currentGame->Guid());
  for (const auto& quest : _currentGame->Quests()) {
    if (!_currentGame->IsQuestSelected(*quest)) continue;
    QuestProgress& record = played->GetOrCreateQuestProgress(quest->guid);
    record.progress = quest->isCumulative ? record.progress + float(gained) : float(score);
    record.bestProgress = std::max(record.bestProgress, record.progress);
    // What was done once stays done.
    record.completed = record.completed || Meets(*quest, record.progress, isWon);
    onProgressChanged(quest);
  }
}

// ---- After the run

GameEndNotifications::GameEndNotifications()
    : _achievementTracker(Shared<AchievementTracker>()),
      _tierLibrary(Shared<TierLibrary>()),
      _currentGame(Shared<CurrentGame>()),
      _currentUser(Shared<CurrentUser>()) {}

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
  gameCollectedScreen->Hide();
  if (unlockedTier == _tierLibrary->GetHighestTier().guid) co_return;
  co_await Engine::Wait::Seconds(delay);
  const auto played = _currentUser->GetOrCreatePlayedGame(_currentGame->Guid());
  const TierData& next = _tierLibrary->GetNextLockedTier(played->tier, CountCompletedQuests(),
                                                         int(_currentGame->Quests().size()));
  gameCollectedScreen->ShowNextTier(next.guid);
  co_await Engine::Wait::Seconds(gameCollectedDuration);
  gameCollectedScreen->Hide();
}

}  // namespace Kelbo
