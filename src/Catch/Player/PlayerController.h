#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Catch/Characters/ISuckable.h"
#include "Catch/Characters/StatusEffects.h"
#include "Catch/Core/IPlayer.h"
#include "Catch/Core/IPlayerStatus.h"
#include "Catch/Core/Ids.h"
#include "Catch/Currency/Cost.h"
#include "Catch/Player/PlayerCargo.h"
#include "Catch/Util/GuidValuePair.h"
#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"
#include "Engine/Math/Vector3.h"
#include "Engine/Scene/Component.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
class Collider2D;
class Label;
class SpriteRenderer;
class StateMachine;
}  // namespace Engine

namespace Kelbo {

class AIBlackboard;
class CatchGun;
class CatchSkinData;
class CharacterChatData;
class CircleRenderer;
class CreatureCollectionConfig;
class CurrentInput;
class EnemyController;
class PlayerData;
class PlayerDataConfig;
class Skill;
class SpriteResolver;

// The player in the catch world: walks with the stick, hooks what is near, fills
// the hold, is hurt and comes back.
class PlayerController : public Engine::Component,
                         public ICatchInteractable,
                         public IPlayer,
                         public IPlayerStatus {
 public:
  static PlayerController* Instance();
  static constexpr int updateOrder = -5;  // after the stick, before the creatures

  Engine::Ref<CatchGun> gun;
  Engine::Ref<Engine::SceneObject> character;  // faces where it goes
  Engine::Ref<Engine::SceneObject> eye;
  Engine::Ref<Engine::StateMachine> upperBodyAnimator, legAnimator;
  Engine::Ref<SpriteResolver> look;  // which the skin decides
  Engine::Ref<CircleRenderer> catchRadiusVisual;
  Engine::Ref<Engine::SceneObject> lowHealthWarning, healFX;
  std::vector<Engine::Ref<Engine::SpriteRenderer>> damageSprites;
  Engine::Ref<Engine::SpriteRenderer> shipPointer;
  // From the player; it fades while the ship comes from the one distance to the other.
  float shipPointerDistance = 1, shipPointerFadeBegin = 7, shipPointerFadeEnd = 4;
  float regenDelay = 4;               // seconds without damage
  float safeTime = 3;                 // seconds in which nothing hurts, back from a panel
  float hookCalculationDuration = 3;  // seconds
  Engine::Ref<Engine::SceneObject> chatBubble;
  Engine::Ref<Engine::Label> chatText;
  std::vector<Engine::Vector2> heroOffsets;  // 5 at most

  const std::shared_ptr<const PlayerData>& data() const { return _data; }
  float currHP() const override { return _currHP; }
  float maxHP() const override;
  float capacity() const override;
  float totalCargo() const override { return _totalCargo; }
  const Cargo& currentCargo() const override { return _cargo.Held(); }
  const std::vector<Engine::Ref<ISuckable>>& currentTargets() const { return _currentTargets; }
  bool showNotEnoughSpace() const override { return _showNotEnoughSpace; }        // in the hold, at present
  bool showNotEnoughCapacity() const override { return _showNotEnoughCapacity; }  // even in an empty one
  float stationaryTime() const { return _stationaryTime; }

  void OnSpawn(const Engine::Vector3& place);
  // Back to the ship, with an empty hold.
  void Unstick() override;
  // The stick shows, and the player can see what comes.
  static bool IsSteering();
  // Only where the player can also get out of the way.
  void ApplyDamage(float damage) override;
  void Kill();
  float Heal(float amount) override;

  Engine::Transform& transform() const override { return GetTransform(); }
  void ApplyDamageExternal(float) override {}
  void ApplyStatusEffect(StatusEffect effect, float duration, float value) override;
  bool HasStatusEffect(StatusEffect effect) const override { return _statusEffects.Has(effect); }
  float GetStatusEffectValue(StatusEffect effect) const { return _statusEffects.GetValue(effect); }
  void RemoveStatusEffect(StatusEffect effect) { _statusEffects.Remove(effect); }

  // Pays the hold into the bank and says what that was.
  std::vector<CostIdleNum> OnProcessCargo();
  void ClearCargo();
  void RemoveCargo(const GuidValuePair& cargo);
  void InjectCargo(const Cargo& cargo) override;
  void AddToCargo(const std::string& guid, int amount);

  void AddTarget(ISuckable& target);
  bool IsTarget(const ISuckable& target) const;
  float GetDistance(const ISuckable& target) const;
  // The target is gone, or someone else has taken it.
  void OnObjectDestroyed(const ISuckable& target);

  // After an upgrade.
  void SaveData();
  void IncrementSkill(const Skill& skill);
  void HandleGameEffectUpdate(GameEffect effect);

  // Pushes the player in the next physics step.
  void Move(const Engine::Vector2& displacement) { _pendingMove += displacement; }
  void Show(bool show) const { character->SetActive(show); }
  void SetSkin(const CatchSkinData& skin) const;
  void Down() const;
  void Up() const;
  // In place of what is being said.
  void ShowChatBubble(const std::shared_ptr<CharacterChatData>& chat);
  Engine::Routine RunChatSequence(std::shared_ptr<CharacterChatData> chat) const;

  void OnCreated() override;
  void OnPhysicsStep() override;
  void OnUpdate() override;
  void OnLateUpdate() override;

 private:
  using Target = Engine::Ref<ISuckable>;
  struct Candidate {
    ISuckable* object;
    float distance, healthRatio;
  };

  float CurrentRange() const;
  float Speed() const;
  void UpdateRange() const;
  void UpdateHookCount(bool force);
  void UpdateCapacity();
  void Regenerate();

  // The steps of the catch loop.
  void FindInRange();
  void ReleaseLost();
  void ReleaseSurplus();
  bool IsSkilledFor(const ISuckable& object) const;
  void RankCandidates();
  void TakeCandidates();
  void TryExchange(size_t candidate);
  void CollectCaught();
  void Collect(ISuckable& caught);
  void WarnAboutLocked();
  void LetGo(ISuckable& target);
  void DropTarget(const ISuckable& target);
  // Takes those out of the list that meet the condition.
  template <class Condition>
  std::vector<Engine::Ref<ISuckable>> TakeTargets(Condition condition);

  void ProcessXPReward(const EnemyController& enemy);
  void AnimateBody(bool isMoving) const;
  void LookAround(const Engine::Vector2& input) const;
  void LeadFollowers() const;
  void PointToShip() const;
  void FlashDamage();
  void LetAllGo();
  void Die();

  std::shared_ptr<const PlayerData> _data;
  std::shared_ptr<PlayerDataConfig> _config;
  std::shared_ptr<CurrentInput> _input;
  std::shared_ptr<AIBlackboard> _aiBlackboard;
  std::shared_ptr<CreatureCollectionConfig> _creatureCollection;
  PlayerCargo _cargo;
  Engine::Routine _chat;

  float _currHP = 0;
  bool _isRed = false;
  double _lastDamageTimestamp = 0, _safeUntil = 0;
  bool _healedThisFrame = false;
  StatusEffects _statusEffects;
  int _numHooks = 0;
  double _lastHookCalculationTime = 0;
  std::vector<Target> _currentTargets;     // in the order of hooking
  std::vector<Target> _unsuckableInRange;  // warned about already
  float _totalCargo = 0;
  float _capacityRemaining = 0;
  Engine::Vector2 _pendingMove;
  bool _showNotEnoughSpace = false, _showNotEnoughCapacity = false;
  float _stationaryTime = 0;

  // Of this frame; kept for their memory.
  std::vector<Engine::Collider2D*> _near;
  std::vector<ISuckable*> _inRange, _locked;
  std::vector<Candidate> _candidates;
};

}  // namespace Kelbo
