#pragma once

#include <optional>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Plane.h"
#include "Engine/Math/Vector2.h"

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

// Over the ground: who stood on it goes on doing so, and who hung above it keeps that
// height. Where there is none, the way is level.
class TranslationManipulator : public ITranslationManipulator {
 public:
  // With `modifyAll` the others move along.
  TranslationManipulator(const WorldRaycaster& raycaster, Instance& instance,
                         std::vector<Engine::Ref<Instance>> otherInstances, bool modifyAll);
  std::vector<Engine::Ref<Instance>> ProcessGesture(const Gesture& gesture) override;

 private:
  struct Moved {
    Engine::Ref<Instance> instance;
    float lift;  // above the ground
  };
  float LiftOf(const Instance& instance) const;
  std::optional<Engine::Vector3> FindTarget(Engine::Vector2 point) const;

  const WorldRaycaster& _raycaster;
  Engine::Plane _plane;
  Moved _current;
  std::vector<Moved> _others;  // that move along
};

}  // namespace Kelbo
