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

enum class CollectionType { Drafts, Public };

// The game that the next play or editor scene opens, and what was loaded of it.
class CurrentGame : public StatefulObject {
 public:
  static void Describe(Engine::Fields<CurrentGame>& f);

  // For tests: opens this game, whatever else is asked for.
  bool useOverride = false;
  std::string overrideGuid;
  CollectionType overrideCollection = CollectionType::Drafts;
  std::string overrideWorld;
  std::string overrideQuest;

  std::string Guid() const { return useOverride ? overrideGuid : _guid; }
  // "drafts", "public" or another collection of games.
  std::string Collection() const;
  // Empty: the game's first world, and no quest.
  std::string SelectedWorld() const { return useOverride ? overrideWorld : _selectedWorld; }
  std::string SelectedQuest() const { return useOverride ? overrideQuest : _selectedQuest; }
  bool IsEmpty() const { return Guid().empty(); }

  // Each of these drops the loaded document.
  void SetGuid(std::string id, std::string collection, std::string selectedWorld, std::string selectedQuest);
  void SetGuid(std::string id, std::string collection);  // keeps world and quest
  std::string GetNewGuid();
  void Clear();

  void SetQuest(std::string selectedWorld, std::string selectedQuest);
  void SetWorld(std::string selectedWorld) { _selectedWorld = std::move(selectedWorld); }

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

  bool isWorldMenuAllowed = false;
  bool isStartingFromFirstLevel = false;
  // The map that the game was opened from, if any.
  std::shared_ptr<NodeProvider> nodeProvider;

 private:
  std::string TutorialFlagID() const { return "tutorial_" + Guid(); }

  std::string _guid;
  std::string _collection;
  std::string _selectedWorld;
  std::string _selectedQuest;
  std::shared_ptr<GameData> _gameData;
  std::vector<std::shared_ptr<Quest>> _quests;
  bool _forceTutorial = false;
};

}  // namespace Kelbo
