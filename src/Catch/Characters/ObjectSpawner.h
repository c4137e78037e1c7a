#pragma once

#include <memory>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"

namespace Engine {
class Template;
}

namespace Kelbo {

class CatchArea;
class DropTable;
class ISpawnable;
class PlayerController;
class WeatherData;

enum class SpawnLocationStrategy { RandomRadius, RandomFromSet, SequentialFromSet };

// Keeps so many things alive around a place. Each has a slot, which is filled again
// some time after it became free.
class ObjectSpawner : public Engine::Component {
 public:
  std::shared_ptr<Engine::Template> prefab;  // none: `table` decides each time
  std::shared_ptr<DropTable> table;
  std::shared_ptr<WeatherData> requiredWeather;  // it works, and its things live, only then
  int maxObjects = 1;
  float spawnInterval = 10;  // seconds
  float spawnRadius = 2;
  SpawnLocationStrategy spawnLocationStrategy = SpawnLocationStrategy::RandomRadius;
  std::vector<Engine::Ref<Engine::SceneObject>> spawnLocations;  // none: around its place
  bool detachSpawned = false;                                    // they are no children of its object
  bool spawningEnabled = true;

  // Until one of these it makes nothing. The second is for one that a creature carries.
  virtual void Init(CatchArea* area);
  void InitFromBehaviour(bool prewarm);

  int totalSpawns() const { return _totalSpawns; }
  int activeObjects() const;
  void OnObjectDestroyed(const ISpawnable& spawnable);
  Engine::Vector3 RandomPositionInRange() const;

  void OnUpdate() override;
  void OnLateUpdate() override;
  void OnDestroyed() override;

 private:
  struct Slot {
    Engine::Ref<ISpawnable> object;
    double destroyTime = 0;  // by the game's clock
  };

  bool IsWeather() const;
  bool IsWorking() const;
  void Spawn(int index, const Engine::Template& made);
  Engine::Vector3 NextLocation();
  void RemoveObjects();

  std::vector<Slot> _slots;
  int _spawnLocationIndex = 0;
  int _count = 0;
  int _totalSpawns = 0;
  Engine::Ref<CatchArea> _owningArea;
};

}  // namespace Kelbo
