#include "Catch/Quests/CatchQuest.h"

#include "Catch/Chests/Chest.h"
#include "Catch/Dialogue/DialogueData.h"
#include "Engine/Rendering/Sprite.h"

namespace Kelbo {

void CatchQuestConditionBase::Describe(Engine::Fields<CatchQuestConditionBase>& f) {
  f.Field("guid", &CatchQuestConditionBase::guid).Field("icon", &CatchQuestConditionBase::icon);
}
void CatchQuest::Describe(Engine::Fields<CatchQuest>& f) {
  f.Field("guid", &CatchQuest::baseGuid)
      .Field("descriptionOverride", &CatchQuest::descriptionOverride)
      .Field("threshold", &CatchQuest::threshold)
      .Field("condition", &CatchQuest::condition)
      .Field("rewards", &CatchQuest::rewards)
      .Field("chest", &CatchQuest::chest)
      .Field("autoShowPreview", &CatchQuest::autoShowPreview)
      .Field("mainColor", &CatchQuest::mainColor)
      .Field("shadowColor", &CatchQuest::shadowColor);
}
void CatchQuestChain::Describe(Engine::Fields<CatchQuestChain>& f) {
  f.Field("guid", &CatchQuestChain::guid)
      .Field("title", &CatchQuestChain::title)
      .Field("quests", &CatchQuestChain::quests)
      .Field("acceptText", &CatchQuestChain::acceptText)
      .Field("preQuestDialogue", &CatchQuestChain::preQuestDialogue)
      .Field("postQuestDialogue", &CatchQuestChain::postQuestDialogue);
}

}  // namespace Kelbo
