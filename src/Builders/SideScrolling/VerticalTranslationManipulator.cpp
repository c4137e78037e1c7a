/*
 * Turns a drag into a new place for one instance and shifts the others by the same way. The level
 * builder finds the target from the pointer, and the step the first instance really took is then
 * tried for each of the others.
 */
#include "Builders/SideScrolling/VerticalTranslationManipulator.h"

#include "Builders/SideScrolling/SideScrollingLevelBuilder.h"
#include "Runtime/InputListener.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceTransform.h"

namespace Kelbo::SideScrollingLevelEditor {

static Engine::Vector3 PositionOf(const Instance& instance) {
  return instance.GetInstanceTransform().Position();
}

VerticalTranslationManipulator::VerticalTranslationManipulator(
    const SideScrollingLevelBuilder& levelBuilder, const WorldRaycaster& raycaster, Instance& instance,
    std::vector<Engine::Ref<Instance>> otherInstances, bool modifyAll)
    : _levelBuilder(levelBuilder), _raycaster(raycaster), _currentInstance(&instance) {
  // Without the flag the list is dropped, so that a drag moves and returns the current instance
  // alone.
  if (modifyAll) _otherInstances = std::move(otherInstances);
}

std::vector<Engine::Ref<Instance>> VerticalTranslationManipulator::ProcessGesture(const Gesture& gesture) {
  if (gesture.type != InputGesture::Drag || !_currentInstance) return {};
  const auto target = _levelBuilder.Raycast(gesture.position, _raycaster);
  if (!target) return {};
  const Engine::Vector3 before = PositionOf(*_currentInstance);
  _currentInstance->SetPosition(*target);
  // It may not have gone all the way.
  const Engine::Vector3 moved = PositionOf(*_currentInstance) - before;
  // Null entries must go before the loop, which dereferences each one.
  std::erase(_otherInstances, nullptr);
  // One without a place stays where it is, but is still returned.
  for (const auto& other : _otherInstances)
    if (const auto place = _levelBuilder.TryPlace(PositionOf(*other) + moved)) other->SetPosition(*place);
  auto all = _otherInstances;
  all.push_back(_currentInstance);
  return all;
}

}  // namespace Kelbo::SideScrollingLevelEditor
