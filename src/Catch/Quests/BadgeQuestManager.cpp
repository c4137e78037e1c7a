/*
 * Follows the quests of each badge and decides when a badge can be claimed. LoadQuests gives the
 * open quests of unclaimed badges a checker each, kept by badge and quest guid. OnUpdate polls the
 * checkers and moves finished quests into the badge's saved record. From then on the record alone
 * answers for the quest, so claiming needs no checker. Initialize has to run first, as it supplies
 * the badges and the level manager that the other methods use.
 */
#include "Catch/Quests/BadgeQuestManager.h"

#include <algorithm>

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Collections.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"

namespace Kelbo {

void BadgeData::Describe(Engine::Fields<BadgeData>& f) {
  f.Field("guid", &BadgeData::guid)
      .Field("title", &BadgeData::title)
      .Field("quality", &BadgeData::quality)
      .Field("levelUnlocked", &BadgeData::levelUnlocked)
      .Field("icon", &BadgeData::icon)
      .Field("reward", &BadgeData::reward)
      .Field("quests", &BadgeData::quests);
}
void BadgeSave::Describe(Engine::Fields<BadgeSave>& f) {
  f.Field("guid", &BadgeSave::guid)
      .Field("claimed", &BadgeSave::claimed)
      .Field("completedQuests", &BadgeSave::completedQuests);
}
void BadgeCollectionSave::Describe(Engine::Fields<BadgeCollectionSave>& f) {
  f.Field("data", &BadgeCollectionSave::data);
}

// ---- The save

void BadgeSave::MarkClaimed() { claimed = true; }
// Completing the same quest twice leaves a single entry.
void BadgeSave::CompleteQuest(const std::string& questGuid) { AddUnique(completedQuests, questGuid); }
bool BadgeSave::IsQuestComplete(const CatchQuest& quest) const {
  return Contains(completedQuests, quest.guid());
}
// Counts over the badge's own quests, not over the saved guids. With a, b and c saved and a badge
// that asks for a, b and d, the result is 2.
int BadgeSave::CountComplete(const BadgeData& badge) const {
  return int(
      std::ranges::count_if(badge.quests, [this](const auto& quest) { return IsQuestComplete(*quest); }));
}
bool BadgeSave::CanClaim(const BadgeData& badge) const {
  // All quests must be done: 2 of 3 isn't enough. A badge without quests passes at once, as 0 >=
  // 0.
  return !claimed && CountComplete(badge) >= int(badge.quests.size());
}

std::shared_ptr<const BadgeSave> BadgeCollectionSave::GetMetadata(const BadgeData& badge) const {
  return data.GetOrAdd(*this, badge.guid);
}

// ---- Measuring

std::shared_ptr<const BadgeCollectionSave> BadgeQuestManager::save() {
  return SaveLoadController::Get<BadgeCollectionSave>();
}

void BadgeQuestManager::Initialize() {
  Engine::App& app = Engine::App::Current();
  _badges = app.assets.All<BadgeData>();
  _levelManager = app.assets.Get<LevelManager>();
  // Checkers outlive a change of scene, so they are set up again on each arrival in the catch
  // world.
  app.scenes.onActiveSceneChanged.Add(*this, [this](const auto&, const Engine::SceneInfo& next) {
    if (next.buildIndex != Scenes::CatchSceneIndex) return;
    for (const auto& [badge, checkers] : _questCheckers)
      for (const auto& [guid, checker] : checkers) checker->InitChecker();
  });
  // A new level and the end of an area unlock both load quests again. Repeated runs do no harm,
  // since LoadQuests skips quests that already have a checker.
  app.assets.Get<VoidEvent>(CatchChannels::LevelUpdated)->AddListener(*this, [this] {
    StartRoutine(LoadQuests());
  });
  CatchFSM::onExitState().Add(*this, [this](CatchState state) {
    if (state == CatchState::AreaUnlock) StartRoutine(LoadQuests());
  });
}

// Only adds what is missing. What is done before a badge opens counts, too.
Engine::Routine BadgeQuestManager::LoadQuests() {
  // Waiting a frame means that the feature is tested after the event that started this routine has
  // been dealt with.
  co_await Engine::Wait::Frame();
  const auto* features = FeatureController::Instance();
  if (!features || !features->IsFeatureUnlocked(Feature::Badges)) co_return;
  for (const auto& badge : _badges) {
    const auto record = save()->GetMetadata(*badge);
    if (record->claimed) continue;
    Checkers& checkers = _questCheckers[badge];
    for (const auto& quest : badge->quests)
      if (!record->IsQuestComplete(*quest) && !checkers.Contains(quest->guid()))
        checkers.Set(quest->guid(), &CatchQuestConditionChecker::Create(Object(), quest));
  }
}

void BadgeQuestManager::OnUpdate() {
  for (auto& [badge, checkers] : _questCheckers) {
    // Finished guids are gathered first and erased afterwards, because erasing from the map while
    // the loop walks it would disturb the iteration. If b of a, b and c is met, `done` holds b,
    // and a and c are polled again next frame.
    std::vector<std::string> done;
    for (const auto& [guid, checker] : checkers) {
      checker->CheckCondition();
      if (checker->conditionMet()) done.push_back(guid);
    }
    if (done.empty()) continue;
    const auto record = save()->GetMetadata(*badge);
    for (const std::string& guid : done) {
      record->Edit()->CompleteQuest(guid);
      // Destroyed before it is erased, as the map's entry is what leads to the checker.
      checkers.At(guid)->Destroy();
      checkers.Erase(guid);
    }
  }
}

CatchQuestConditionChecker* BadgeQuestManager::GetConditionChecker(const BadgeData& badge,
                                                                   const CatchQuest& quest) const {
  // Badges are compared by address, so the caller must pass the loaded asset itself and not a
  // copy. The result is null for a quest that is already complete or has not been loaded yet.
  for (const auto& [known, checkers] : _questCheckers)
    if (known.get() == &badge)
      if (const auto* checker = checkers.Find(quest.guid())) return checker->Get();
  return nullptr;
}

bool BadgeQuestManager::CanClaim(const BadgeData& badge) const {
  // The level gates only the claim, not the progress: a badge for level 5 may have all its quests
  // done at level 4 and becomes claimable on reaching 5.
  return badge.levelUnlocked <= _levelManager->currentLevel() && save()->GetMetadata(badge)->CanClaim(badge);
}

bool BadgeQuestManager::ShouldNotify() const {
  const auto* features = FeatureController::Instance();
  // The same condition as in LoadQuests, so nothing is announced while badges are still locked as
  // a feature.
  if (!features || !features->IsFeatureUnlocked(Feature::Badges)) return false;
  return std::ranges::any_of(_badges, [this](const auto& badge) { return CanClaim(*badge); });
}

}  // namespace Kelbo
