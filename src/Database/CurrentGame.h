#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Foundation/StatefulObject.h"

namespace Kelbo {

class NodeProvider;
class Quest;
struct GameData;

// Which game a scene opens, and how.
struct GameToOpen {
  std::string guid;
  std::string collection = "drafts";  // or "public", or another collection of games
  std::string world;                  // empty: the game's first
  std::string quest;                  // empty: all count
  // The map that the game is opened from, if any.
  std::shared_ptr<NodeProvider> map;
  bool hasWorldMenu = false;
  // Whatever world is named.
  bool startsAtFirstWorld = false;
};

enum class CollectionType { Drafts, Public };

// The game that the next play or editor scene opens, and what was loaded of it.
class CurrentGame : public StatefulObject {
 public:
  static void Describe(Engine::Fields<CurrentGame>& f);

  // For developers: opens this game, whatever else is asked for.
  bool useOverride = false;
  std::string overrideGuid;
  CollectionType overrideCollection = CollectionType::Drafts;
  std::string overrideWorld;
  std::string overrideQuest;

  // Nothing is left of the game before.
  void Open(GameToOpen game);
  GameToOpen Opened() const;

  const std::string& Guid() const { return useOverride ? overrideGuid : _opened.guid; }
  const std::string& Collection() const;
  bool IsEmpty() const { return Guid().empty(); }

  // Null until the game is loaded.
  const std::shared_ptr<GameData>& GetGameData() const { return _gameData; }
  bool IsLoaded() const { return _gameData != nullptr; }
  void SetGameData(std::shared_ptr<GameData> data, std::vector<std::shared_ptr<Quest>> quests);

  const std::vector<std::shared_ptr<Quest>>& Quests() const { return _quests; }
  // Null where there is none.
  std::shared_ptr<Quest> GetQuest(std::string_view guid) const;
  std::shared_ptr<Quest> GetSelectedQuest() const { return GetQuest(SelectedQuest()); }
  // Every quest counts while none is selected.
  bool IsQuestSelected(const Quest& quest) const;
  void AddQuest(std::shared_ptr<Quest> quest) { _quests.push_back(std::move(quest)); }
  void DeleteQuest(std::string_view guid);

  // Remembered on this device.
  void SetCompletedTutorial(bool tutorialComplete) const;
  bool HasCompletedTutorial() const;
  // Shows the tutorial once more, until the next game is loaded.
  void SetForceTutorial(bool force) { _forceTutorial = force; }

 private:
  const std::string& SelectedQuest() const { return useOverride ? overrideQuest : _opened.quest; }
  std::string TutorialFlagID() const { return "tutorial_" + Guid(); }

  GameToOpen _opened;
  std::shared_ptr<GameData> _gameData;
  std::vector<std::shared_ptr<Quest>> _quests;
  bool _forceTutorial = false;
};

}  // namespace Kelbo
