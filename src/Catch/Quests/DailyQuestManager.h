#pragma once

#include <functional>
#include <memory>
#include <string>

#include "Catch/SaveLoad/SaveObject.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Foundation/Singleton.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

class CatchQuest;
class CatchQuestConditionChecker;
class Chest;
class DropTable;

// One of a day's quests.
class DailyQuestSaveData : public Editable<DailyQuestSaveData> {
 public:
  static void Describe(Engine::Fields<DailyQuestSaveData>& f);
  static auto Key(auto& record) { return std::tie(record.proceduralGuid); }

  std::string questGuid;
  std::string proceduralGuid;  // of this day's copy
  bool claimed = false;

  // Found again after each load; null where the game no longer has this quest.
  mutable std::shared_ptr<CatchQuest> quest;
  mutable Engine::Ref<CatchQuestConditionChecker> questConditionChecker;  // none once it is claimed
  bool isValid() const { return quest != nullptr; }
};

class DailyQuestData : public Editable<DailyQuestData, SaveObject> {
 public:
  static void Describe(Engine::Fields<DailyQuestData>& f);

  int dayHash = 0;  // of the day whose quests these are
  int lastClaimedDayHash = 0;
  int totalCompleted = 0;  // towards the mega chest
  SaveList<DailyQuestSaveData> questData;

  void VisitSubObjects(const Visitor& visitor) const override { questData.Visit(visitor); }
};

// What the days' quests are drawn from, and what they bring.
class DailyQuestConfig : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<DailyQuestConfig>& f);
  std::shared_ptr<DropTable> dailyQuests;  // of quests that drop once
  std::shared_ptr<Chest> dailyChest, megaChest;
};

// Three other quests each day. All of them bring a chest, and fifteen a larger one,
// whenever they were done.
class DailyQuestManager : public Singleton<DailyQuestManager> {
 public:
  static constexpr int quests_per_day = 3, quests_per_mega_chest = 15;

  bool destroyOnReload() const override { return true; }
  const std::shared_ptr<const DailyQuestData>& save() const { return _save; }
  static int currentDayHash();
  static double timeUntilNextDay();  // seconds

  // Something can be claimed.
  bool ShouldNotify() const;
  bool CanClaimDailyChest() const;
  bool HasClaimedDailyChest() const;
  int CompletedDailyQuests() const;
  bool CanClaimMegaChest() const { return _save->totalCompleted >= quests_per_mega_chest; }

  // These do not ask whether they may. The caller has paid the quest's rewards.
  void OnClaimQuest(const DailyQuestSaveData& claimed);
  void ClaimDailyChest() const;
  void ClaimMegaChest() const;

  void OnStart() override { StartRoutine(LoadQuests()); }
  void OnUpdate() override;

 protected:
  void Initialize() override;

 private:
  void VerifyQuests();
  Engine::Routine LoadQuests();
  void OpenChest(const std::shared_ptr<Chest>& chest, std::function<void()> onPaid) const;

  std::shared_ptr<DailyQuestConfig> _config;
  std::shared_ptr<const DailyQuestData> _save;
};

}  // namespace Kelbo
