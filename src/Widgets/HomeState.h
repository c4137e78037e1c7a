#pragma once

#include <memory>
#include <string>

#include "Engine/Core/OrderedMap.h"
#include "Foundation/StatefulObject.h"

// What several screens share. All of it stays until the program ends.
namespace Kelbo {

class ObjectID;
enum class ExitGameContext;

// Where the player was in the feed.
class FeedUIData : public StatefulObject {
 public:
  int currentIndex = 0;
  // The GUID of the game there, which may stand elsewhere by now. Empty on the first page: whoever
  // only looks at it sees what comes first.
  std::string game;
  std::string first;  // the GUID of the game that stood on the first page when the player was there
};

// A maker who was sharing a game went to get a name first, and wants to go on there.
class SharingData : public StatefulObject {
 public:
  std::string gameGuid;
  void Reload() override { gameGuid.clear(); }
};

// What the home screen says first, about what happened elsewhere.
class NewsForHome : public StatefulObject {
 public:
  std::string sentence;
  void Reload() override { sentence.clear(); }
};

// Under which the memory of pages knows one; declared where it is new.
std::shared_ptr<ObjectID> PageId(const std::string& name, const std::string& title);

// Which page each panel showed last.
class MainUIPanelData : public StatefulObject {
 public:
  using Pages = Engine::OrderedMap<std::shared_ptr<ObjectID>, int>;

  int GetPageForPanel(const std::shared_ptr<ObjectID>& panel, int defaultIndex) const;
  void SetPageForPanel(const std::shared_ptr<ObjectID>& panel, int index) { _pageStore.Set(panel, index); }
  void Clear() { _pageStore.Clear(); }

 private:
  Pages _pageStore;
};

// Whose profile is to be shown.
class UserProfileData : public StatefulObject {
 public:
  const std::string& UserId() const { return _userId; }
  void SetUserID(std::string userId) { _userId = std::move(userId); }

 private:
  std::string _userId;
};

// How far the player is with the quest of a game.
class QuestGoalState : public StatefulObject {
 public:
  enum class State { Start, Won, Failed };
  static void Describe(Engine::Fields<QuestGoalState>& f);

  bool skipStart = false;

  State CurrentState() const { return _currentState; }
  void SetState(State state) { _currentState = state; }
  void SetSkipStart(bool skip) { skipStart = skip; }
  // What leaving the game now means.
  ExitGameContext GetExitGameContext() const;

 private:
  State _currentState = State::Start;
};

}  // namespace Kelbo
