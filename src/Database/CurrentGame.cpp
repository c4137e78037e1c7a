/*
 * Holds which game to open and what was loaded of it. Open stores the request and empties the
 * rest, SetGameData fills it in after loading, and the quest methods then work on that list in
 * memory. With useOverride set, guid, collection, world and quest are answered from the override
 * fields, while the request itself stays stored.
 */
#include "Database/CurrentGame.h"

#include "Database/PlayedGame.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Preferences.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void CurrentGame::Describe(Engine::Fields<CurrentGame>& f) {
  f.Field("useOverride", &CurrentGame::useOverride)
      .Field("overrideGuid", &CurrentGame::overrideGuid)
      .Enum("overrideCollection", &CurrentGame::overrideCollection,
            {{"drafts", CollectionType::Drafts}, {"public", CollectionType::Public}})
      .Field("overrideWorld", &CurrentGame::overrideWorld)
      .Field("overrideQuest", &CurrentGame::overrideQuest);
}

void CurrentGame::Open(GameToOpen game) {
  _opened = std::move(game);
  _gameData = nullptr;
  _quests.clear();
}

GameToOpen CurrentGame::Opened() const {
  if (!useOverride) return _opened;
  // Map and menu still come from the request. startsAtFirstWorld is left at false, which lets
  // overrideWorld count.
  return {overrideGuid, Collection(), overrideWorld, overrideQuest, _opened.map, _opened.hasWorldMenu};
}

const std::string& CurrentGame::Collection() const {
  // Static, because the method returns a reference.
  static const std::string drafts = "drafts", published = "public";
  if (!useOverride) return _opened.collection;
  return overrideCollection == CollectionType::Public ? published : drafts;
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
  // A forced tutorial wins over the stored flag, which stays as it was. The flag is kept per game,
  // and its key follows the override.
  return !_forceTutorial && Engine::App::Current().preferences.GetInt(TutorialFlagID()) == 1;
}

}  // namespace Kelbo
