/*
 * Records how far the player is with quests and chains as lists of guids, one list for each stage.
 * A quest can pass through _paid and _paidChests while its claim is under way and ends in
 * _completed; chains have a list of their own. Procedural quests are entered under the guid of
 * their current hand-out.
 */
#include "Catch/Quests/CatchQuestSave.h"

#include "Catch/Quests/CatchQuest.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void CatchQuestSave::Describe(Engine::Fields<CatchQuestSave>& f) {
  f.Field("_completed", &CatchQuestSave::_completed)
      .Field("_completedChains", &CatchQuestSave::_completedChains)
      .Field("_paid", &CatchQuestSave::_paid)
      .Field("_paidChests", &CatchQuestSave::_paidChests)
      .Field("proceduralIndex", &CatchQuestSave::proceduralIndex)
      .Field("activeQuestChain", &CatchQuestSave::activeQuestChain);
}

bool CatchQuestSave::IsCompleted(const CatchQuest& quest) const { return Contains(_completed, quest.guid()); }
bool CatchQuestSave::IsCompleted(const CatchQuestChain& chain) const {
  return Contains(_completedChains, chain.guid);
}

// Completion replaces the payment marks, which matter only while a claim is unfinished. AddUnique
// keeps a repeated call from entering the guid twice.
void CatchQuestSave::MarkCompleted(const CatchQuest& quest) {
  std::erase(_paid, quest.guid());
  std::erase(_paidChests, quest.guid());
  AddUnique(_completed, quest.guid());
}
void CatchQuestSave::MarkCompleted(const CatchQuestChain& chain) { AddUnique(_completedChains, chain.guid); }

bool CatchQuestSave::IsPaid(const CatchQuest& quest) const { return Contains(_paid, quest.guid()); }
void CatchQuestSave::MarkPaid(const CatchQuest& quest) { AddUnique(_paid, quest.guid()); }

bool CatchQuestSave::IsChestPaid(const CatchQuest& quest) const {
  return Contains(_paidChests, quest.guid());
}
void CatchQuestSave::MarkChestPaid(const CatchQuest& quest) { AddUnique(_paidChests, quest.guid()); }

// Takes the guid of a quest or a chain alike; one that is in none of the lists changes nothing.
void CatchQuestSave::Reset(const std::string& guid) {
  std::erase(_completed, guid);
  std::erase(_completedChains, guid);
  std::erase(_paid, guid);
  std::erase(_paidChests, guid);
}

}  // namespace Kelbo
