#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Chests/Quality.h"
#include "Catch/Core/Ids.h"
#include "Catch/Currency/Cost.h"
#include "Catch/SaveLoad/SaveObject.h"
#include "Engine/Assets/Asset.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Foundation/Singleton.h"

namespace Engine {
class Sprite;
}

namespace Kelbo {

class CatchQuest;
class CatchQuestConditionChecker;
class LevelManager;

// Open from a level of the player on. Earned by doing all of its quests.
class BadgeData : public Engine::Asset {
 public:
  static void Describe(Engine::Fields<BadgeData>& f);

  std::string guid;
  std::string title;
  Quality quality = Quality::Common;
  int levelUnlocked = 0;
  std::shared_ptr<Engine::Sprite> icon;
  Cost reward;
  std::vector<std::shared_ptr<CatchQuest>> quests;
};

class BadgeSave : public Editable<BadgeSave> {
 public:
  static void Describe(Engine::Fields<BadgeSave>& f);
  static auto Key(auto& record) { return std::tie(record.guid); }

  std::string guid;
  bool claimed = false;
  std::vector<std::string> completedQuests;

  void MarkClaimed();
  void CompleteQuest(const std::string& questGuid);
  bool IsQuestComplete(const CatchQuest& quest) const;
  int CountComplete(const BadgeData& badge) const;
  bool CanClaim(const BadgeData& badge) const;
};

class BadgeCollectionSave : public Editable<BadgeCollectionSave, SaveObject> {
 public:
  static void Describe(Engine::Fields<BadgeCollectionSave>& f);

  SaveList<BadgeSave> data;

  // Makes the record if it is not there.
  std::shared_ptr<const BadgeSave> GetMetadata(const BadgeData& badge) const;
  void VisitSubObjects(const Visitor& visitor) const override { data.Visit(visitor); }
};

// Measures the quests of all badges at once.
class BadgeQuestManager : public Singleton<BadgeQuestManager> {
 public:
  bool destroyOnReload() const override { return true; }
  // All of them, in order.
  const std::vector<std::shared_ptr<BadgeData>>& badges() const { return _badges; }
  static std::shared_ptr<const BadgeCollectionSave> save();

  // Null for a quest that is done.
  CatchQuestConditionChecker* GetConditionChecker(const BadgeData& badge, const CatchQuest& quest) const;
  // All its quests are done, and the player has reached its level.
  bool CanClaim(const BadgeData& badge) const;
  // A badge can be claimed.
  bool ShouldNotify() const;

  void OnStart() override { StartRoutine(LoadQuests()); }
  void OnUpdate() override;

 protected:
  void Initialize() override;

 private:
  using Checkers = Engine::OrderedMap<std::string, Engine::Ref<CatchQuestConditionChecker>>;  // by quest
  Engine::Routine LoadQuests();

  std::vector<std::shared_ptr<BadgeData>> _badges;
  std::shared_ptr<LevelManager> _levelManager;
  Engine::OrderedMap<std::shared_ptr<BadgeData>, Checkers> _questCheckers;
};

}  // namespace Kelbo
