/*
 * Deals out a set of quests for each day, follows their progress and hands out the chests for
 * them. OnUpdate compares the saved day with today and rolls a new set when they differ; one frame
 * later LoadQuests ties the saved guids to quest assets and gives the unclaimed ones a checker.
 * From then on OnUpdate polls these checkers until OnClaimQuest removes them. Claimed quests count
 * towards both a daily chest and a mega chest, whose claims are written down only when the chest
 * calls back.
 */
#include "Catch/Quests/DailyQuestManager.h"

#include <algorithm>

#include "Catch/Chests/Chest.h"
#include "Catch/Chests/PendingChest.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Features/FeatureController.h"
#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Catch/Quests/QuestPlaces.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Util/TimeUtility.h"
#include "Database/Analytics.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"

namespace Kelbo {

void DailyQuestSaveData::Describe(Engine::Fields<DailyQuestSaveData>& f) {
  // Only guids and the claim are described. The quest and its checker are live objects, which
  // LoadQuests finds again from the guids.
  f.Field("questGuid", &DailyQuestSaveData::questGuid)
      .Field("proceduralGuid", &DailyQuestSaveData::proceduralGuid)
      .Field("claimed", &DailyQuestSaveData::claimed);
}
void DailyQuestData::Describe(Engine::Fields<DailyQuestData>& f) {
  f.Field("dayHash", &DailyQuestData::dayHash)
      .Field("lastClaimedDayHash", &DailyQuestData::lastClaimedDayHash)
      .Field("totalCompleted", &DailyQuestData::totalCompleted)
      .Field("questData", &DailyQuestData::questData);
}
void DailyQuestConfig::Describe(Engine::Fields<DailyQuestConfig>& f) {
  f.Field("dailyQuests", &DailyQuestConfig::dailyQuests)
      .Field("dailyChest", &DailyQuestConfig::dailyChest)
      .Field("megaChest", &DailyQuestConfig::megaChest);
}

int DailyQuestManager::currentDayHash() { return TimeUtility::TodayHash(); }
double DailyQuestManager::timeUntilNextDay() {
  return TimeUtility::startOfNextDay() - TimeUtility::GetTime();
}

void DailyQuestManager::Initialize() {
  Engine::App& app = Engine::App::Current();
  _config = app.assets.Get<DailyQuestConfig>();
  _save = SaveLoadController::Get<DailyQuestData>();
  app.scenes.onActiveSceneChanged.Add(*this, [this](const auto&, const Engine::SceneInfo& next) {
    // Other scenes do not concern the checkers. They sit on the manager's own object and are set
    // up again when this scene becomes the active one.
    if (next.buildIndex != Scenes::CatchSceneIndex) return;
    for (const auto& entry : _save->questData)
      if (entry->questConditionChecker)
        entry->questConditionChecker->InitChecker();
      else if (entry->quest)
        Engine::Log::Warning("Quest or its condition checker is null");
  });
}

// ---- The day's quests

static void DestroyChecker(const DailyQuestSaveData& entry) {
  // Clearing the pointer makes a second call harmless and lets OnUpdate pass the entry over.
  if (entry.questConditionChecker) entry.questConditionChecker->Destroy();
  entry.questConditionChecker = nullptr;
}

// Those that can be done in the world where the player is.
static std::vector<Drop> OnlyPossible(std::vector<Drop> quests) {
  // Works on a copy, so the configured table keeps its full list for other worlds. Drops that are
  // not quests stay in.
  std::erase_if(quests, [](const Drop& drop) {
    const auto quest = std::dynamic_pointer_cast<CatchQuest>(drop.object);
    return quest && !quest->condition->isPossibleHere();
  });
  return quests;
}

void DailyQuestManager::VerifyQuests() {
  const auto* features = FeatureController::Instance();
  // The saved day is the guard against rolling twice, and it ends the call early on nearly every
  // update. While one of the other conditions is missing the day stays unmarked, so the roll is
  // tried again later.
  if (_save->dayHash == currentDayHash() || !_config->dailyQuests || !features ||
      !features->IsFeatureUnlocked(Feature::DailyQuests))
    return;
  // Only the world tells what can be done in it.
  if (!QuestPlaces::IsInWorld()) return;
  DailyQuestData& today = *_save->Edit();
  today.dayHash = currentDayHash();
  // Must come before the clear: the entries hold the pointers through which the old checkers are
  // destroyed.
  for (const auto& entry : _save->questData) DestroyChecker(*entry);
  today.questData.clear();
  DropTable possible;
  possible.drops = OnlyPossible(_config->dailyQuests->drops);
  for (const auto& [quest, quantity] : possible.Roll<CatchQuest>(quests_per_day, 0, 0)) {
    if (!quest) continue;
    // The new guid has to exist before it is read below. The base guid finds the asset again, the
    // procedural one tells this day's quest from an earlier one made of the same asset.
    quest->CreateProceduralGuid();
    auto entry = std::make_shared<DailyQuestSaveData>();
    entry->questGuid = quest->baseGuid;
    entry->proceduralGuid = quest->guid();
    today.questData.push_back(std::move(entry));
  }
  StartRoutine(LoadQuests());
}

static std::shared_ptr<CatchQuest> FindQuest(const DropTable& table, const std::string& guid) {
  // Searches the whole table, not only what is possible here, so a quest rolled in one world is
  // still found in another.
  for (const Drop& drop : table.drops)
    if (auto quest = std::dynamic_pointer_cast<CatchQuest>(drop.object); quest && quest->baseGuid == guid)
      return quest;
  return nullptr;
}

// By then all things of the world are there.
Engine::Routine DailyQuestManager::LoadQuests() {
  co_await Engine::Wait::Frame();
  for (const auto& entry : _save->questData) {
    // Makes it possible to run this again without leaving two checkers for one quest.
    DestroyChecker(*entry);
    entry->quest = _config->dailyQuests ? FindQuest(*_config->dailyQuests, entry->questGuid) : nullptr;
    if (!entry->quest) continue;
    // Comes before the checker is created, so that the checker meets the quest under its saved
    // guid.
    entry->quest->SetProceduralGuid(entry->proceduralGuid);
    if (!entry->claimed)
      entry->questConditionChecker = &CatchQuestConditionChecker::Create(Object(), entry->quest);
  }
}

void DailyQuestManager::OnUpdate() {
  // Goes first, so that on a new day the old checkers are gone before the loop and yesterday's
  // quests are not checked once more.
  VerifyQuests();
  for (const auto& entry : _save->questData)
    if (entry->questConditionChecker) entry->questConditionChecker->CheckCondition();
}

// ---- What they bring

int DailyQuestManager::CompletedDailyQuests() const {
  return int(std::ranges::count_if(_save->questData, [](const auto& entry) { return entry->claimed; }));
}
// Compares days instead of keeping a flag, so nothing has to be reset at midnight.
bool DailyQuestManager::HasClaimedDailyChest() const { return _save->lastClaimedDayHash == currentDayHash(); }
bool DailyQuestManager::CanClaimDailyChest() const {
  return !HasClaimedDailyChest() && CompletedDailyQuests() == quests_per_day;
}

bool DailyQuestManager::ShouldNotify() const {
  return CanClaimDailyChest() || CanClaimMegaChest() ||
         std::ranges::any_of(_save->questData, [](const auto& entry) {
           // Claimed quests have lost their checker, so only a quest that is complete and still
           // unclaimed gives a notice.
           return entry->questConditionChecker && entry->questConditionChecker->conditionMet();
         });
}

void DailyQuestManager::OnClaimQuest(const DailyQuestSaveData& claimed) {
  // Set first, so that the number sent to analytics below already includes this quest.
  claimed.Edit()->claimed = true;
  if (const auto* analytics = Analytics::Instance())
    analytics->EventDailyQuestCompleted(claimed.quest->guid(), claimed.quest->desc(), CompletedDailyQuests());
  DestroyChecker(claimed);
  // Stops at the cap. If it were 30, 29 would become 30 and 30 would stay, so quests beyond it are
  // not saved up for the next mega chest.
  _save->Edit()->totalCompleted = std::min(_save->totalCompleted + 1, quests_per_mega_chest);
}

void DailyQuestManager::OpenChest(const std::shared_ptr<Chest>& chest, std::function<void()> onPaid) const {
  // The chest and the callback are filled in before the change of state, so the new state finds
  // them ready.
  const auto pending = StateOf<PendingChest>();
  pending->Reload();
  pending->chest = chest;
  pending->onPaid = std::move(onPaid);
  CatchFSM::ChangeState(CatchState::Chest);
}

void DailyQuestManager::ClaimDailyChest() const {
  // The day is fixed at the time of the claim. If the chest is paid after midnight, it is booked
  // on the day it was earned and the new day's chest stays open to claim.
  OpenChest(_config->dailyChest, [save = _save, day = currentDayHash()] {
    save->Edit()->lastClaimedDayHash = day;
    if (const auto* analytics = Analytics::Instance()) analytics->EventDailyChestClaimed();
  });
}

void DailyQuestManager::ClaimMegaChest() const {
  // The count goes back to 0 only on payment, so a chest that is opened but not paid costs no
  // progress.
  OpenChest(_config->megaChest, [save = _save] {
    save->Edit()->totalCompleted = 0;
    if (const auto* analytics = Analytics::Instance()) analytics->EventDailyMegaChestClaimed();
  });
}

}  // namespace Kelbo
