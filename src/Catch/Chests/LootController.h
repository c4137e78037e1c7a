/*
 * Lets a pile of currency be caught through the same interface as other ISuckable things.
 * OnCreated notes the time, canSuck compares it with suckDelay, damage lowers _currHP, and
 * OnCaught ends it by setting the state to Destroyed.
 */
#pragma once

#include "Catch/Characters/ISuckable.h"
#include "Catch/Currency/Cost.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

// A piece of currency that lies in the world. Has its ISuckFeedback beside it.
class LootController : public Engine::Component, public ISuckable {
 public:
  Cost reward;
  float suckDelay = 0;  // seconds before it can be caught
  bool autoProcessed = false;

  void OnCreated() override;

  Engine::Transform& transform() const override { return GetTransform(); }
  // Unlike ApplyDamage, this tells the feedback nothing.
  void ApplyDamageExternal(float damage) override { _currHP -= damage; }
  // Loot takes no status effects and cannot be healed, so the effect is dropped and Heal reports
  // 0.
  void ApplyStatusEffect(StatusEffect, float, float) override {}
  bool HasStatusEffect(StatusEffect) const override { return false; }
  float Heal(float) override { return 0; }

  std::string dataGuid() const override;
  Engine::SceneObject& go() const override { return Object(); }
  ObjectState state() const override { return _state; }
  CatchPriority priority() const override { return CatchPriority::Loot; }
  ISuckFeedback& suckHandler() const override;
  float currHP() const override { return _currHP; }
  // Matches the starting value of _currHP.
  float maxHP() const override { return 1; }
  float weight() const override;
  bool isSuckedIntoGun() const override { return true; }
  bool autoProcess() const override { return autoProcessed; }
  int amount() const override { return reward.amount; }
  bool canSuck() const override;
  void OnCaught() override;
  void ApplyDamage(float damage, float damageInterval) override;

 private:
  float _currHP = 1;
  // Set in OnCreated; suckDelay counts from here.
  double _spawnTime = 0;
  ObjectState _state = ObjectState::Active;
};

}  // namespace Kelbo
