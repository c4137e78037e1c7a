#include "Catch/Quests/QuestPlaces.h"

#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/ObjectSpawner.h"
#include "Engine/Scene/Template.h"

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

Engine::SceneObject* QuestPlaces::HomeOf(const std::shared_ptr<EnemyData>& enemy,
                                         const Engine::Vector3& position) {
  return Nearest<ObjectSpawner>(position, [&](const ObjectSpawner& spawner) {
    const auto* creature = spawner.prefab ? spawner.prefab->Model().GetComponent<EnemyController>() : nullptr;
    return creature && (!enemy || creature->data == enemy);
  });
}

}  // namespace Kelbo
