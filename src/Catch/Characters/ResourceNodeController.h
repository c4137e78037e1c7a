/*
 * Offers one stationary thing to two kinds of callers: the spawner that made it, and whatever
 * sucks at it through ISuckable. Many of the answers are constants; what changes is the hit
 * points, the state and the status effects. Init starts the first two afresh, while effects stay
 * until they run out or are removed. The health bar shows from OnCatchBegin until OnCatchEnd or
 * OnCaught.
 */
#pragma once

#include <memory>

#include "Catch/Characters/ISpawnable.h"
#include "Catch/Characters/ISuckable.h"
#include "Catch/Characters/StatusEffects.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

class Currency;
class DropTable;
class ObjectSpawner;
class SuckableHealthBar;

// Stays where it is and drops what it holds when it is caught. Keeps its damage
// when it is let go.
class ResourceNodeController : public Engine::Component, public ISpawnable, public ISuckable {
 public:
  std::shared_ptr<Skill> requiredSkill;
  // Counts from 0, as the locked display adds 1: a 2 here is shown as 3.
  int requiredSkillLevel = 0;
  float initialHP = 10;
  Engine::Ref<SuckableHealthBar> hpBar;
  std::shared_ptr<DropTable> lootTable;
  float lootSpawnRadius = 1;
  std::shared_ptr<Currency> primaryResource;  // by which quests find it

  void Init(ObjectSpawner& spawner, int index) override;
  void RemoveStatusEffect(StatusEffect effect) { _statusEffects.Remove(effect); }

  Engine::Transform& transform() const override { return GetTransform(); }
  // Changes the hit points alone: no sound, no feedback, and the time of the last hit stays as it
  // was, so the bar does not react as it does to ApplyDamage.
  void ApplyDamageExternal(float damage) override { _currHP -= damage; }
  void ApplyStatusEffect(StatusEffect effect, float duration, float value) override {
    _statusEffects.Apply(effect, duration, value);
  }
  bool HasStatusEffect(StatusEffect effect) const override { return _statusEffects.Has(effect); }
  float Heal(float) override { return 0; }

  std::string dataGuid() const override { return ""; }
  Engine::SceneObject& go() const override { return Object(); }
  ObjectState state() const override { return _state; }
  CatchPriority priority() const override { return CatchPriority::ResourceNode; }
  std::shared_ptr<Skill> skillRequired() const override { return requiredSkill; }
  int skillRequiredLevel() const override { return requiredSkillLevel; }
  // Looked up anew on each call, so a component with ISuckFeedback, such as SuckHandler, has to
  // stand on the same object.
  ISuckFeedback& suckHandler() const override { return Object().Require<ISuckFeedback>(); }
  float currHP() const override { return _currHP; }
  float maxHP() const override { return initialHP; }
  float weight() const override { return 0; }
  bool isSuckedIntoGun() const override { return false; }
  bool autoProcess() const override { return false; }
  int amount() const override { return 0; }
  bool canSuck() const override { return true; }
  void OnCatchBegin() override { ShowHealthBar(true); }
  void OnCatchEnd() override { ShowHealthBar(false); }
  void OnCaught() override;
  void ApplyDamage(float damage, float damageInterval) override;

  void OnCreated() override;
  void OnPhysicsStep() override;
  void OnDestroyed() override;

 private:
  void ShowHealthBar(bool show) const;

  // Stays null until Init is called, which is why OnDestroyed tests it first.
  Engine::Ref<ObjectSpawner> _spawner;
  float _currHP = 0;
  double _lastHitTime = 0;
  StatusEffects _statusEffects;
  ObjectState _state = ObjectState::Active;
};

}  // namespace Kelbo
