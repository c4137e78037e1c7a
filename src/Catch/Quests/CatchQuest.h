#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Currency/Cost.h"
#include "Engine/Interface/Theme.h"
#include "Foundation/StatefulObject.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class Chest;
class DialogueData;

// What has to be done for a quest; each kind measures something else.
class CatchQuestConditionBase : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<CatchQuestConditionBase>& f);

  std::string guid;
  std::shared_ptr<Engine::Sprite> icon;

  virtual std::string GetDescription(float threshold) const = 0;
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
  Engine::HtmlColor mainColor, shadowColor;

  std::string desc() const {
    return descriptionOverride.empty() ? condition->GetDescription(threshold) : descriptionOverride;
  }
};

// Quests that the player accepted together.
class CatchQuestChain : public StatefulObject {
 public:
  static void Describe(Engine::Fields<CatchQuestChain>& f);

  std::string guid;
  std::string title;
  std::vector<std::shared_ptr<CatchQuest>> quests;
  std::string acceptText;
  // When it is offered, and after its last quest; may be none.
  std::shared_ptr<DialogueData> preQuestDialogue, postQuestDialogue;
};

}  // namespace Kelbo
