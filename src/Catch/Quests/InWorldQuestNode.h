#pragma once

#include "Catch/Buildings/Building.h"

namespace Kelbo {

class CatchQuestChain;

// Somebody in the world who offers quests.
class InWorldQuestNode : public Building {
 public:
  static void Describe(Engine::Fields<InWorldQuestNode>& f);

  std::shared_ptr<CatchQuestChain> questChain;

  // Nothing more to say while the player is at it.
  CatchState destinationState() const override;
};

}  // namespace Kelbo
