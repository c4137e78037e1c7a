/*
 * Runs the beginning and the end of a quest chain offered in the world. The begin panel takes the
 * chain from the current building, shows its words and starts its opening dialogue; accepting
 * passes the chain to the quests object. The end panel plays the closing dialogue and then marks
 * the chain completed. Both finish by changing to the hub state.
 */
#include "Catch/Quests/SideQuestPanels.h"

#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Dialogue/DialogueController.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Quests/CatchQuest.h"
#include "Catch/Quests/InWorldQuestNode.h"
#include "Catch/Util/WorldComponents.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Label.h"

namespace Kelbo {

static Engine::Ref<ICatchQuests> Quests() { return StateOf<CurrentQuests>()->quests; }

void SideQuestBeginPanel::OnEnabled() {
  const auto building = StateOf<CurrentBuilding>()->data;
  // Anything other than a quest node gives null: the title stays blank, the button says OK, and
  // Accept only returns to the hub.
  const auto node = std::dynamic_pointer_cast<InWorldQuestNode>(building);
  _questChain = node ? node->questChain : nullptr;
  title->SetText(_questChain ? _questChain->title : "");
  acceptText->SetText(_questChain ? _questChain->acceptText : "OK");
  // Not on this panel: it has to be stopped by hand, together with its box.
  if (_questChain && _questChain->preQuestDialogue)
    _dialogueCoroutine = CoroutineInstance::Instance()->StartRoutine(
        DialogueController::Instance()->RunDialogue(_questChain->preQuestDialogue));
}

void SideQuestBeginPanel::OnDisabled() {
  _dialogueCoroutine.Stop();
  if (auto* dialogue = DialogueController::Instance()) dialogue->Cancel();
}

void SideQuestBeginPanel::Accept() {
  if (const auto quests = Quests(); quests && _questChain) quests->BeginQuestChain(_questChain);
  _questChain = nullptr;  // a second tap accepts nothing
  CatchFSM::ChangeState(CatchState::Hub);
}

Engine::Routine SideQuestEndPanel::End() {
  const std::shared_ptr<CatchQuestChain> chain = Quests() ? Quests()->endedQuestChain() : nullptr;
  if (chain && chain->postQuestDialogue) {
    const Engine::Routine talk =
        StartRoutine(DialogueController::Instance()->RunDialogue(chain->postQuestDialogue));
    co_await talk;
  }
  // Only after the talk, so a chain whose closing words were cut off stays unmarked here.
  if (chain && Quests()) Quests()->MarkCompleted(chain);
  CatchFSM::ChangeState(CatchState::Hub);
}

}  // namespace Kelbo
