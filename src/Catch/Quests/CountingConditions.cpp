/*
 * Counts what the player does towards a quest and tells where to go for it. A condition holds the
 * wanted thing, its text and whether it can be done here, while its checker, put on a scene object
 * by AddChecker, keeps the count. Checkers that have an event to hear subscribe in Begin and move
 * progress when it arrives; walking, deliveries and finished raids are looked at in CheckCondition
 * instead. GetPreviewTransform and GetGoal ask QuestPlaces for a scene object, and some goals
 * change with what is in the hold. The instantiations at the end bind the conditions to their
 * checkers.
 */
#include "Catch/Quests/CountingConditions.h"

#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Generator.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/IPlayerStatus.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Events/CatchEvents.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/Skill.h"
#include "Catch/Quests/InWorldQuestNode.h"
#include "Catch/Quests/QuestPlaces.h"
#include "Catch/Raids/Raid.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/CatchBase.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

using Engine::SceneObject;
using Engine::Vector3;

// ---- Creatures

void CatchEnemyQuestCondition::Describe(Engine::Fields<CatchEnemyQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("enemy", &CatchEnemyQuestCondition::enemy);
}
std::string CatchEnemyQuestCondition::GetDescription(float) const {
  // The enemy has to be set: there is no fallback text here, unlike in SuckEnemyQuestCondition.
  return "Deposit " + enemy->title + " at ship";
}
std::shared_ptr<Engine::Sprite> CatchEnemyQuestCondition::icon() const { return enemy->icon; }
bool CatchEnemyQuestCondition::isPossibleHere() const { return QuestPlaces::IsAtHand(enemy); }

// Catching alone does not count here, only the deposit. The goal therefore has two stages, first
// the creatures and then the ship.
class CatchEnemyQuestConditionChecker : public CheckerOf<CatchEnemyQuestCondition> {
 public:
  void Begin() override {
    Assets()
        .Get<StringEvent>(CatchChannels::CreatureDeposited)
        ->AddListener(*this, [this](const std::string& guid) {
          // The event carries only a guid, so each raise stands for one creature.
          if (guid == condition().enemy->guid) AddProgress(1);
        });
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override { return QuestPlaces::First<CatchBase>(); }
  // To the ship with as many as are missing.
  SceneObject* GetGoal(const Vector3& player) const override {
    // Without a player status nothing counts as carried, and the goal stays with the creatures.
    const auto* carrier = IPlayerStatus::Instance();
    const int* carried = carrier ? carrier->currentCargo().Find(condition().enemy->guid) : nullptr;
    // With a threshold of 5 and a progress of 2, three are missing: 3 in the hold send the player
    // to the ship, 2 send them to another creature.
    return carried && float(*carried) >= threshold() - progress()
               ? GetPreviewTransform(player)
               : QuestPlaces::CreatureNear(condition().enemy, player);
  }
};

void SuckEnemyQuestCondition::Describe(Engine::Fields<SuckEnemyQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("enemy", &SuckEnemyQuestCondition::enemy);
}
std::string SuckEnemyQuestCondition::GetDescription(float) const {
  // No enemy means that any kind will do, so both the text and the icon have to work without one.
  return enemy ? "Catch " + enemy->title : "Catch any creatures";
}
std::shared_ptr<Engine::Sprite> SuckEnemyQuestCondition::icon() const {
  // The condition's own icon steps in when no kind is set, and also when the kind has no icon.
  return enemy && enemy->icon ? enemy->icon : _icon;
}

bool SuckEnemyQuestCondition::isPossibleHere() const { return QuestPlaces::IsAtHand(enemy); }

class SuckEnemyQuestConditionChecker : public CheckerOf<SuckEnemyQuestCondition> {
 public:
  void Begin() override {
    Assets().Get<AddToCargoEvent>()->AddListener(*this, [this](const AddToCargoInfo& info) {
      // One event may bring several at once, so its amount is added and not 1.
      if (IsWanted(info.guid)) AddProgress(float(info.amount));
    });
  }
  SceneObject* GetPreviewTransform(const Vector3& player) const override {
    return QuestPlaces::HomeOf(condition().enemy, player);
  }
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::CreatureNear(condition().enemy, player);
  }

