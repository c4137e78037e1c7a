/*
 * Declares quest conditions as plain data with a text, and leaves all counting to checker classes.
 * Each condition names its checker as a template argument, which also declares that class, so
 * users of this header never see the checkers or the events behind them. A condition is shared
 * configuration: progress belongs to the checker and must not be stored here.
 */
#pragma once

#include "Catch/Quests/CatchQuestConditionChecker.h"
#include "Engine/Core/OrderedMap.h"

// Conditions that count what happens, from the moment when their quest begins. They
// remember it through restarts.
namespace Kelbo {

// Names are enough here, as the conditions hold these types only through shared pointers.
class Currency;
class EnemyData;
class Generator;
class Skill;

// The one place that makes a condition persistent. A condition that should start afresh derives
// from CatchQuestCondition directly, as ReachShipQuestCondition does.
template <class Checker>
class CountingCondition : public CatchQuestCondition<Checker> {
 public:
  bool persistent() const override { return true; }
};

// Creatures brought to the ship.
class CatchEnemyQuestCondition : public CountingCondition<class CatchEnemyQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<CatchEnemyQuestCondition>& f);
  // Required: the text and the icon are read from it without a check.
  std::shared_ptr<EnemyData> enemy;
  std::string GetDescription(float) const override;
  std::shared_ptr<Engine::Sprite> icon() const override;
  bool isPossibleHere() const override;
};

// Creatures that come into the hold; without a kind all of them count.
class SuckEnemyQuestCondition : public CountingCondition<class SuckEnemyQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<SuckEnemyQuestCondition>& f);
  // May be null, which stands for any kind.
  std::shared_ptr<EnemyData> enemy;
  std::string GetDescription(float) const override;
  std::shared_ptr<Engine::Sprite> icon() const override;
  bool isPossibleHere() const override;
};

// Counts units of the currency as they enter the hold.
class CollectLootQuestCondition : public CountingCondition<class CollectLootQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<CollectLootQuestCondition>& f);
  std::shared_ptr<Currency> currency;
  std::string GetDescription(float) const override;
  bool isPossibleHere() const override;
};

// Counts how often the generator is emptied, not how much it gave.
class CollectGeneratorQuestCondition : public CountingCondition<class CollectGeneratorQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<CollectGeneratorQuestCondition>& f);
  std::shared_ptr<Generator> generator;
  std::string GetDescription(float) const override;
};

// Brought to whoever gave the quest; see `SideQuestObjectDepositReceiver`.
class DepositObjectsMultiQuestCondition
    : public CountingCondition<class DepositObjectsMultiQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<DepositObjectsMultiQuestCondition>& f);

  struct Requirement {
    static void Describe(Engine::Fields<Requirement>& f);
    // Any other type of asset is reported as an error when the checker begins.
    std::shared_ptr<Engine::Asset> object;  // a creature or a currency
    int count = 1;
  };
  std::vector<Requirement> requirements;
  std::string GetDescription(float) const override { return "Bring Items"; }
};

// Counts upgrades made during the quest, not the level reached. Possible only while the skill has
// a level left to buy.
class DoUpgradeQuestCondition : public CountingCondition<class DoUpgradeQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<DoUpgradeQuestCondition>& f);
  std::shared_ptr<Skill> skill;
  std::string GetDescription(float) const override;
  bool isPossibleHere() const override;
};

// Counts gains only; spending the currency does not lower the progress.
class EarnCurrencyQuestCondition : public CountingCondition<class EarnCurrencyQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<EarnCurrencyQuestCondition>& f);
  std::shared_ptr<Currency> currency;
  std::string GetDescription(float) const override;
};

class LevelUpHeroQuestCondition : public CountingCondition<class LevelUpHeroQuestConditionChecker> {
 public:
  std::string GetDescription(float) const override { return "Level up Hero"; }
};

// Counts heroes, not summonings: one that brings 10 adds 10.
class SummonHeroQuestCondition : public CountingCondition<class SummonHeroQuestConditionChecker> {
 public:
  std::string GetDescription(float) const override { return "Summon Hero"; }
};

class PlayMiniGameLevelQuestCondition
    : public CountingCondition<class PlayMiniGameLevelQuestConditionChecker> {
 public:
  std::string GetDescription(float) const override { return "Beat any mini game level"; }
  bool isPossibleHere() const override;
};

// Also fulfilled without a win once some raid has all its levels done.
class PlayRaidLevelQuestCondition : public CountingCondition<class PlayRaidLevelQuestConditionChecker> {
 public:
  std::string GetDescription(float) const override { return "Beat a raid level"; }
};

// The progress is the summed distance between the player's positions, so walking in circles counts
// too.
class WalkQuestCondition : public CountingCondition<class WalkQuestConditionChecker> {
 public:
  std::string GetDescription(float) const override { return "Walk for meters"; }
};

// Not remembered: after a restart the player has to go there again.
class ReachShipQuestCondition : public CatchQuestCondition<class ReachShipQuestConditionChecker> {
 public:
  std::string GetDescription(float) const override { return "Reach the Ship"; }
};

}  // namespace Kelbo
