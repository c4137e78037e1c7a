/*
 * Fills up to maxObjects slots with one object each. A slot is due when it is empty and
 * spawnInterval has passed since its destroyTime; OnUpdate then fills it, and OnObjectDestroyed
 * empties it and restarts the time. Wrong weather stops spawning and removes what is there,
 * whereas a locked area or spawningEnabled being off just stops new ones. Init or
 * InitFromBehaviour has to set up the slots before anything spawns.
 */
#include "Catch/Characters/ObjectSpawner.h"

#include "Catch/Characters/ISpawnable.h"
#include "Catch/Characters/ISuckable.h"
#include "Catch/Chests/DropTable.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Region/CatchArea.h"
#include "Catch/Util/TimeUtility.h"
#include "Catch/Weather/WeatherData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

using Engine::Vector3;

void ObjectSpawner::Init(CatchArea* area) {
  _owningArea = area;
  _slots.assign(size_t(std::max(maxObjects, 0)), {});
}

void ObjectSpawner::InitFromBehaviour(bool prewarm) {
  // Those of an earlier time still are there.
  _slots.resize(size_t(std::max(maxObjects, 0)));
  // Without prewarm the slots fill one by one: at an interval of 5 seconds, three slots come due
  // after 5, 10 and 15. With prewarm they share time 0 and come due together, once the clock
  // exceeds the interval.
  for (size_t i = 0; i < _slots.size(); ++i)
    _slots[i].destroyTime = prewarm ? 0 : TimeUtility::GetTime() + double(spawnInterval) * double(i);
}

int ObjectSpawner::activeObjects() const {
  return int(std::count_if(_slots.begin(), _slots.end(), [](const Slot& slot) { return bool(slot.object); }));
}

bool ObjectSpawner::IsWeather() const {
  return !requiredWeather || StateOf<CurrentWeather>()->current == requiredWeather;
}

bool ObjectSpawner::IsWorking() const {
  return spawningEnabled && (!_owningArea || _owningArea->isUnlocked()) && IsWeather();
}

void ObjectSpawner::OnUpdate() {
  if (_slots.empty() || !IsWorking()) return;
  const double now = TimeUtility::GetTime();
  for (int i = 0; i < int(_slots.size()); ++i) {
    const Slot& slot = _slots[size_t(i)];
    if (slot.object || now <= slot.destroyTime + double(spawnInterval)) continue;
    // The prefab goes before the table. If neither yields a template, the slot keeps its time and
    // is tried again in the next update.
    auto made = prefab;
    if (!made && table) {
      const auto results = table->Roll<Engine::Template>(1, 0, 0);
      if (!results.empty()) made = results[0].obj;
    }
    if (made) Spawn(i, *made);
  }
}

void ObjectSpawner::Spawn(int index, const Engine::Template& made) {
  Engine::SceneObject& object = made.Instantiate(detachSpawned ? nullptr : &Object());
  auto& spawnable = object.Require<ISpawnable>();
  // Entered before Init, so that an object that ends during Init can still be found and its slot
  // freed.
  _slots[size_t(index)].object = &spawnable;
  spawnable.Init(*this, index);
  object.name += "_" + std::to_string(_count++);
  object.transform.SetPosition(NextLocation());
  ++_totalSpawns;
}

Vector3 ObjectSpawner::RandomPositionInRange() const {
  return GetTransform().Position() + Vector3(Engine::App::Current().random.InsideUnitCircle() * spawnRadius);
}

Vector3 ObjectSpawner::NextLocation() {
  if (spawnLocationStrategy == SpawnLocationStrategy::RandomRadius || spawnLocations.empty())
    return RandomPositionInRange();
  const int count = int(spawnLocations.size());
  // Taken in turn, three locations give 0, 1, 2, 0; a random pick leaves the stored index where it
  // was.
  int index = _spawnLocationIndex;
  if (spawnLocationStrategy == SpawnLocationStrategy::RandomFromSet)
    index = Engine::App::Current().random.Range(0, count);
  else
    _spawnLocationIndex = (_spawnLocationIndex + 1) % count;
  return spawnLocations[size_t(index)]->transform.Position();
}

void ObjectSpawner::OnLateUpdate() {
  if (requiredWeather && !IsWeather() && activeObjects() > 0) RemoveObjects();
}

// Their slots keep their times, so that they are due when the weather returns.
void ObjectSpawner::RemoveObjects() {
  auto* player = PlayerController::Instance();
  for (Slot& slot : _slots) {
    // Emptied first, so that the object's own call to OnObjectDestroyed finds no slot and cannot
    // reset destroyTime.
    const auto object = std::exchange(slot.object, nullptr);
    if (!object) continue;
    // An error on one object is logged and the loop goes on with the rest.
    try {
      auto* suckable = dynamic_cast<ISuckable*>(object.Get());
      if (player && suckable) player->OnObjectDestroyed(*suckable);
      object->go().Destroy();
    } catch (const std::exception& error) {
      Engine::Log::Error(error.what());
    }
  }
}

void ObjectSpawner::OnDestroyed() {
  // Has to come before the clear, since it finds the objects through the slots.
  RemoveObjects();
  _slots.clear();
}

void ObjectSpawner::OnObjectDestroyed(const ISpawnable& spawnable) {
  for (Slot& slot : _slots) {
    if (slot.object != &spawnable) continue;
    slot.object = nullptr;
    slot.destroyTime = TimeUtility::GetTime();
  }
}

}  // namespace Kelbo