 private:
  // The same event also reports currencies, see CollectLootQuestConditionChecker. So even when any
  // creature will do, the guid must belong to a known EnemyData, or picked up loot would count as
  // a catch.
  bool IsWanted(const std::string& guid) const {
    if (condition().enemy) return condition().enemy->guid == guid;
    const auto enemies = CatchCollections::Get<EnemyData>();
    return std::ranges::any_of(enemies, [&](const auto& enemy) { return enemy->guid == guid; });
  }
};

// ---- Things

void CollectLootQuestCondition::Describe(Engine::Fields<CollectLootQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("currency", &CollectLootQuestCondition::currency);
}
std::string CollectLootQuestCondition::GetDescription(float) const { return "Collect " + currency->title; }

bool CollectLootQuestCondition::isPossibleHere() const {
  // The test runs on models and compares the main resource of their node; a model without a
  // ResourceNodeController never matches.
  return QuestPlaces::IsAtHand([this](const SceneObject& model) {
    const auto* node = model.GetComponent<ResourceNodeController>();
    return node && node->primaryResource == currency;
  });
}

// Counts units that enter the hold, not those that are paid into the bank;
// EarnCurrencyQuestConditionChecker does the latter.
class CollectLootQuestConditionChecker : public CheckerOf<CollectLootQuestCondition> {
 public:
  void Begin() override {
    Assets().Get<AddToCargoEvent>()->AddListener(*this, [this](const AddToCargoInfo& info) {
      // Creatures come through this event too, and the guid keeps them out. An event with an
      // amount of 4 adds 4.
      if (info.guid == condition().currency->guid) AddProgress(float(info.amount));
    });
  }
  // The preview takes only nodes whose main resource is the currency, while the goal leaves the
  // choice of a source to QuestPlaces.
  SceneObject* GetPreviewTransform(const Vector3& player) const override {
    return QuestPlaces::Nearest<ResourceNodeController>(player, [this](const ResourceNodeController& node) {
      return node.primaryResource == condition().currency;
    });
  }
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::SourceOf(condition().currency, player);
  }
};

void CollectGeneratorQuestCondition::Describe(Engine::Fields<CollectGeneratorQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("generator", &CollectGeneratorQuestCondition::generator);
}
std::string CollectGeneratorQuestCondition::GetDescription(float) const {
  return "Collect from " + generator->title;
}

class CollectGeneratorQuestConditionChecker : public CheckerOf<CollectGeneratorQuestCondition> {
 public:
  void Begin() override {
    Assets()
        .Get<StringEvent>(CatchChannels::GeneratorCollected)
        ->AddListener(*this, [this](const std::string& guid) {
          // Counts the act of collecting: the event names the generator but no amount, so a small
          // harvest is worth as much as a big one.
          if (guid == condition().generator->guid) AddProgress(1);
        });
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override {
    return QuestPlaces::SlotOf(*condition().generator);
  }
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::WayTo(*condition().generator, player);
  }
};

void DepositObjectsMultiQuestCondition::Requirement::Describe(Engine::Fields<Requirement>& f) {
  f.Field("object", &Requirement::object).Field("count", &Requirement::count);
}
void DepositObjectsMultiQuestCondition::Describe(Engine::Fields<DepositObjectsMultiQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("requirements", &DepositObjectsMultiQuestCondition::requirements);
}

