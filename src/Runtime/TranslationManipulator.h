#pragma once

#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Plane.h"

namespace Kelbo {

class Instance;
class WorldRaycaster;
struct Gesture;

// Moves instances with a finger, from its press to its release.
class ITranslationManipulator {
 public:
  virtual ~ITranslationManipulator() = default;
  // Returns those that were moved.
  virtual std::vector<Engine::Ref<Instance>> ProcessGesture(const Gesture& gesture) = 0;
};

// On the horizontal plane in which the instance stands.
class TranslationManipulator : public ITranslationManipulator {
 public:
  // With `modifyAll` the others move along.
  TranslationManipulator(const WorldRaycaster& raycaster, Instance& instance,
                         std::vector<Engine::Ref<Instance>> otherInstances, bool modifyAll);
  std::vector<Engine::Ref<Instance>> ProcessGesture(const Gesture& gesture) override;

 protected:
  Engine::Plane _plane;

 private:
  const WorldRaycaster& _raycaster;
  Engine::Ref<Instance> _currentInstance;
  std::vector<Engine::Ref<Instance>> _otherInstances;  // that move along
};

}  // namespace Kelbo
