#pragma once

#include <functional>
#include <memory>

#include "Catch/Buildings/CatchBuildingEntry.h"
#include "Catch/Buildings/CatchBuildingSlot.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Core/App.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"

// Where in the loaded world a quest leads the player.
namespace Kelbo {

class EnemyData;

namespace QuestPlaces {

template <class T>
Engine::SceneObject* First() {
  T* found = Engine::App::Current().scenes.FindFirst<T>();
  return found ? &found->Object() : nullptr;
}

// The nearest of those for which that holds; the first one of several.
template <class T, class Match>
Engine::SceneObject* Nearest(const Engine::Vector3& position, Match match) {
  T* nearest = nullptr;
  float best = 0;
  for (T* place : Engine::App::Current().scenes.FindAll<T>()) {
    const float distance = Engine::Vector3::Distance(place->GetTransform().Position(), position);
    if (!match(*place) || (nearest && distance >= best)) continue;
    nearest = place;
    best = distance;
  }
  return nearest ? &nearest->Object() : nullptr;
}

// Not in a fight, a machine's game, or on the way.
bool IsInWorld();

// Whether such things grow or live where the player may go. True outside of the world,
// where nobody can tell.
bool IsAtHand(const std::function<bool(const Engine::SceneObject& model)>& isWanted);
bool IsAtHand(const std::shared_ptr<EnemyData>& enemy);
// Whether one of them is built.
bool HasMachine();

// Null where there is none.
CatchBuildingSlot* FindSlot(const Building& building);
Engine::SceneObject* SlotOf(const Building& building);
// Where such creatures come from; any ones without a kind.
Engine::SceneObject* HomeOf(const std::shared_ptr<EnemyData>& enemy, const Engine::Vector3& position);

// The nearest one that can be caught, else where they come from. Without a kind the one
// that is caught soonest.
Engine::SceneObject* CreatureNear(const std::shared_ptr<EnemyData>& enemy, const Engine::Vector3& position);
// Where to get it, or where it grows back; null where nobody can walk to it.
Engine::SceneObject* SourceOf(const std::shared_ptr<Currency>& currency, const Engine::Vector3& position);
// The same for what the player still lacks of that. Null where he has it all.
Engine::SceneObject* SourceOf(const std::vector<CostIdleNum>& costs, const Engine::Vector3& position);
// The same for what is paid from the purse: what is in the hold has to get there first.
Engine::SceneObject* WayToAfford(const std::vector<CostIdleNum>& costs, const Engine::Vector3& position);
// Its pad; before it is built, first what it costs, which may have to be sold at the ship.
Engine::SceneObject* WayTo(const Building& building, const Engine::Vector3& position);
Engine::SceneObject* PadOf(const CatchBuildingSlot* slot);
// Of the nearest building of that kind.
template <class Kind>
Engine::SceneObject* NearestPad(const Engine::Vector3& position) {
  return Nearest<CatchBuildingEntry>(position, [](const CatchBuildingEntry& pad) {
    return dynamic_cast<const Kind*>(pad.slot->building.get()) != nullptr;
  });
}
// Of the ship, where she is mended.
Engine::SceneObject* ShipPad();

}  // namespace QuestPlaces
}  // namespace Kelbo
