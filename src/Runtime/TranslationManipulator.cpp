#include "Runtime/TranslationManipulator.h"

#include "Runtime/InputListener.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

static Engine::Vector3 PositionOf(const Instance& instance) {
  return instance.GetInstanceTransform().Position();
}

TranslationManipulator::TranslationManipulator(const WorldRaycaster& raycaster, Instance& instance,
                                               std::vector<Engine::Ref<Instance>> otherInstances,
                                               bool modifyAll)
    : _plane(Engine::Vector3::Up, PositionOf(instance)), _raycaster(raycaster), _currentInstance(&instance) {
  if (modifyAll) _otherInstances = std::move(otherInstances);
}

std::vector<Engine::Ref<Instance>> TranslationManipulator::ProcessGesture(const Gesture& gesture) {
  if (gesture.type != InputGesture::Drag || !_currentInstance) return {};
  const auto target = _raycaster.RaycastPlane(gesture.position, _plane);
  if (!target) return {};
  const Engine::Vector3 before = PositionOf(*_currentInstance);
  _currentInstance->SetPosition(target->position);
  // It may not have gone all the way.
  const Engine::Vector3 moved = PositionOf(*_currentInstance) - before;
  std::erase(_otherInstances, nullptr);
  for (const auto& other : _otherInstances) other->SetPosition(PositionOf(*other) + moved);
  auto all = _otherInstances;
  all.push_back(_currentInstance);
  return all;
}

}  // namespace Kelbo
