/*
 * Looks up page ids and remembered pages, and translates the state of a quest into what leaving
 * the game means. The ids from `PageId` serve as keys for the page store.
 */
#include "Widgets/HomeState.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Foundation/ObjectID.h"
#include "Runtime/PlayMode.h"

namespace Kelbo {

std::shared_ptr<ObjectID> PageId(const std::string& name, const std::string& title) {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  // A known id is returned unchanged, so `title` counts only at the first declaration.
  if (auto known = assets.Find<ObjectID>(name)) return known;
  return assets.Declare<ObjectID>(name, [&](ObjectID& id) { id.displayName = title; });
}

int MainUIPanelData::GetPageForPanel(const std::shared_ptr<ObjectID>& panel, int defaultIndex) const {
  const int* page = _pageStore.Find(panel);
  // The default is handed back without being stored.
  return page ? *page : defaultIndex;
}

void QuestGoalState::Describe(Engine::Fields<QuestGoalState>& f) {
  f.Field("_currentState", &QuestGoalState::_currentState).Field("skipStart", &QuestGoalState::skipStart);
}

ExitGameContext QuestGoalState::GetExitGameContext() const {
  switch (_currentState) {
    case State::Start:
      return ExitGameContext::GameStart;
    case State::Won:
      return ExitGameContext::GameWon;
    case State::Failed:
      return ExitGameContext::GameFailed;
  }
  // Every named state returns above; only a value outside the enumeration gets here.
  throw Engine::ArgumentError("There is no such state of a quest goal.");
}

}  // namespace Kelbo
