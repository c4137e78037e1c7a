#pragma once

#include <memory>
#include <vector>

#include "Catch/Core/CurrentQuests.h"
#include "Engine/Core/Routine.h"
#include "Foundation/Singleton.h"

namespace Engine {
struct SceneInfo;
}

namespace Kelbo {

class CatchQuestConditionChecker;
class CatchQuestList;
class CatchQuestSave;

// Leads the player from quest to quest: those of a chain that was accepted, else
// those of the world.
class CatchQuestManager : public Singleton<CatchQuestManager>, public ICatchQuests {
 public:
  bool destroyOnReload() const override { return true; }
  // Completes the current quest in the next frame, for whoever tries out the game.
  bool completeCurrentQuest = false;

  QuestState state() const override { return _state; }
  std::shared_ptr<CatchQuest> currentQuest() const override { return _currentQuest; }
  std::shared_ptr<CatchQuestChain> currentQuestChain() const override { return _currentQuestChain; }
  // Null without a quest.
  CatchQuestConditionChecker* currentQuestChecker() const { return _currentQuestChecker.Get(); }

  float progress() const override;
  float threshold() const override;
  std::vector<GuidValuePair> GetRemainingRequirements() const override;
  Engine::SceneObject* GetPreviewTransform() const override;
  Engine::SceneObject* GetGoal() const override;

  void ClaimCurrentQuest() override;
  // Without a reward.
  void ForceSkipQuest() override;
  void BeginQuestChain(const std::shared_ptr<CatchQuestChain>& chain) override;
  void CancelQuestChain() override;
  std::shared_ptr<CatchQuestChain> endedQuestChain() const override { return _endedQuestChain; }
  void MarkCompleted(const std::shared_ptr<CatchQuestChain>& chain) override;
  // Everything from the beginning, for whoever tries out the game.
  void ResetQuests();
  // Through all quests of the world, for whoever has cheats.
  Engine::Routine VerifyQuestChain();

  void OnStart() override { StartRoutine(BeginFirstQuest()); }
  void OnLateUpdate() override;

 protected:
  void Initialize() override;

 private:
  void Setup();
  void GrantStarKey() const;
  void Restart();
  Engine::Routine BeginFirstQuest();
  void OnSceneChanged(const Engine::SceneInfo& scene);

  void StartNextQuest();
  bool TryStart(const std::shared_ptr<CatchQuest>& quest);
  void DropQuest();
  // Says whether it was of the main list.
  bool RemoveFromList(const std::shared_ptr<CatchQuest>& quest);
  void FinishQuestClaim(const std::shared_ptr<CatchQuest>& quest);
  void Report() const;
  void LeaveChain();

  std::shared_ptr<const CatchQuestSave> _save;
  std::shared_ptr<CatchQuestList> _quests;                  // of the world; may be none
  std::vector<std::shared_ptr<CatchQuest>> _currentQuests;  // of it, still to be done
  std::shared_ptr<CatchQuestChain> _currentQuestChain, _endedQuestChain;
  std::shared_ptr<CatchQuest> _currentQuest;
  Engine::Ref<CatchQuestConditionChecker> _currentQuestChecker;
  QuestState _state = QuestState::InProgress;
};

}  // namespace Kelbo
