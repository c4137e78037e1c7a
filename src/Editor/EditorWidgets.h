#pragma once

#include <functional>

#include "Engine/Math/Vector2.h"
#include "Runtime/Entity.h"
#include "Runtime/Stage.h"

// What the editor's logic needs of things on the screen that others build. Each
// may be absent.
namespace Kelbo {

struct Gesture;

// A sign above each placed instance. Holding an instance fills its sign and then
// selects it.
class IInstanceTooltipManager {
 public:
  virtual ~IInstanceTooltipManager() = default;
  virtual void AddTooltip(Instance& instance, bool activate) = 0;
  virtual void ActivateTooltip(Instance& instance, bool startSelection) = 0;
  // Whose sign is at the point, in pixels; null for none.
  virtual Instance* FindSigned(Engine::Vector2 point) const = 0;
  // Ends a selection that has begun.
  virtual void DeactivateTooltip() = 0;
  // For all instances of the edited stage.
  virtual void SpawnTooltips() = 0;
  virtual void ClearAllTooltips() = 0;
};

// Handles around the selected instance.
class ITransformWidget {
 public:
  using InstanceUpdated = std::function<void(Instance&)>;
  virtual ~ITransformWidget() = default;

  virtual void SetVisible(bool visible) = 0;
  // `onUpdated` stores each instance that was changed.
  virtual void SelectInstance(Instance& instance, Stage::InstanceList others, InstanceUpdated onUpdated,
                              ManipulationType allowed) = 0;
  // All instances of the entity change alike.
  virtual bool ModifyAll() const = 0;
  // The instance itself is dragged: its numbers show.
  virtual void ShowTranslation(const Gesture& gesture) = 0;
};

}  // namespace Kelbo
