#pragma once

#include <memory>
#include <vector>

#include "Catch/Util/GuidValuePair.h"
#include "Engine/Core/Ref.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class CatchQuest;
class CatchQuestChain;

// What the screens ask of whoever leads the player from quest to quest.
class ICatchQuests {
 public:
  enum class QuestState { InProgress, Complete };

  virtual ~ICatchQuests() = default;
  virtual QuestState state() const = 0;
  // Null where there is none.
  virtual std::shared_ptr<CatchQuest> currentQuest() const = 0;
  virtual std::shared_ptr<CatchQuestChain> currentQuestChain() const = 0;

  // These are about the current quest.
  virtual float progress() const = 0;
  virtual float threshold() const = 0;
  // What is still to be brought; empty for most quests.
  virtual std::vector<GuidValuePair> GetRemainingRequirements() const = 0;
  // Where in the world to go; may be none.
  virtual Engine::SceneObject* GetPreviewTransform() const = 0;
  // What to walk to next for it; none where it is done on a screen.
  virtual Engine::SceneObject* GetGoal() const = 0;

  virtual void ClaimCurrentQuest() = 0;
  virtual void ForceSkipQuest() = 0;

  // Chains are begun where they are offered, and completed after their closing words.
  virtual void BeginQuestChain(const std::shared_ptr<CatchQuestChain>& chain) = 0;
  virtual void CancelQuestChain() = 0;
  // Whose last quest was just claimed; null where nobody remembers.
  virtual std::shared_ptr<CatchQuestChain> endedQuestChain() const = 0;
  virtual void MarkCompleted(const std::shared_ptr<CatchQuestChain>& chain) = 0;
};

// Where they find each other: the quests set themselves here when they begin.
class CurrentQuests : public StatefulObject {
 public:
  Engine::Ref<ICatchQuests> quests;

  void Reload() override { quests = nullptr; }
};

}  // namespace Kelbo
