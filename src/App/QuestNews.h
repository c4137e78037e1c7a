#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Scene/Component.h"

// What a player achieves in games, from the first point to the card's best tier.
namespace Kelbo {

class AchievementTracker;
class CurrentGame;
class PlayedGame;
class PlayedGames;
class GameController;
class GameCollectedScreen;
class Quest;
class TierLibrary;

// Announces quests that are completed, and works out the tier that they open.
class QuestCompletionNotifier final : public Engine::Component {
 public:
  QuestCompletionNotifier();

  Engine::Event<const std::shared_ptr<Quest>&> onQuestCompleted;
  Engine::Event<const std::string&> onQuestGuidCompleted, onTierUnlocked;

  void OnQuestProgressChanged(const std::shared_ptr<Quest>& quest);
  void CheckGameCollected();
  // They are announced again.
  void Forget() { _questsCompleted.clear(); }

  void OnLateUpdate() override;

 private:
  PlayedGame& Record() const;

  std::shared_ptr<PlayedGames> _playedGames;
  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<TierLibrary> _tierLibrary;
  std::vector<std::shared_ptr<Quest>> _questsCompleted, _progressChanged;
};

// Quests ask for points. Those that ask for few of them are judged at a win.
class QuestMeter final : public Engine::Component {
 public:
  QuestMeter();

  Engine::Ref<GameController> controller;
  Engine::Event<const std::shared_ptr<Quest>&> onProgressChanged;
  // With these points, not in an earlier run.
  Engine::Event<const std::shared_ptr<Quest>&> onCompleted;

  void Begin();  // a new run
  void End(bool isWon) { Measure(isWon); }
  // What a run has brought so far. The player may leave it unfinished.
  void Save();

  void OnLateUpdate() override;

 private:
  void Measure(bool isWon);
  std::shared_ptr<PlayedGames> _playedGames;
  std::shared_ptr<CurrentGame> _currentGame;
  int _score = 0;
  bool _isUnsaved = false;
};

// After a run, shows the tier that it opened, and what comes next.
class GameEndNotifications final : public Engine::Component {
 public:
  GameEndNotifications();

  Engine::Ref<GameCollectedScreen> gameCollectedScreen;
  float delay = 0.5f, gameCollectedDuration = 2;

  void Show();
  // For players who have seen it.
  void Skip();

 private:
  Engine::Routine Run(std::string unlockedTier);

  std::shared_ptr<AchievementTracker> _achievementTracker;
  std::shared_ptr<TierLibrary> _tierLibrary;
  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<PlayedGames> _playedGames;
};

// Takes back how far the player came with the current game's quests.
class QuestResetController final : public Engine::Component {
 public:
  Engine::Event<> onQuestsReset;

  void ResetQuests();
};

}  // namespace Kelbo
