#pragma once

#include <string>
#include <vector>

#include "Catch/SaveLoad/SaveObject.h"

namespace Kelbo {

class CatchQuest;
class CatchQuestChain;

// Which quests and chains the player is through with.
class CatchQuestSave : public Editable<CatchQuestSave, SaveObject> {
 public:
  static void Describe(Engine::Fields<CatchQuestSave>& f);

  int proceduralIndex = 0;       // claimed quests that were not of a world's main list
  std::string activeQuestChain;  // guid; empty: none

  bool IsCompleted(const CatchQuest& quest) const;
  bool IsCompleted(const CatchQuestChain& chain) const;
  void MarkCompleted(const CatchQuest& quest);
  void MarkCompleted(const CatchQuestChain& chain);
  // It is still to be completed: its chest waits, or shows what was in it.
  bool IsPaid(const CatchQuest& quest) const;
  void MarkPaid(const CatchQuest& quest);
  bool IsChestPaid(const CatchQuest& quest) const;
  void MarkChestPaid(const CatchQuest& quest);
  void Reset(const std::string& guid);

 private:
  std::vector<std::string> _completed, _completedChains, _paid, _paidChests;
};

}  // namespace Kelbo
