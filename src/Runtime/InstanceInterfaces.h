#pragma once

#include "Engine/Core/Task.h"

namespace Engine {
class Collider;
class SceneObject;
}  // namespace Engine

// What the play loop and the stage ask behaviours for, whatever kind they are:
// `instance.GetProperty<IHealth>()`.
namespace Kelbo {

class IHealth {
 public:
  virtual ~IHealth() = default;
  virtual float Health() const = 0;
  virtual float MaxHealth() const = 0;
};

class IGameTimer {
 public:
  virtual ~IGameTimer() = default;
  virtual float Interval() const = 0;
  virtual bool IsCountDownTimer() const = 0;
};

// A run starts when these have loaded.
class IPropertyRequiresReload {
 public:
  virtual ~IPropertyRequiresReload() = default;
  // Of the last load; empty before the first.
  virtual Engine::Task<> ReloadTask() const = 0;
};

// Whoever destroys a collider of an instance does it here, so that no contact is
// told any more.
class IColliderProvider {
 public:
  virtual ~IColliderProvider() = default;
  virtual void DestroyCollider(Engine::SceneObject& object) = 0;
  virtual void DestroyCollider(Engine::Collider* collider) = 0;
};

}  // namespace Kelbo
