#include "Catch/Quests/QuestPlaces.h"

#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Buildings/Machine.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Catch/Region/CatchArea.h"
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

// ---- What can be reached

static bool IsInWorld() {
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
