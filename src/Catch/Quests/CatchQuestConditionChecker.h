#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Catch/Quests/CatchQuest.h"
#include "Catch/Util/GuidValuePair.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// Measures how far the player is with one quest. Stands on the object of whoever
// hands the quest out, and outlives scenes.
class CatchQuestConditionChecker : public Engine::Component {
 public:
  // Where the progress of persistent conditions is kept.
  static std::string ProgressKey(std::string_view questGuid);
  static std::string SubProgressKey(std::string_view questGuid);

  static CatchQuestConditionChecker& Create(Engine::SceneObject& manager,
                                            const std::shared_ptr<CatchQuest>& quest);
  // Looks up what it needs in the world. Again after each load of a scene.
  void InitChecker();

  const std::shared_ptr<CatchQuest>& quest() const { return _quest; }
  float progress() const { return _progress; }
  float threshold() const { return _threshold; }
  bool conditionMet() const { return _threshold <= _progress; }

  // In each frame; for kinds that measure instead of counting.
  virtual void CheckCondition() {}
  // Where in the world to go; may be none.
  virtual Engine::SceneObject* GetPreviewTransform(const Engine::Vector3&) const { return nullptr; }
  // What to walk to next for it, which changes on the way: what it costs comes first.
  virtual Engine::SceneObject* GetGoal(const Engine::Vector3& player) const {
    return GetPreviewTransform(player);
  }
  // False where the quest cannot be done now.
  virtual bool CheckValidity() const { return true; }

  // Of those that want several things.
  void AddSubProgress(const GuidValuePair& pair);
  const std::vector<GuidValuePair>& GetRequirements() const { return _requirements; }
  std::vector<GuidValuePair> GetRemainingRequirements() const;

 protected:
  // Once the quest is known.
  virtual void Begin() {}
  virtual void FindInWorld() {}

  void SetProgress(float newProgress);
  void AddProgress(float more) { SetProgress(_progress + more); }
  bool SubProgressMeetsRequirements() const;

  std::vector<GuidValuePair> _requirements;

 private:
  void Setup(const std::shared_ptr<CatchQuest>& quest);
  void ReadSubProgress(const std::string& text);

  std::shared_ptr<CatchQuest> _quest;
  float _threshold = 0;
  float _progress = 0;
  std::vector<GuidValuePair> _subProgress;
};

// For the checkers of one kind of condition.
template <class Condition>
class CheckerOf : public CatchQuestConditionChecker {
 protected:
  const Condition& condition() const { return static_cast<const Condition&>(*quest()->condition); }
};

// Joins a kind of condition with its checker, which only its source file knows.
template <class Checker>
class CatchQuestCondition : public CatchQuestConditionBase {
 public:
  CatchQuestConditionChecker& AddChecker(Engine::SceneObject& manager) const override;
};

}  // namespace Kelbo
