#include "Foundation/CurrentGame.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Preferences.h"
#include "Foundation/Collections.h"
#include "Foundation/PlayedGame.h"

namespace Kelbo {

void CurrentGame::Describe(Engine::Fields<CurrentGame>& f) {
  f.Field("useOverride", &CurrentGame::useOverride)
      .Field("overrideGuid", &CurrentGame::overrideGuid)
      .Enum("overrideCollection", &CurrentGame::overrideCollection,
            {{"drafts", CollectionType::Drafts}, {"public", CollectionType::Public}})
      .Field("overrideWorld", &CurrentGame::overrideWorld)
      .Field("overrideQuest", &CurrentGame::overrideQuest);
}

std::string CurrentGame::Collection() const {
  if (!useOverride) return _collection;
  return overrideCollection == CollectionType::Public ? "public" : "drafts";
}

void CurrentGame::SetGuid(std::string id, std::string collection, std::string selectedWorld,
                          std::string selectedQuest) {
  SetGuid(std::move(id), std::move(collection));
  SetQuest(std::move(selectedWorld), std::move(selectedQuest));
}

void CurrentGame::SetGuid(std::string id, std::string collection) {
  _guid = std::move(id);
  _collection = std::move(collection);
  _gameData = nullptr;
}

std::string CurrentGame::GetNewGuid() {
  SetGuid(Engine::NewGuid(), _collection);
  return _guid;
}

void CurrentGame::Clear() { SetGuid("", _collection); }

void CurrentGame::SetQuest(std::string selectedWorld, std::string selectedQuest) {
  _selectedWorld = std::move(selectedWorld);
  _selectedQuest = std::move(selectedQuest);
}

void CurrentGame::SetGameData(std::shared_ptr<GameData> data, std::vector<std::shared_ptr<Quest>> quests) {
  _gameData = std::move(data);
  _quests = std::move(quests);
  _forceTutorial = false;
}

std::shared_ptr<Quest> CurrentGame::GetQuest(std::string_view guid) const {
  return Find(_quests, [&](const auto& quest) { return quest->guid == guid; });
}

bool CurrentGame::IsQuestSelected(const Quest& quest) const {
  return SelectedQuest().empty() || quest.guid == SelectedQuest();
}

void CurrentGame::DeleteQuest(std::string_view guid) {
  std::erase_if(_quests, [&](const auto& quest) { return quest->guid == guid; });
}

void CurrentGame::SetCompletedTutorial(bool tutorialComplete) const {
  Engine::App::Current().preferences.SetInt(TutorialFlagID(), tutorialComplete);
}

bool CurrentGame::HasCompletedTutorial() const {
  return !_forceTutorial && Engine::App::Current().preferences.GetInt(TutorialFlagID()) == 1;
}

}  // namespace Kelbo
