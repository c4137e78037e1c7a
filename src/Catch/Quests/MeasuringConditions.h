#pragma once

#include "Catch/Quests/CatchQuestConditionChecker.h"

// Conditions about how far the player is, whenever that came about. They may be met
// as soon as their quest begins. Levels, tiers and nodes count from 0.
namespace Kelbo {

class AreaData;
class Building;
class EnemyData;
class Machine;
class ShipComponent;
class Skill;

// Of all that were ever caught.
class CatchEnemyQuestConditionTotal : public CatchQuestCondition<class CatchEnemyQuestConditionTotalChecker> {
 public:
  static void Describe(Engine::Fields<CatchEnemyQuestConditionTotal>& f);
  std::shared_ptr<EnemyData> enemy;
  std::string GetDescription(float) const override;
  std::shared_ptr<Engine::Sprite> icon() const override;
};

class EquipHeroQuestCondition : public CatchQuestCondition<class EquipHeroQuestConditionChecker> {
 public:
  std::string GetDescription(float) const override { return "Add hero to squad"; }
};

class HaveBuildingQuestCondition : public CatchQuestCondition<class HaveBuildingQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<HaveBuildingQuestCondition>& f);
  std::shared_ptr<Building> building;
  std::string GetDescription(float) const override;
};

class HaveBuildingUpgradeQuestCondition
    : public CatchQuestCondition<class HaveBuildingUpgradeQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<HaveBuildingUpgradeQuestCondition>& f);
  std::shared_ptr<Building> building;
  int tier = 0, level = 0;
  std::string GetDescription(float) const override;
};

class HaveShipLevelQuestCondition : public CatchQuestCondition<class HaveShipLevelQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<HaveShipLevelQuestCondition>& f);
  int tier = 0;
  std::string GetDescription(float) const override;
};

class HaveLevelQuestCondition : public CatchQuestCondition<class HaveLevelQuestConditionChecker> {
 public:
  std::string GetDescription(float threshold) const override;
};

class ReachAreaQuestCondition : public CatchQuestCondition<class ReachAreaQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<ReachAreaQuestCondition>& f);
  std::shared_ptr<AreaData> area;
  std::string GetDescription(float) const override { return "Clear fog"; }
};

// One of them is enough.
class HaveUpgradesQuestCondition : public CatchQuestCondition<class HaveUpgradesQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<HaveUpgradesQuestCondition>& f);
  std::vector<std::shared_ptr<Skill>> skills;
  int tier = 0;
  std::string GetDescription(float) const override;
};

class UpgradeShipQuestCondition : public CatchQuestCondition<class UpgradeShipQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<UpgradeShipQuestCondition>& f);
  std::shared_ptr<ShipComponent> component;
  int tier = 0;
  std::string GetDescription(float) const override;
};

// A level of a machine.
class WinLevelQuestCondition : public CatchQuestCondition<class WinLevelQuestConditionChecker> {
 public:
  static void Describe(Engine::Fields<WinLevelQuestCondition>& f);
  std::shared_ptr<Machine> machine;
  int tier = 0, node = 0;
  std::string GetDescription(float) const override;
};

}  // namespace Kelbo
