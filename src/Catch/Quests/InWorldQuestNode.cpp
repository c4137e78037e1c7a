#include "Catch/Quests/InWorldQuestNode.h"

#include "Catch/Core/CurrentQuests.h"
#include "Catch/Quests/CatchQuest.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

void InWorldQuestNode::Describe(Engine::Fields<InWorldQuestNode>& f) {
  f.Base<Building>().Field("questChain", &InWorldQuestNode::questChain);
}

CatchState InWorldQuestNode::destinationState() const {
  const auto& quests = StateOf<CurrentQuests>()->quests;
  const bool isRunning = quests && quests->currentQuestChain() == questChain;
  return isRunning ? CatchState::Hub : CatchState::InWorldQuestBegin;
}

}  // namespace Kelbo
