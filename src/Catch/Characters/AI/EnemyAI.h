/*
 * Keeps a requested state apart from the one being played: callers and the physics step set
 * _pendingState, and _state follows during OnUpdate. EnemyController passes itself to Init and
 * forwards the start, end and success of a catch. Until Init has run, both step methods do
 * nothing, but blackboard() and OnCatchEnd() already need what it sets.
 */
#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "Catch/Characters/AI/EnemyAIProfile.h"
#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class AIBlackboard;
class CreatureAgent;
class EnemyBehaviourBase;
class EnemyController;

// Decides what a creature does: the groups of its state one after the other. A
// change of state waits until the group at the front lets it through.
class EnemyAI : public Engine::Component {
 public:
  std::shared_ptr<EnemyAIProfile> aiProfile;

  void Init(EnemyController& controller);
  void OnCatchBegin() { TryChangeState(EnemyAIState::Sucked); }
  void OnCatchEnd() { TryChangeState(CalculateNonSuckedState()); }
  void OnCaught();
  void TryChangeState(EnemyAIState newState) { _pendingState = newState; }

  EnemyAIState state() const { return _state; }
  CreatureAgent& agent() const;
  const AIBlackboard& blackboard() const { return *_blackboard; }
  EnemyController& controller() const;

  void OnPhysicsStep() override;
  void OnUpdate() override;

 private:
  using Group = std::vector<Engine::Ref<EnemyBehaviourBase>>;

  void ChangeState(EnemyAIState newState);
  EnemyAIState CalculateNonSuckedState() const;
  void GenerateBehaviours();
  void GeneratePersistentBehaviours();
  void TryStartBehaviours();
  void TryEndBehaviours();
  void ClearBehaviours();
  void NextGroup();
  void UpdateSpeed(bool isStunned);
  bool IsFrontDone() const;
  static void UpdateAll(const Group& group);
  static void Remove(const Group& group);

  Engine::Ref<CreatureAgent> _agent;
  std::shared_ptr<AIBlackboard> _blackboard;
  Engine::Ref<EnemyController> _controller;
  // The front group is running; those behind it already exist as components but have not been
  // started.
  std::deque<Group> _behaviours;
  // Outlives changes of state; OnCaught ends and empties it.
  Group _persistentBehaviours;
  EnemyAIState _pendingState = EnemyAIState::Default;
  EnemyAIState _state = EnemyAIState::Default;
};

}  // namespace Kelbo
