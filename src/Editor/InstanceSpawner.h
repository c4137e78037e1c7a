#pragma once

#include <memory>

#include "Editor/GestureController.h"

namespace Kelbo {

class Entity;
class Instance;
class Stage;
class WorldRaycaster;

// Each tap on the level puts an instance there.
class InstanceSpawner final : public IGestureProcessor {
 public:
  InstanceSpawner(std::shared_ptr<Entity> spawned, std::shared_ptr<WorldRaycaster> raycaster, Stage& stage);

  std::shared_ptr<Entity> entity;
  Engine::Ref<Instance> instance;  // the last one

  void ProcessGesture(const Gesture& gesture) override;

 private:
  std::shared_ptr<WorldRaycaster> _raycaster;
  Engine::Ref<Stage> _stage;
};

}  // namespace Kelbo
