/*
 * Joins two roles in one component: as ISpawnable it is made and tracked by a spawner, and as
 * ISuckable it is a target for the player's hooks. Fixed numbers such as maximum health and weight
 * come from the shared EnemyData, while current health, hook, status effects and regeneration
 * belong to the single creature. Init has to run before the catch callbacks, because they forward
 * to _ai, which it sets.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "Catch/Characters/ISpawnable.h"
#include "Catch/Characters/ISuckable.h"
#include "Catch/Characters/StatusEffects.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class SortingGroup;
class SpriteRenderer;
class StateMachine;
class WorldText;
}  // namespace Engine

namespace Kelbo {

class DropTable;
class EnemyAI;
class EnemyData;
class ObjectSpawner;
class SuckableHealthBar;

// A creature of the catch world. Its AI and what shows that it is caught stand
// beside it.
class EnemyController : public Engine::Component, public ISpawnable, public ISuckable {
 public:
  struct SortingData {
    int sortingLayer = 0;
    int orderInLayer = 0;
  };
  // Shows one reward for bringing the creature to the ship.
  struct RewardRow {
    Engine::Ref<Engine::SceneObject> row;
    Engine::Ref<Engine::SpriteRenderer> icon;
    Engine::Ref<Engine::WorldText> text;
  };

  // Needs to be set, with its stats, before Init; the number getters read through it without a
  // check.
  std::shared_ptr<EnemyData> data;
  // May be empty, as may the XP parts, sprite, animator, loot table and sorting group; the code
  // that uses them checks first.
  Engine::Ref<SuckableHealthBar> hpBar;
  Engine::Ref<ObjectSpawner> placedBy;  // only of a creature that a scene holds from the start
  Engine::Ref<Engine::SpriteRenderer> xpImage;
  Engine::Ref<Engine::WorldText> xpText;
  Engine::Ref<Engine::SceneObject> sprite;  // faces where it goes
  Engine::Ref<Engine::StateMachine> animator;
  std::shared_ptr<DropTable> lootTable;
  float lootSpawnRadius = 0;
  std::vector<RewardRow> collectionRewardRows;
  std::shared_ptr<WeatherData> weatherOverride;
  Engine::Ref<Engine::SortingGroup> sortingGroup;
  // The second applies from OnCatchBegin until the catch ends either way.
  SortingData defaultSorting, suckedSorting{0, 5};

  // One live entry is enough to make canSuck() false; emptied Refs may stay in the list.
  std::vector<Engine::Ref<ISuckPreventer>> suckPreventers;

  ObjectSpawner* spawner() const { return _spawner.Get(); }
  int spawnIndex() const { return _spawnIndex; }

  void Init(ObjectSpawner& spawner, int index) override;
  void ShowVisuals(bool show) const;
  // Gone in the next frame.
  void EndCreature();
  void SetXPAmount() const;
  void RemoveStatusEffect(StatusEffect effect) { _statusEffects.Remove(effect); }

  Engine::Transform& transform() const override { return GetTransform(); }
  // Lowers health without the hit feedback and hit time that ApplyDamage adds.
  void ApplyDamageExternal(float damage) override { _currHP = std::max(0.0f, _currHP - damage); }
  void ApplyStatusEffect(StatusEffect effect, float duration, float value) override {
    _statusEffects.Apply(effect, duration, value);
  }
  bool HasStatusEffect(StatusEffect effect) const override { return _statusEffects.Has(effect); }
  // The amount is ignored, health stays as it is and 0 is returned.
  float Heal(float) override { return 0; }

  std::string dataGuid() const override;
  Engine::SceneObject& go() const override { return Object(); }
  ObjectState state() const override { return _state; }
  CatchPriority priority() const override { return CatchPriority::Enemy; }
  ISuckFeedback& suckHandler() const override;
  int interGroupPriority() const override;
  float currHP() const override { return _currHP; }
  float maxHP() const override;
  float weight() const override;
  bool isSuckedIntoGun() const override;
  bool autoProcess() const override { return false; }
  int amount() const override { return 1; }
  bool invulnerable() const override;
  bool canSuck() const override;
  std::shared_ptr<WeatherData> weatherDamageOverride() const override { return weatherOverride; }
  void OnCatchBegin() override;
  void OnCatchEnd() override;
  void OnCaught() override;
  // Switches the animation to the hook until OnCatchEnd or OnCaught resets the flag.
  void HookAttached() override { _hooked = true; }
  void ApplyDamage(float damage, float damageInterval) override;

  void OnCreated() override;
  void OnPhysicsStep() override;
  void OnLateUpdate() override;
  void OnDestroyed() override;

 private:
  void ApplySorting(const SortingData& sorting) const;
  void ShowHealthBar(bool show) const;
  void ShowDetails(bool show) const;
  void ShowCollectionRewards() const;
  void ShowMovement();
  void Regenerate();
  // Static and given a Ref by value, so the waiting routine needs no pointer to the controller.
  static Engine::Routine DestroyNextFrame(Engine::Ref<Engine::SceneObject> object);

  Engine::Ref<EnemyAI> _ai;
  Engine::Ref<ObjectSpawner> _spawner;
  int _spawnIndex = 0;
  float _currHP = 0;
  // Position at the last late update; the difference to the present one tells move from idle.
  Engine::Vector3 _lastPosition;
  bool _hooked = false;
  double _lastHitTime = 0;
  StatusEffects _statusEffects;
  // True from OnCatchEnd until health is full or the next catch begins.
  bool _isRegenerating = false;
  float _regenWait = 0;  // seconds until it begins
  // Turns to Destroyed in EndCreature or OnCaught, ahead of OnDestroyed.
  ObjectState _state = ObjectState::Active;
};

// Lays the first result of one roll around a place.
void DropLoot(const DropTable& table, const Engine::Vector3& place, float radius);

}  // namespace Kelbo
