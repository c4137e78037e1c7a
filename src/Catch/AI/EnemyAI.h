#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Catch/AI/EnemyAIProfile.h"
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
  using Groups = std::vector<Group>;

  void ChangeState(EnemyAIState newState);
  EnemyAIState CalculateNonSuckedState() const;
  EnemyBehaviourBase& AddBehaviour(const std::shared_ptr<EnemyBehaviourDataBase>& data, float timeout);
  Groups MakeGroups(EnemyAIState state);
  // The groups of the present state, from the first one on.
  void GenerateBehaviours();
  void GeneratePersistentBehaviours();
  void TryStartBehaviours();
  void TryEndBehaviours();
  void ClearBehaviours() { _queue = nullptr; }
  void NextGroup();
  void UpdateSpeed(bool isStunned);
  bool IsFrontDone() const;
  static void UpdateAll(const Group& group);
  // Null when all have had their turn.
  const Group* Front() const { return _queue && _front < _queue->size() ? &(*_queue)[_front] : nullptr; }

  Engine::Ref<CreatureAgent> _agent;
  std::shared_ptr<AIBlackboard> _blackboard;
  Engine::Ref<EnemyController> _controller;
  // By state; made when they are first needed, since creatures change their minds often.
  std::array<Groups, 3> _behaviours;
  const Groups* _queue = nullptr;
  size_t _front = 0;
  Group _persistentBehaviours;
  EnemyAIState _pendingState = EnemyAIState::Default;
  EnemyAIState _state = EnemyAIState::Default;
};

}  // namespace Kelbo
