#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class SceneObject;
class Sprite;
}  // namespace Engine

namespace Kelbo {

class CatchQuestConditionChecker;
class CatchQuestSave;
class Chest;
class DialogueData;

// What has to be done for a quest; each kind measures something else, with a checker
// of its own.
class CatchQuestConditionBase : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<CatchQuestConditionBase>& f);

  std::string guid;

  virtual std::string GetDescription(float threshold) const = 0;
  virtual std::shared_ptr<Engine::Sprite> icon() const { return _icon; }
  // What counts events remembers how many there were.
  virtual bool persistent() const { return false; }
  // False where the player can reach nothing that counts, in the world where he is.
  virtual bool isPossibleHere() const { return true; }
  virtual CatchQuestConditionChecker& AddChecker(Engine::SceneObject& manager) const = 0;

 protected:
  std::shared_ptr<Engine::Sprite> _icon;
};

class CatchQuest : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<CatchQuest>& f);

  std::string baseGuid;
  std::string descriptionOverride;
  float threshold = 1;  // the progress that completes it
  std::shared_ptr<CatchQuestConditionBase> condition;
  std::vector<Cost> rewards;
  std::shared_ptr<Chest> chest;  // may be none
  bool autoShowPreview = false;  // shows by itself, once, where to go
  bool isProcedural = false;     // counts as a new quest each time it is handed out
  Engine::HtmlColor mainColor, shadowColor;

  // The one under which its progress is kept.
  const std::string& guid() const { return isProcedural ? _proceduralGuid : baseGuid; }
  void CreateProceduralGuid();
  void SetProceduralGuid(std::string newGuid) { _proceduralGuid = std::move(newGuid); }
  void ClearProceduralGuid() { _proceduralGuid.clear(); }

  std::string desc() const {
    return descriptionOverride.empty() ? condition->GetDescription(threshold) : descriptionOverride;
  }
  // Forgets what the player has done for it.
  void Reset() const;

 private:
  std::string _proceduralGuid;
};

// In the order in which they are offered.
class CatchQuestList : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<CatchQuestList>& f);
  std::vector<std::shared_ptr<CatchQuest>> quests;
};

// Quests that the player accepts together.
class CatchQuestChain : public StatefulObject {
 public:
  static void Describe(Engine::Fields<CatchQuestChain>& f);

  std::string guid;
  std::string title;
  std::vector<std::shared_ptr<CatchQuest>> quests;
  std::string acceptText;
  // When it is offered, and after its last quest; may be none.
  std::shared_ptr<DialogueData> preQuestDialogue, postQuestDialogue;

  bool isActive() const { return _isActive; }
  bool isComplete() const { return _isComplete; }

  // Once in each run.
  void Load();
  // Null where none is left.
  std::shared_ptr<CatchQuest> GetNextQuest() const;
  void SetActive(bool active);
  void MarkCompleted();
  void Reset();
  void Reload() override { _isLoaded = _isActive = _isComplete = false; }

 private:
  bool _isLoaded = false, _isActive = false, _isComplete = false;
};

}  // namespace Kelbo
