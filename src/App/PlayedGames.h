#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

// What a player achieves in games, from the first point to the card's best tier.
namespace Kelbo {

class AchievementTracker;
class CurrentGame;
class CurrentUser;
class GameController;
class GameCollectedScreen;
class PlayedGame;
class Quest;
class TierLibrary;

// Keeps the player's records of games in the cloud.
class PlayedGamesStore final : public StatefulObject {
 public:
  // Once for each player.
  Engine::Task<> Load();
  void Save(const std::string& gameGuid);

 private:
  Engine::Task<> Read(std::string userId);
  Engine::Task<> Write(std::string gameGuid);
  std::string _userId;
  Engine::Task<> _loading;
};

// Announces quests that are completed, and works out the tier that they open.
class QuestCompletionNotifier final : public Engine::Component {
 public:
  QuestCompletionNotifier();

  Engine::Event<const std::shared_ptr<Quest>&> onQuestCompleted;
  Engine::Event<const std::string&> onQuestGuidCompleted, onTierUnlocked;

  void StoreQuestsState();
  void OnQuestProgressChanged(const std::shared_ptr<Quest>& quest);
  void CheckGameCollected();

  void OnLateUpdate() override;

 private:
  std::shared_ptr<CurrentUser> _currentUser;
  std::shared_ptr<CurrentGame> _currentGame;
  std::shared_ptr<TierLibrary> _tierLibrary;
  std::vector<std::shared_ptr<Quest>> _questsCompleted, _progressChanged;
  std::shared_ptr<PlayedGame> _playedGame;
};

// Quests ask for points. Those that ask for few of them are judged at a win.
class QuestMeter final : public Engine::Component {
 public:
  QuestMeter();

  Engine::Ref<GameController> controller;
  Engine::Event<const std::shared_ptr<Quest>&> onProgressChanged;

  void Begin();  // a new run
  void End(bool isWon) { Measure(isWon); }

  void OnLateUpdate() override;

 private:
  void Measure(bool isWon);
  std::shared_ptr<CurrentUser> _currentUser;
  std::shared_ptr<CurrentGame> _currentGame;
  int _score = 0;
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
  std::shared_ptr<CurrentUser> _currentUser;
};

}  // namespace Kelbo
