#pragma once

#include <memory>

#include "Catch/Interface/StatePanel.h"
#include "Engine/Core/Routine.h"

namespace Engine {
class Label;
}

// How quests that somebody in the world offers begin and end.
namespace Kelbo {

class CatchQuestChain;

// While somebody tells what it is about, the player can accept.
class SideQuestBeginPanel : public StatePanel {
 public:
  Engine::Ref<Engine::Label> title, acceptText;

  void Accept();
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  std::shared_ptr<CatchQuestChain> _questChain;
  Engine::Routine _dialogueCoroutine;
};

// Nothing but the closing words.
class SideQuestEndPanel : public StatePanel {
 public:
  void OnEnabled() override { StartRoutine(End()); }

 private:
  Engine::Routine End();
};

}  // namespace Kelbo
