#include "Catch/Quests/MeasuringConditions.h"

#include <algorithm>

#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buildings/BuildingSave.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Characters/CreatureCollection.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Heroes/HeroCollection.h"
#include "Catch/Level/LevelManager.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Player/Skill.h"
#include "Catch/Quests/QuestPlaces.h"
#include "Catch/Region/AreaData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Region/CatchWorldData.h"
#include "Catch/SaveLoad/SaveLoadController.h"
#include "Catch/Ship/CatchBase.h"
#include "Catch/Ship/ShipConfig.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Text/Numbers.h"

namespace Kelbo {

using Engine::SceneObject;
using Engine::Vector3;
using SlotState = CatchBuildingSlot::State;

static std::string ToLevel(const std::string& title, int level) {
  return "Upgrade " + title + " to lv" + std::to_string(level + 1);
}

// ---- Creatures and heroes

void CatchEnemyQuestConditionTotal::Describe(Engine::Fields<CatchEnemyQuestConditionTotal>& f) {
  f.Base<CatchQuestConditionBase>().Field("enemy", &CatchEnemyQuestConditionTotal::enemy);
}
std::string CatchEnemyQuestConditionTotal::GetDescription(float) const { return "Beat Boss " + enemy->title; }
std::shared_ptr<Engine::Sprite> CatchEnemyQuestConditionTotal::icon() const { return enemy->icon; }

class CatchEnemyQuestConditionTotalChecker : public CheckerOf<CatchEnemyQuestConditionTotal> {
 public:
  void CheckCondition() override {
    const auto collection = StateOf<CreatureCollectionConfig>();
    SetProgress(float(collection->GetData(*condition().enemy)->totalCount));
  }
  SceneObject* GetPreviewTransform(const Vector3& player) const override {
    return QuestPlaces::HomeOf(condition().enemy, player);
  }
  // Bosses are not met on a walk.
  SceneObject* GetGoal(const Vector3& player) const override {
    auto* pad = QuestPlaces::Nearest<CatchBuildingEntry>(player, [this](const CatchBuildingEntry& each) {
      const auto* boss = dynamic_cast<const MiniBossNode*>(each.slot->building.get());
      return boss && boss->bossData->Title() == condition().enemy->title;
    });
    return pad ? pad : QuestPlaces::CreatureNear(condition().enemy, player);
  }
};

class EquipHeroQuestConditionChecker : public CheckerOf<EquipHeroQuestCondition> {
 public:
  void CheckCondition() override {
    const auto& squad = SaveLoadController::Get<HeroCollection>()->squad;
    SetProgress(float(std::ranges::count_if(squad, [](const auto& hero) { return !hero.empty(); })));
  }
};

// ---- Buildings

void HaveBuildingQuestCondition::Describe(Engine::Fields<HaveBuildingQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("building", &HaveBuildingQuestCondition::building);
}
std::string HaveBuildingQuestCondition::GetDescription(float) const {
  const std::string& title = building->title;
  return "Fix " + (title.starts_with("The ") ? "t" + title.substr(1) : title);
}

// While the world is away, what was measured last stands.
class HaveBuildingQuestConditionChecker : public CheckerOf<HaveBuildingQuestCondition> {
 public:
  void FindInWorld() override {
    _slots.clear();
    for (auto* slot : Engine::App::Current().scenes.FindAll<CatchBuildingSlot>()) _slots.push_back(slot);
  }
  void CheckCondition() override {
    std::erase_if(_slots, [](const auto& slot) { return !slot; });
    if (_slots.empty()) return;
    SetProgress(float(std::ranges::count_if(_slots, [this](const auto& slot) {
      return slot->state() == SlotState::Constructed && slot->buildingGuid() == condition().building->guid;
    })));
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override {
    return QuestPlaces::SlotOf(*condition().building);
  }
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::WayTo(*condition().building, player);
  }