// Tracks several kinds at once. Begin turns the assets into pairs of guid and count, the remaining
// ones steer the goal, and the progress of the condition itself only tells whether all is
// delivered.
class DepositObjectsMultiQuestConditionChecker : public CheckerOf<DepositObjectsMultiQuestCondition> {
 public:
  void Begin() override {
    for (const auto& [object, count] : condition().requirements) {
      // Creatures and currencies share no type with a guid that is used here, hence one cast for
      // each; after this only guids matter.
      if (const auto enemy = std::dynamic_pointer_cast<EnemyData>(object))
        _requirements.push_back({enemy->guid, count});
      else if (const auto currency = std::dynamic_pointer_cast<Currency>(object))
        _requirements.push_back({currency->guid, count});
      else
        return Engine::Log::Error("Invalid parameter in requirements for quest: " + quest()->name, this);
    }
  }
  void CheckCondition() override {
    // All or nothing: a partial delivery leaves the progress of the condition alone, and the last
    // one takes it to 1 in a single step.
    if (SubProgressMeetsRequirements()) SetProgress(1);
  }
  // To what is still missing in the hold; with all of it back to whoever wants it.
  SceneObject* GetGoal(const Vector3& player) const override {
    const auto* carrier = IPlayerStatus::Instance();
    // The first kind that is short in the hold and has a source wins. With 3 missing and 2 carried
    // its source is the goal; with 3 carried, or with no source found, the next kind gets its
    // turn.
    for (const auto& [guid, missing] : GetRemainingRequirements()) {
      const int* carried = carrier ? carrier->currentCargo().Find(guid) : nullptr;
      SceneObject* source = (carried ? *carried : 0) < missing ? FindSource(guid, player) : nullptr;
      if (source) return source;
    }
    // Reached when nothing is short, and also when no source was found for what is short.
    return GetPreviewTransform(player);
  }
  // Back to whoever wants them.
  SceneObject* GetPreviewTransform(const Vector3&) const override {
    const auto& quests = StateOf<CurrentQuests>()->quests;
    const auto chain = quests ? quests->currentQuestChain() : nullptr;
    // The receiver is known only through the current chain. If this quest is not the current one,
    // there is nobody to point at and the result is null.
    if (!chain || quests->currentQuest() != quest()) return nullptr;
    for (const auto& node : Assets().All<InWorldQuestNode>())
      if (node->questChain == chain) return QuestPlaces::SlotOf(*node);
    return nullptr;
  }

 private:
  // Leads from a guid back to its asset, because the remaining requirements hold guids while
  // QuestPlaces wants the creature or the currency itself. Gives null if no requirement has that
  // guid.
  SceneObject* FindSource(const std::string& guid, const Vector3& player) const {
    for (const auto& [object, count] : condition().requirements) {
      const auto enemy = std::dynamic_pointer_cast<EnemyData>(object);
      const auto currency = std::dynamic_pointer_cast<Currency>(object);
      if (enemy && enemy->guid == guid) return QuestPlaces::CreatureNear(enemy, player);
      if (currency && currency->guid == guid) return QuestPlaces::SourceOf(currency, player);
    }
    return nullptr;
  }
};

// ---- What the player does

void DoUpgradeQuestCondition::Describe(Engine::Fields<DoUpgradeQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("skill", &DoUpgradeQuestCondition::skill);
}
std::string DoUpgradeQuestCondition::GetDescription(float) const { return "Upgrade " + skill->title; }

// Read from the player's save at each call, so the answer follows every upgrade and must not be
// kept across one.
static int LevelOf(const Skill& skill) { return SaveLoadController::Get<PlayerData>()->GetSkillIdx(skill); }

bool DoUpgradeQuestCondition::isPossibleHere() const {
  // Possible as long as the skill has at least one more level to buy.
  return PlayerData::HasLevelAfter(*skill, LevelOf(*skill));
}

