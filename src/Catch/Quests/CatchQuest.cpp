/*
 * Names the stored fields of quests, quest lists and chains, and carries a chain's state between
 * memory and the save. Load reads that state once, and from then on isActive and isComplete answer
 * from memory, so SetActive and MarkCompleted write both sides together. Which quest comes next is
 * not kept: GetNextQuest works it out from the completed quests in CatchQuestSave.
 */
#include "Catch/Quests/CatchQuest.h"

#include "Catch/Chests/Chest.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Catch/Quests/CatchQuestSave.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void CatchQuestConditionBase::Describe(Engine::Fields<CatchQuestConditionBase>& f) {
  f.Field("guid", &CatchQuestConditionBase::guid).Field("icon", &CatchQuestConditionBase::_icon);
}
void CatchQuest::Describe(Engine::Fields<CatchQuest>& f) {
  f.Field("guid", &CatchQuest::baseGuid)
      .Field("descriptionOverride", &CatchQuest::descriptionOverride)
      .Field("threshold", &CatchQuest::threshold)
      .Field("condition", &CatchQuest::condition)
      .Field("rewards", &CatchQuest::rewards)
      .Field("chest", &CatchQuest::chest)
      .Field("autoShowPreview", &CatchQuest::autoShowPreview)
      .Field("isProcedural", &CatchQuest::isProcedural)
      .Field("mainColor", &CatchQuest::mainColor)
      .Field("shadowColor", &CatchQuest::shadowColor);
}
void CatchQuestList::Describe(Engine::Fields<CatchQuestList>& f) {
  f.Field("quests", &CatchQuestList::quests);
}
void CatchQuestChain::Describe(Engine::Fields<CatchQuestChain>& f) {
  f.Field("guid", &CatchQuestChain::guid)
      .Field("title", &CatchQuestChain::title)
      .Field("quests", &CatchQuestChain::quests)
      .Field("acceptText", &CatchQuestChain::acceptText)
      .Field("preQuestDialogue", &CatchQuestChain::preQuestDialogue)
      .Field("postQuestDialogue", &CatchQuestChain::postQuestDialogue);
}

static std::shared_ptr<const CatchQuestSave> Save() { return SaveLoadController::Get<CatchQuestSave>(); }

// A procedural quest gets a fresh guid here, so completion and progress kept under the previous
// one no longer count for it.
void CatchQuest::CreateProceduralGuid() { _proceduralGuid = Engine::NewGuid(); }

void CatchQuest::Reset() const {
  Save()->Edit()->Reset(baseGuid);
  Engine::App::Current().preferences.Delete(CatchQuestConditionChecker::ProgressKey(baseGuid));
}

void CatchQuestChain::Load() {
  if (_isLoaded) return;
  _isLoaded = true;
  const auto save = Save();
  _isActive = save->activeQuestChain == guid;
  _isComplete = save->IsCompleted(*this);
  // Closes a chain whose quests are all completed but which was not marked itself. A chain without
  // quests counts as complete too.
  if (!_isComplete && !GetNextQuest()) MarkCompleted();
}

// Goes by list order: with A and C completed out of A, B and C, it gives B.
std::shared_ptr<CatchQuest> CatchQuestChain::GetNextQuest() const {
  const auto save = Save();
  for (const auto& quest : quests)
    if (!save->IsCompleted(*quest)) return quest;
  return nullptr;
}

void CatchQuestChain::SetActive(bool active) {
  _isActive = active;
  Save()->Edit()->activeQuestChain = active ? guid : "";
}

void CatchQuestChain::MarkCompleted() {
  _isComplete = true;
  Save()->Edit()->MarkCompleted(*this);
}

// The save must be cleared before Load runs: with the quests still completed there, Load would
// mark the chain complete again. Reload has to precede Load, which returns at once while _isLoaded
// is set.
void CatchQuestChain::Reset() {
  for (const auto& quest : quests) quest->Reset();
  SetActive(false);
  Save()->Edit()->Reset(guid);
  Reload();
  Load();
}

}  // namespace Kelbo