 private:
  std::vector<Engine::Ref<CatchBuildingSlot>> _slots;
};

void HaveBuildingUpgradeQuestCondition::Describe(Engine::Fields<HaveBuildingUpgradeQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>()
      .Field("building", &HaveBuildingUpgradeQuestCondition::building)
      .Field("tier", &HaveBuildingUpgradeQuestCondition::tier)
      .Field("level", &HaveBuildingUpgradeQuestCondition::level);
}
std::string HaveBuildingUpgradeQuestCondition::GetDescription(float) const {
  return ToLevel(building->title, level);
}

class HaveBuildingUpgradeQuestConditionChecker : public CheckerOf<HaveBuildingUpgradeQuestCondition> {
 public:
  void FindInWorld() override { _slot = QuestPlaces::FindSlot(*condition().building); }
  void CheckCondition() override {
    const auto save = _slot ? _slot->buildingSave() : nullptr;
    if (save && save->tier >= condition().tier && save->node >= condition().level) SetProgress(1);
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override {
    return _slot ? &_slot->Object() : nullptr;
  }
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::WayTo(*condition().building, player);
  }

 private:
  Engine::Ref<CatchBuildingSlot> _slot;
};

void WinLevelQuestCondition::Describe(Engine::Fields<WinLevelQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>()
      .Field("machine", &WinLevelQuestCondition::machine)
      .Field("tier", &WinLevelQuestCondition::tier)
      .Field("node", &WinLevelQuestCondition::node);
}
std::string WinLevelQuestCondition::GetDescription(float) const {
  return "Beat " + machine->title + " lv " + std::to_string(tier + 1) + "-" + std::to_string(node + 1);
}

class WinLevelQuestConditionChecker : public CheckerOf<WinLevelQuestCondition> {
 public:
  void FindInWorld() override { _slot = QuestPlaces::FindSlot(*condition().machine); }
  void CheckCondition() override {
    const auto save = _slot ? _slot->buildingSave() : nullptr;
    if (!save) return;
    const int tier = condition().tier;
    SetProgress(save->tier > tier || (save->tier == tier && save->node > condition().node));
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override {
    return QuestPlaces::SlotOf(*condition().machine);
  }
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::WayTo(*condition().machine, player);
  }

