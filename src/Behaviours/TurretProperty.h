#pragma once

#include "Behaviours/InstanceTimer.h"
#include "Engine/Core/Routine.h"
#include "Runtime/Entity.h"
#include "Runtime/PropertyFor.h"

namespace Kelbo {

struct TurretSettings {
  Setting<Entity> projectile{"projectile", "Shoots"};
  Setting<Number> rate{"rate", "Shots per second", NumberBetween(0, 10, 0.5f)};
  Setting<Number> projectileSize{"projectileSize", "Size", NumberBetween(0.1f, 5, 1)};
  InstanceTimer timer;
  Engine::Vector3 spawnOffset{0, 0.5f, 0.8f};
  float scaleSpeed = 4;
};
// Shoots all the time. What it shoots grows as it flies.
class InstancePropertyTurret final : public InstanceProperty, public TurretSettings {
 public:
  void UpdateProperty(Game& game) override;
};
class PropertyTurret final : public PropertyFor<InstancePropertyTurret, TurretSettings> {
 public:
  PropertyTurret();
};

}  // namespace Kelbo
