#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector2.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Image;
class Label;
class SceneObject;
class Shadow;
class Sprite;
class Template;
}  // namespace Engine

namespace Kelbo {

class CancellablePopupData;
class CatchQuest;
class CatchQuestConditionBase;
class CostUI;
class CurrentQuests;
class ICatchQuests;

// How many of one kind are still to be brought.
class QuestSubRequirementUI : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> complete;
  Engine::Ref<Engine::Image> icon;
  Engine::Ref<Engine::Label> quantity;
  void SetData(const std::string& guid, int value);
};

// A place on the screen that quests with these conditions point at.
class CatchQuestUITarget : public Engine::Component {
 public:
  std::vector<std::shared_ptr<CatchQuestConditionBase>> conditions;
  std::shared_ptr<Engine::Template> pointerPrefab;
  Engine::Vector2 pointerOffset;
  float rotation = 0;  // degrees

  bool HasCondition(const std::shared_ptr<CatchQuestConditionBase>& condition) const;
  // For ten seconds, or until this is hidden.
  void ShowPointer();
  void OnDisabled() override;

 private:
  Engine::Routine Point();
  Engine::Ref<Engine::SceneObject> _pointer;
};

// The card of the current quest, with a face for one in progress and one for a
// complete one.
class CatchQuestUI : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> root, inProgress, complete, cancelButton;
  Engine::Ref<Engine::Image> bg;
  Engine::Ref<Engine::Shadow> bgShadow;
  Engine::Ref<Engine::Label> description, progress;
  Engine::Ref<Engine::SceneObject> usedUp;  // shown while what it wants grows back
  Engine::Ref<Engine::Label> completeStateDescription, completeStateProgress;
  Engine::Ref<Engine::Image> icon, chestIcon;
  std::vector<std::shared_ptr<Engine::Sprite>> chestIconsByQuality;
  std::vector<Engine::Ref<CostUI>> rewards;
  bool autoClaim = false;
  float autoClaimDelay = 2;  // seconds
  std::shared_ptr<CancellablePopupData> cancelPopupData;
  Engine::Ref<Engine::SceneObject> questChainHeader;
  Engine::Ref<Engine::Label> questChainText;

  void Claim();
  void OnClickInProgress();
  void TryCancelQuestChain();
  void OnCancelQuestChain();

  void OnCreated() override;
  void OnLateUpdate() override;

 private:
  void ShowInProgress(const ICatchQuests& quests, const CatchQuest& quest) const;
  void ShowRequirements(const ICatchQuests& quests) const;
  void ShowChain(const ICatchQuests& quests) const;
  void ShowUsedUp(const ICatchQuests& quests);
  void ShowComplete(const ICatchQuests& quests, const CatchQuest& quest);

  std::shared_ptr<CurrentQuests> _quests;
  std::vector<QuestSubRequirementUI*> _subRequirementUIs;
  float _untilNextLook = 0;                 // seconds
  Engine::Ref<CatchQuestUITarget> _target;  // to be pointed at when it shows
  double _lastCompleteTime = 0;             // of the game's clock; 0: not seen complete yet
  std::weak_ptr<CatchQuest> _lastAutoshowQuest, _describedQuest;
};

}  // namespace Kelbo
