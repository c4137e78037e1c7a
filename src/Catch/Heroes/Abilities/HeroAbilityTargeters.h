#pragma once

#include <vector>

#include "Catch/Heroes/Abilities/HeroAbilityController.h"

// Whom abilities are for. Creatures and resource nodes are only found while the
// player's hooks hold them.
namespace Kelbo {

class PlayerController;

class HookedTargeter : public HeroAbilityTargeter {
 public:
  // Any one of those that fit.
  Target GetTarget() const override;

 protected:
  virtual bool Fits(const ICatchInteractable& target) const = 0;
};

class EnemyTargeter : public HookedTargeter {
 public:
  static void Describe(Engine::Fields<EnemyTargeter>&) {}

 protected:
  bool Fits(const ICatchInteractable& target) const override;
};

class ResourceTargeter : public HookedTargeter {
 public:
  static void Describe(Engine::Fields<ResourceTargeter>&) {}

 protected:
  bool Fits(const ICatchInteractable& target) const override;
};

class EnemyOrResourceTargeter : public HookedTargeter {
 public:
  static void Describe(Engine::Fields<EnemyOrResourceTargeter>& f);

  std::vector<StatusEffect> excludeEffects;  // who is under one of them needs no more

 protected:
  bool Fits(const ICatchInteractable& target) const override;
};

// Ends as soon as the hook lets go.
class EnemyTargeterRemainHooked : public EnemyTargeter {
 public:
  static void Describe(Engine::Fields<EnemyTargeterRemainHooked>&) {}
  bool ValidateTarget(const Target& target) const override;
};

class PlayerTargeter : public HeroAbilityTargeter {
 public:
  static void Describe(Engine::Fields<PlayerTargeter>&) {}
  Target GetTarget() const override;
};

}  // namespace Kelbo
