#pragma once

#include "Catch/Heroes/Abilities/HeroAbilityController.h"

namespace Kelbo {

// Takes effect where it meets the target, and is over.
class HeroAbilityMoveToTargetActivator : public HeroAbilityActivator {
 public:
  float targetTolerance = 0.5f;
  float speed = 2;  // units per second

  bool UpdateActivator() override;
};

// Works at once, and for as long as the target is valid.
class HeroAbilityPersistentActivator : public HeroAbilityActivator {
 public:
  bool canDestroy() const override { return false; }
  bool UpdateActivator() override { return true; }
};

}  // namespace Kelbo
