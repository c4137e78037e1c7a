#pragma once

namespace Engine {
class SceneObject;
}

namespace Kelbo {

class ObjectSpawner;

// What a spawner makes.
class ISpawnable {
 public:
  virtual ~ISpawnable() = default;
  virtual Engine::SceneObject& go() const = 0;
  // Right after creation. The index is the spawner's slot, which is free again
  // once the object tells the spawner that it is destroyed.
  virtual void Init(ObjectSpawner& spawner, int index) = 0;
};

}  // namespace Kelbo
