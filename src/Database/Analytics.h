#pragma once

#include <string>

#include "Engine/Core/Value.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

// A played game, as its events report it.
struct GameRun {
  int score = 0;
  float unscaledElapsedTime = 0;
  bool isWon = false;
};

// The one sender of analytics events. Their names, parameters and order are what
// reports are built on. Until it is created nothing is sent.
class Analytics : public Singleton<Analytics> {
 public:
  struct Event {
    std::string eventID;
    Engine::Value::Map parameters = {};  // texts, integers and 32-bit reals
  };

  bool shouldLogEvents = false;

  void FireEvent(const Event& event) const;

  // Of the current game.
  void EventGameStarted() const;
  void EventGameRestarted(float unscaledElapsedTime) const;
  void EventGameEnded(const GameRun& run) const;
  // The context: "Pause", "GameFailed", "GameWon" or "GameStart".
  void EventGameExit(const GameRun& run, const std::string& context) const;
  void EventTierUnlocked(const std::string& tierGuid, int tierIndex) const;
  void EventGameOfDayDisplayed() const;
  void EventGameClicked(const std::string& origin) const;

  // Of the map.
  void EventMainSceneDisplayed() const;
  void EventNodeCompleted(int nodeIndex, const std::string& nodeName) const;
  void EventNodeStarted(int nodeIndex, const std::string& nodeName) const;
  void EventNodeFailed(int nodeIndex, const std::string& nodeName) const;
  void EventNodeRestarted(int nodeIndex, const std::string& nodeName) const;
  void EventNodeSkipped(const std::string& gameGuid, const std::string& gameName, int nodeIndex,
                        const std::string& nodeName) const;
  void EventGameUnlocked(const std::string& gameGuid, const std::string& gameName) const;

  // Of the catching game. Amounts are texts as the player sees them.
  void EventLaunchedFromNotification(const std::string& intentKey) const;
  void EventQuestCompleted(const std::string& questGuid, const std::string& questName, int questIndex) const;
  void EventDailyQuestCompleted(const std::string& questGuid, const std::string& questName,
                                int questIndex) const;
  void EventDailyChestClaimed() const;
  void EventDailyMegaChestClaimed() const;
  void EventCargoProcessed(const std::string& coinAmount) const;
  void EventCargoAdClicked(const std::string& coinAmount) const;
  void EventOnboardingStarted() const;
  void EventOnboardingEnded() const;
  void EventMiniGameCompleted(const std::string& gameGuid, const std::string& gameName, int tier,
                              int node) const;
  void EventAdWatched(const std::string& source) const;
  void EventGacha(const std::string& gachaGuid, const std::string& rollType, int level) const;
  void EventRaidLevelComplete(const std::string& raidGuid, const std::string& raidTitle, int level,
                              bool won) const;
  void EventShopItemPurchased(const std::string& itemGuid) const;
  void EventConsumableEffectUsed(const std::string& effectGuid) const;
  void EventAreaUnlocked(const std::string& areaName, int level) const;

 protected:
  void Initialize() override;

 private:
  void FireNodeEvent(const std::string& name, int nodeIndex, const std::string& nodeName) const;
  void FireQuestEvent(const std::string& name, const std::string& questGuid, const std::string& questName,
                      int questIndex) const;

  bool _isEnabled = false;
};

}  // namespace Kelbo