class DoUpgradeQuestConditionChecker : public CheckerOf<DoUpgradeQuestCondition> {
 public:
  void Begin() override {
    Assets()
        .Get<StringEvent>(CatchChannels::SkillUpgraded)
        ->AddListener(*this, [this](const std::string& guid) {
          // Counts upgrades as they happen; the level that the skill already has when the quest
          // begins adds nothing.
          if (guid == condition().skill->guid) AddProgress(1);
        });
  }
  // First what it costs; it is bought on a screen.
  SceneObject* GetGoal(const Vector3& player) const override {
    const Skill& skill = *condition().skill;
    // The price is looked up for the present level, so the goal moves on to the next price after
    // each upgrade.
    return QuestPlaces::WayToAfford({skill.GetCost(LevelOf(skill))}, player);
  }
  // Enough levels are left for what is still to be done, and no part of the ship locks
  // one of them.
  bool CheckValidity() const override {
    const float missing = threshold() - progress();
    // With nothing left to do the quest stays valid, even if the skill is at its last level.
    if (missing <= 0) return true;
    const Skill& skill = *condition().skill;
    const int level = LevelOf(skill);
    // Asks about the last upgrade needed. At level 4 with 2 missing, the upgrades start from 4 and
    // 5, so there must be a level after 4 + 2 - 1 = 5.
    if (!PlayerData::HasLevelAfter(skill, level + int(missing) - 1)) return false;
    return std::ranges::none_of(skill.shipRequirements, [&](const Skill::ShipRequirement& need) {
      // A requirement matters only if it falls within the upgrades still needed. At level 4 with 2
      // missing, 4 and 5 stand in the way; 3 is already passed and 6 is not reached.
      return need.levelUnlocked >= level && float(need.levelUnlocked - level) < missing;
    });
  }
};

void EarnCurrencyQuestCondition::Describe(Engine::Fields<EarnCurrencyQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("currency", &EarnCurrencyQuestCondition::currency);
}
std::string EarnCurrencyQuestCondition::GetDescription(float) const { return "Earn " + currency->title; }

// Listens to the bank for one currency and keeps a running sum of gains, so the balance at the
// start does not matter.
class EarnCurrencyQuestConditionChecker : public CheckerOf<EarnCurrencyQuestCondition> {
 public:
  void Begin() override {
    StateOf<Bank>()->AddListener(condition().currency, *this,
                                 [this](const auto&, const IdleNum& difference, const IdleNum&) {
                                   // Such numbers compare by their size first.
                                   if (difference.Mantissa() > 0)
                                     SetProgress((IdleNum(progress()) + difference).ToFloat());
                                 });
  }
  // The ship pays for what is carried.
  SceneObject* GetGoal(const Vector3& player) const override {
    const auto* carrier = IPlayerStatus::Instance();
    // Strictly more than half full: with a capacity of 20, 10 units still send the player to a
    // source and 11 to the ship. Without a player status the source is the goal.
    const bool isWorthTheWay = carrier && carrier->totalCargo() > 0.5f * carrier->capacity();
    return isWorthTheWay ? QuestPlaces::First<CatchBase>()
                         : QuestPlaces::SourceOf(condition().currency, player);
  }
};

// Each raise of a channel counts as one.
template <class Condition>
class EventCounter : public CheckerOf<Condition> {
 protected:
  void Count(const char* channel) {
    // The base depends on the template parameter, so AddProgress is found only through this.
    Assets().Get<VoidEvent>(channel)->AddListener(*this, [this] { this->AddProgress(1); });
  }
};

