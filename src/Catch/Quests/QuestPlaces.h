#pragma once

#include <functional>
#include <memory>

#include "Engine/Core/App.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"

// Where in the loaded world a quest leads the player.
namespace Kelbo {

class Building;
class CatchBuildingSlot;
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

}  // namespace QuestPlaces
}  // namespace Kelbo
