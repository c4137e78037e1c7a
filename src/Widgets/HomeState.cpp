#include "Widgets/HomeState.h"

#include "Engine/Core/Fields.h"
#include "Foundation/ObjectID.h"
#include "Runtime/PlayMode.h"

namespace Kelbo {

int MainUIPanelData::GetPageForPanel(const std::shared_ptr<ObjectID>& panel, int defaultIndex) const {
  const int* page = _pageStore.Find(panel);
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
  throw Engine::ArgumentError("There is no such state of a quest goal.");
}

}  // namespace Kelbo
