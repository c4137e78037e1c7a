#include "Foundation/CurrentGame.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Preferences.h"
#include "Foundation/Collections.h"
#include "Foundation/PlayedGame.h"

namespace Kelbo {

void CurrentGame::Open(GameToOpen game) {
  _opened = std::move(game);
  _gameData = nullptr;
  _quests.clear();
}

void CurrentGame::SetGameData(std::shared_ptr<GameData> data, std::vector<std::shared_ptr<Quest>> quests) {
  _gameData = std::move(data);
  _quests = std::move(quests);
}

std::shared_ptr<Quest> CurrentGame::GetQuest(std::string_view guid) const {
  return Find(_quests, [&](const auto& quest) { return quest->guid == guid; });
}

bool CurrentGame::IsQuestSelected(const Quest& quest) const {
  return _opened.quest.empty() || quest.guid == _opened.quest;
}

void CurrentGame::SetCompletedTutorial(bool tutorialComplete) const {
  Engine::App::Current().preferences.SetInt(TutorialFlagID(), tutorialComplete);
}

bool CurrentGame::HasCompletedTutorial() const {
  return Engine::App::Current().preferences.GetInt(TutorialFlagID()) == 1;
}

}  // namespace Kelbo
