#pragma once

#include "Runtime/TranslationManipulator.h"

namespace Kelbo::SideScrollingLevelEditor {

class SideScrollingLevelBuilder;

// Moves instances in the upright plane; they come to stand on tiles, not in them.
class VerticalTranslationManipulator final : public ITranslationManipulator {
 public:
  // With `modifyAll` the others move along.
  VerticalTranslationManipulator(const SideScrollingLevelBuilder& levelBuilder,
                                 const WorldRaycaster& raycaster, Instance& instance,
                                 std::vector<Engine::Ref<Instance>> otherInstances, bool modifyAll);
  std::vector<Engine::Ref<Instance>> ProcessGesture(const Gesture& gesture) override;

 private:
  const SideScrollingLevelBuilder& _levelBuilder;
  const WorldRaycaster& _raycaster;
  Engine::Ref<Instance> _currentInstance;
  std::vector<Engine::Ref<Instance>> _otherInstances;  // that move along
};

}  // namespace Kelbo::SideScrollingLevelEditor
