#include "Editor/InstanceSpawner.h"

#include <utility>

#include "Runtime/InputListener.h"
#include "Runtime/Instance.h"
#include "Runtime/Stage.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

InstanceSpawner::InstanceSpawner(std::shared_ptr<Entity> spawned, std::shared_ptr<WorldRaycaster> raycaster,
                                 Stage& stage)
    : entity(std::move(spawned)), _raycaster(std::move(raycaster)), _stage(&stage) {}

void InstanceSpawner::ProcessGesture(const Gesture& gesture) {
  if (gesture.type != InputGesture::Tap) return;
  if (const auto hit = _raycaster->RaycastLevel(gesture.position))
    instance = &_stage->CreateInstance(entity, hit->position);
}

}  // namespace Kelbo