class LevelUpHeroQuestConditionChecker : public EventCounter<LevelUpHeroQuestCondition> {
 public:
  void Begin() override { Count(CatchChannels::HeroLevelled); }
};
// Needs a machine in this world; the goal below leads to the pad of one.
bool PlayMiniGameLevelQuestCondition::isPossibleHere() const { return QuestPlaces::HasMachine(); }
class PlayMiniGameLevelQuestConditionChecker : public EventCounter<PlayMiniGameLevelQuestCondition> {
 public:
  void Begin() override { Count(CatchChannels::MachineWon); }
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::NearestPad<Machine>(player);
  }
};
// Where all levels of a raid are done, none can be won any more.
static bool IsARaidDone() {
  // One finished raid is enough. A raid with 5 levels is done once a save with its guid stands at
  // node 5; a raid without a save is passed over.
  for (const auto& raid : Assets().All<Raid>())
    for (const auto& save : SaveLoadController::Get<BuildingDataStore>()->allSaves())
      if (save->buildingGuid == raid->guid && save->node >= raid->totalLevels) return true;
  return false;
}
class PlayRaidLevelQuestConditionChecker : public EventCounter<PlayRaidLevelQuestCondition> {
 public:
  void Begin() override { Count(CatchChannels::RaidWon); }
  SceneObject* GetGoal(const Vector3& player) const override { return QuestPlaces::NearestPad<Raid>(player); }
  void CheckCondition() override {
    // Fills the progress up so that the quest cannot get stuck on a raid with no level left. The
    // cheap test comes first, because the other one walks through all raids and saves.
    if (!conditionMet() && IsARaidDone()) SetProgress(threshold());
  }
};

class SummonHeroQuestConditionChecker : public CheckerOf<SummonHeroQuestCondition> {
 public:
  void Begin() override {
    Assets().Get<IntEvent>(CatchChannels::HeroesSummoned)->AddListener(*this, [this](int count) {
      // Several heroes can come from one summoning, so the event brings their number and
      // EventCounter, which adds 1 per raise, would not do.
      AddProgress(float(count));
    });
  }
};

class ReachShipQuestConditionChecker : public CheckerOf<ReachShipQuestCondition> {
 public:
  void Begin() override {
    // Sets instead of adding, so hearing the event again leaves the progress at 1.
    Assets().Get<VoidEvent>(CatchChannels::ReachShip)->AddListener(*this, [this] { SetProgress(1); });
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override { return QuestPlaces::First<CatchBase>(); }
};

// There is no event for walking, so the way is measured from one check to the next, and its
// precision depends on how often CheckCondition runs.
class WalkQuestConditionChecker : public CheckerOf<WalkQuestCondition> {
 public:
  void CheckCondition() override {
    const Vector3 position = StateOf<AIBlackboard>()->playerPosition;
    // The first check only notes the position; otherwise the distance from some arbitrary point
    // would count. From (0, 0, 0) to (3, 0, 4) the next check adds 5.
    if (_lastPosition) AddProgress(Vector3::Distance(*_lastPosition, position));
    _lastPosition = position;
  }

 private:
  // Empty until the first check. It belongs to this checker alone, so a new checker starts
  // measuring from where the player is then.
  std::optional<Vector3> _lastPosition;
};

template <class Checker>
CatchQuestConditionChecker& CatchQuestCondition<Checker>::AddChecker(SceneObject& manager) const {
  // This body must stand where the checkers are complete types; the header only names them.
  return manager.AddComponent<Checker>();
}
// A new condition needs its own line here, after its checker's definition. Without it, other
// source files that use the condition would fail to link for want of AddChecker.
template class CatchQuestCondition<CatchEnemyQuestConditionChecker>;
template class CatchQuestCondition<SuckEnemyQuestConditionChecker>;
template class CatchQuestCondition<CollectLootQuestConditionChecker>;
template class CatchQuestCondition<CollectGeneratorQuestConditionChecker>;
template class CatchQuestCondition<DepositObjectsMultiQuestConditionChecker>;
template class CatchQuestCondition<DoUpgradeQuestConditionChecker>;
template class CatchQuestCondition<EarnCurrencyQuestConditionChecker>;
template class CatchQuestCondition<LevelUpHeroQuestConditionChecker>;
template class CatchQuestCondition<PlayMiniGameLevelQuestConditionChecker>;
template class CatchQuestCondition<PlayRaidLevelQuestConditionChecker>;
template class CatchQuestCondition<SummonHeroQuestConditionChecker>;
template class CatchQuestCondition<ReachShipQuestConditionChecker>;
template class CatchQuestCondition<WalkQuestConditionChecker>;

}  // namespace Kelbo
