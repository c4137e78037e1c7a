#pragma once

#include "Behaviours/ParameterSetup.h"
#include "Engine/Core/Routine.h"
#include "Runtime/Entity.h"
#include "Runtime/PropertyFor.h"

namespace Kelbo {

struct TurretSettings {
  Setting<Entity> projectile{"projectile", "Shoots"};
  Setting<Number> rate{"rate", "Shots per second", NumberBetween(0, 10, 0.5f)};
  Setting<Number> projectileSize{"projectileSize", "Size", NumberBetween(0.1f, 5, 1)};
  Engine::Vector3 spawnOffset{0, 0.5f, 0.8f};
  float scaleSpeed = 4;
};
// Shoots all the time. What it shoots grows as it flies.
class InstancePropertyTurret final : public InstanceProperty, public TurretSettings {
 public:
  void UpdateProperty(Game& game) override;

 private:
  double _lastShot = -1e9;  // the first comes at once
};
class PropertyTurret final : public PropertyFor<InstancePropertyTurret, TurretSettings> {
 public:
  PropertyTurret();
};

}  // namespace Kelbo