 private:
  Engine::Ref<CatchBuildingSlot> _slot;
};

// ---- The ship

// To what her next repair takes, then to her.
static SceneObject* WayToRepair(const ShipComponent& part, const Vector3& player) {
  std::vector<CostIdleNum> costs;
  if (part.IsUnlocked() && part.tier() < int(part.tiers.size())) {
    const ShipComponentTier& tier = part.tiers[size_t(part.tier())];
    for (size_t i = 0; i < tier.unlockCosts.size(); ++i)
      if (!tier.HasPaidCost(int(i))) costs.push_back(tier.unlockCosts[i]);
  } else if (!part.IsUnlocked()) {
    costs.emplace_back(part.unlockRequirement, 1);
  }
  SceneObject* source = QuestPlaces::WayToAfford(costs, player);
  return source ? source : QuestPlaces::ShipPad();
}

void HaveShipLevelQuestCondition::Describe(Engine::Fields<HaveShipLevelQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("tier", &HaveShipLevelQuestCondition::tier);
}
std::string HaveShipLevelQuestCondition::GetDescription(float) const { return ToLevel("ship", tier); }

class HaveShipLevelQuestConditionChecker : public CheckerOf<HaveShipLevelQuestCondition> {
 public:
  void CheckCondition() override {
    const auto world = StateOf<CurrentCatchWorld>()->current();
    if (world && world->ship && world->ship->save && world->ship->tier() >= condition().tier) SetProgress(1);
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override { return QuestPlaces::First<CatchBase>(); }
  SceneObject* GetGoal(const Vector3& player) const override {
    const auto& ship = StateOf<CurrentCatchWorld>()->current()->ship;
    for (const auto& part : ship->components)
      if (part->tier() <= ship->tier()) return WayToRepair(*part, player);
    return QuestPlaces::ShipPad();
  }
};

void UpgradeShipQuestCondition::Describe(Engine::Fields<UpgradeShipQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>()
      .Field("component", &UpgradeShipQuestCondition::component)
      .Field("tier", &UpgradeShipQuestCondition::tier);
}
std::string UpgradeShipQuestCondition::GetDescription(float) const { return ToLevel(component->title, tier); }

class UpgradeShipQuestConditionChecker : public CheckerOf<UpgradeShipQuestCondition> {
 public:
  void CheckCondition() override {
    const ShipComponent& component = *condition().component;
    SetProgress(component.save && component.IsUnlocked() && component.tier() >= condition().tier);
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override { return QuestPlaces::First<CatchBase>(); }
  SceneObject* GetGoal(const Vector3& player) const override {
    return WayToRepair(*condition().component, player);
  }
};

// ---- The player

std::string HaveLevelQuestCondition::GetDescription(float threshold) const {
  return "Reach Level " + Engine::ToText(threshold);
}

class HaveLevelQuestConditionChecker : public CheckerOf<HaveLevelQuestCondition> {
 public:
  void CheckCondition() override { SetProgress(float(StateOf<LevelManager>()->currentLevel())); }
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::CreatureNear(nullptr, player);
  }
};

void HaveUpgradesQuestCondition::Describe(Engine::Fields<HaveUpgradesQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>()
      .Field("skills", &HaveUpgradesQuestCondition::skills)
      .Field("tier", &HaveUpgradesQuestCondition::tier);
}
std::string HaveUpgradesQuestCondition::GetDescription(float) const {
  return ToLevel(skills.size() == 1 ? skills[0]->title : "any skill", tier);
}

class HaveUpgradesQuestConditionChecker : public CheckerOf<HaveUpgradesQuestCondition> {
 public:
  void CheckCondition() override {
    const auto player = SaveLoadController::Get<PlayerData>();
    SetProgress(std::ranges::any_of(condition().skills, [&](const auto& skill) {
      return player->GetSkillIdx(*skill) >= condition().tier;
    }));
  }
  // First what it costs; it is bought on a screen.
  SceneObject* GetGoal(const Vector3& player) const override {
    const Skill& skill = *condition().skills[0];
    return QuestPlaces::WayToAfford(
        {skill.GetCost(SaveLoadController::Get<PlayerData>()->GetSkillIdx(skill))}, player);
  }
};

void ReachAreaQuestCondition::Describe(Engine::Fields<ReachAreaQuestCondition>& f) {
  f.Base<CatchQuestConditionBase>().Field("area", &ReachAreaQuestCondition::area);
}

class ReachAreaQuestConditionChecker : public CheckerOf<ReachAreaQuestCondition> {
 public:
  void CheckCondition() override {
    if (condition().area->isUnlocked()) SetProgress(1);
  }
  SceneObject* GetPreviewTransform(const Vector3&) const override {
    const CatchArea* area = FindArea();
    return area && area->bridge ? &dynamic_cast<Engine::Component&>(*area->bridge).Object() : nullptr;
  }
  // What is caught raises the level that builds the bridge.
  SceneObject* GetGoal(const Vector3& player) const override {
    return QuestPlaces::CreatureNear(nullptr, player);
  }

 private:
  const CatchArea* FindArea() const {
    for (const auto* area : Engine::App::Current().scenes.FindAll<CatchArea>())
      if (area->areaData == condition().area) return area;
    return nullptr;
  }
};

template <class Checker>
CatchQuestConditionChecker& CatchQuestCondition<Checker>::AddChecker(SceneObject& manager) const {
  return manager.AddComponent<Checker>();
}
template class CatchQuestCondition<CatchEnemyQuestConditionTotalChecker>;
template class CatchQuestCondition<EquipHeroQuestConditionChecker>;
template class CatchQuestCondition<HaveBuildingQuestConditionChecker>;
template class CatchQuestCondition<HaveBuildingUpgradeQuestConditionChecker>;
template class CatchQuestCondition<WinLevelQuestConditionChecker>;
template class CatchQuestCondition<HaveShipLevelQuestConditionChecker>;
template class CatchQuestCondition<UpgradeShipQuestConditionChecker>;
template class CatchQuestCondition<HaveLevelQuestConditionChecker>;
template class CatchQuestCondition<HaveUpgradesQuestConditionChecker>;
template class CatchQuestCondition<ReachAreaQuestConditionChecker>;

}  // namespace Kelbo
