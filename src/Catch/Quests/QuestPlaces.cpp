#include "Catch/Quests/QuestPlaces.h"

#include "Catch/Boss/MiniBossNode.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Characters/CatchCollections.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Characters/ResourceNodeController.h"
#include "Catch/Chests/LootController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Core/IPlayerStatus.h"
#include "Catch/Currency/Bank.h"
#include "Catch/Currency/Currency.h"
#include "Catch/Player/PlayerData.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Ship/CatchBase.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Scenes.h"

namespace Kelbo {

CatchBuildingSlot* QuestPlaces::FindSlot(const Building& building) {
  for (auto* slot : Engine::App::Current().scenes.FindAll<CatchBuildingSlot>())
    if (slot->building.get() == &building) return slot;
  return nullptr;
}

Engine::SceneObject* QuestPlaces::SlotOf(const Building& building) {
  const CatchBuildingSlot* slot = FindSlot(building);
  return slot ? &slot->Object() : nullptr;
}

static bool IsCreature(const Engine::SceneObject& model, const std::shared_ptr<EnemyData>& enemy) {
  const auto* creature = model.GetComponent<EnemyController>();
  return creature && (!enemy || creature->data == enemy);
}

Engine::SceneObject* QuestPlaces::HomeOf(const std::shared_ptr<EnemyData>& enemy,
                                         const Engine::Vector3& position) {
  return Nearest<ObjectSpawner>(position, [&](const ObjectSpawner& spawner) {
    return spawner.prefab && IsCreature(spawner.prefab->Model(), enemy);
  });
}

// ---- Where to go next

// Where the player can go, and such things come back while none is left.
static Engine::SceneObject* PlaceOf(const std::function<bool(const Engine::SceneObject& model)>& isWanted,
                                    const Engine::Vector3& position) {
  return QuestPlaces::Nearest<ObjectSpawner>(position, [&](const ObjectSpawner& spawner) {
    const auto* area = spawner.Object().GetInParents<CatchArea>();
    return (!area || area->isUnlocked()) && spawner.prefab && isWanted(spawner.prefab->Model());
  });
}

Engine::SceneObject* QuestPlaces::CreatureNear(const std::shared_ptr<EnemyData>& enemy,
                                               const Engine::Vector3& position) {
  const auto player = StateOf<AIBlackboard>()->playerData;
  const EnemyController* best = nullptr;
  float least = 0;
  for (const auto* creature : Engine::App::Current().scenes.FindAll<EnemyController>()) {
    if (creature->state() != ObjectState::Active || (enemy && creature->data != enemy)) continue;
    // A beginner must not be led to the strong ones.
    const float seconds = enemy || !player ? 0 : creature->maxHP() / player->damagePerSecond;
    const float way = Engine::Vector3::Distance(creature->GetTransform().Position(), position) +
                      seconds * (player ? player->speed : 0);
    if (best && way >= least) continue;
    best = creature;
    least = way;
  }
  if (best) return &best->Object();
  const auto isWanted = [&](const Engine::SceneObject& model) { return IsCreature(model, enemy); };
  auto* place = PlaceOf(isWanted, position);
  return place ? place : HomeOf(enemy, position);
}

Engine::SceneObject* QuestPlaces::PadOf(const CatchBuildingSlot* slot) {
  return slot && slot->buildingEntry ? &slot->buildingEntry->Object() : nullptr;
}

Engine::SceneObject* QuestPlaces::ShipPad() {
  const auto* ship = CatchBase::Instance();
  return ship ? PadOf(ship->Object().GetComponent<CatchBuildingSlot>()) : nullptr;
}

Engine::SceneObject* QuestPlaces::SourceOf(const std::shared_ptr<Currency>& currency,
                                           const Engine::Vector3& position) {
  if (currency == StateOf<Bank>()->softCurrency) return CreatureNear(nullptr, position);
  for (const auto* slot : Engine::App::Current().scenes.FindAll<CatchBuildingSlot>()) {
    const auto* boss = dynamic_cast<const MiniBossNode*>(slot->building.get());
    if (boss && boss->bossData->reward == currency) return PadOf(slot);
  }
  auto* source = Nearest<ResourceNodeController>(position, [&](const ResourceNodeController& node) {
    return node.state() == ObjectState::Active && node.primaryResource == currency;
  });
  if (source) return source;
  // What lies there already, or was lost there.
  auto* last = Nearest<LootController>(position, [&](const LootController& loot) {
    const auto* area = loot.Object().GetInParents<CatchArea>();
    return (!area || area->isUnlocked()) && loot.state() == ObjectState::Active &&
           loot.reward.currency == currency;
  });
  if (last) return last;
  const auto holds = [&](const Engine::SceneObject& model) {
    const auto* node = model.GetComponent<ResourceNodeController>();
    return node && node->primaryResource == currency;
  };
  return PlaceOf(holds, position);
}

// What the player can pay with. Creatures are worth something once the ship has them.
static IdleNum Owned(const std::shared_ptr<Currency>& currency, bool withCreatures) {
  IdleNum owned = StateOf<Bank>()->Get(currency);
  const auto* player = IPlayerStatus::Instance();
  if (!player) return owned;
  const auto& cargo = player->currentCargo();
  if (const int* carried = cargo.Find(currency->guid)) owned += IdleNum(*carried);
  if (!withCreatures || cargo.IsEmpty()) return owned;
  for (const auto& enemy : CatchCollections::Get<EnemyData>())
    if (const int* carried = cargo.Find(enemy->guid))
      for (const CostIdleNum& reward : enemy->collectionRewards())
        if (reward.currency == currency) owned += reward.amount * *carried;
  return owned;
}

Engine::SceneObject* QuestPlaces::SourceOf(const std::vector<CostIdleNum>& costs,
                                           const Engine::Vector3& position) {
  for (const CostIdleNum& cost : costs) {
    if (Owned(cost.currency, true) >= cost.amount) continue;
    if (auto* source = SourceOf(cost.currency, position)) return source;
  }
  return nullptr;
}

Engine::SceneObject* QuestPlaces::WayToAfford(const std::vector<CostIdleNum>& costs,
                                              const Engine::Vector3& position) {
  if (auto* source = SourceOf(costs, position)) return source;
  const auto* player = IPlayerStatus::Instance();
  const bool isCarried = player && !player->currentCargo().IsEmpty() && !StateOf<Bank>()->CanSpend(costs);
  return isCarried ? First<CatchBase>() : nullptr;
}

Engine::SceneObject* QuestPlaces::WayTo(const Building& building, const Engine::Vector3& position) {
  const CatchBuildingSlot* slot = FindSlot(building);
  if (!slot || slot->state() != CatchBuildingSlot::State::Unconstructed) return PadOf(slot);
  const auto& costs = slot->remainingCosts();
  if (auto* source = SourceOf(costs, position)) return source;
  // The pad takes coins and planks, but no creatures.
  const bool canPay = std::ranges::all_of(
      costs, [](const CostIdleNum& cost) { return Owned(cost.currency, false) >= cost.amount; });
  return canPay ? PadOf(slot) : First<CatchBase>();
}

// ---- What can be reached

bool QuestPlaces::IsInWorld() {
  const Engine::SceneManager& scenes = Engine::App::Current().scenes;
  return scenes.Active().Path() == Scenes::Catch && scenes.FindFirst<CatchArea>();
}

bool QuestPlaces::IsAtHand(const std::function<bool(const Engine::SceneObject& model)>& isWanted) {
  const auto grows = [&](const ObjectSpawner* spawner) {
    const auto* area = spawner->Object().GetInParents<CatchArea>();
    return (!area || area->isUnlocked()) && spawner->prefab && isWanted(spawner->prefab->Model());
  };
  return !IsInWorld() || std::ranges::any_of(Engine::App::Current().scenes.FindAll<ObjectSpawner>(), grows);
}

bool QuestPlaces::IsAtHand(const std::shared_ptr<EnemyData>& enemy) {
  return IsAtHand([&](const Engine::SceneObject& model) { return IsCreature(model, enemy); });
}

bool QuestPlaces::HasMachine() {
  const auto isMachine = [](const CatchBuildingSlot* slot) {
    return dynamic_cast<const Machine*>(slot->building.get()) && slot->isConstructed();
  };
  return !IsInWorld() ||
         std::ranges::any_of(Engine::App::Current().scenes.FindAll<CatchBuildingSlot>(), isMachine);
}

}  // namespace Kelbo
