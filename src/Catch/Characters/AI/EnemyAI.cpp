/*
 * Runs a creature's behaviours as a queue of groups: the members of the front group update
 * together, and when they are done the next group starts or a new state replaces the whole queue.
 * Events and the distance to the player merely write _pendingState; OnUpdate compares it with
 * _state and makes the change. Persistent behaviours run beside the queue from Init until
 * OnCaught. Init has to come first, as it supplies the controller, blackboard and agent.
 */
#include "Catch/Characters/AI/EnemyAI.h"

#include "Catch/Characters/AI/AIBlackboard.h"
#include "Catch/Characters/AI/CreatureAgent.h"
#include "Catch/Characters/AI/EnemyBehaviourBase.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Player/PlayerData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

CreatureAgent& EnemyAI::agent() const { return *_agent; }
EnemyController& EnemyAI::controller() const { return *_controller; }

void EnemyAI::Init(EnemyController& controller) {
  _controller = &controller;
  _blackboard = Engine::App::Current().assets.Get<AIBlackboard>();
  _agent = &Object().GetOrAdd<CreatureAgent>();
  // No groups are made here; the empty queue makes the first OnUpdate generate those of Default.
  _pendingState = _state = EnemyAIState::Default;
  _agent->speed = controller.data->stats->speed;
  GeneratePersistentBehaviours();
}

void EnemyAI::GeneratePersistentBehaviours() {
  for (const auto& data : aiProfile->persistentBehaviours) {
    EnemyBehaviourBase& behaviour = data->AddBehaviour(Object());
    behaviour.Setup(*this, data, 0);
    _persistentBehaviours.push_back(&behaviour);
    behaviour.StartBehaviour();
  }
}

void EnemyAI::OnPhysicsStep() {
  // Once _state is Sucked, distance no longer decides; OnCatchEnd asks for the way out.
  if (_controller && _state != EnemyAIState::Sucked) _pendingState = CalculateNonSuckedState();
}

EnemyAIState EnemyAI::CalculateNonSuckedState() const {
  const float distance = Engine::Vector3::Distance(_blackboard->playerPosition, GetTransform().Position());
  return distance <= aiProfile->playerDetectionRange ? EnemyAIState::PlayerInRange : EnemyAIState::Default;
}

void EnemyAI::OnUpdate() {
  if (!_controller || _controller->state() == ObjectState::Destroyed) return;
  const bool isStunned = _controller->HasStatusEffect(StatusEffect::Stun);
  UpdateSpeed(isStunned);
  if (!isStunned) UpdateAll(_persistentBehaviours);
  // Also runs when the last group has been popped, so a state with groups A and B plays A, B, A, B
  // until it changes.
  if (_behaviours.empty()) GenerateBehaviours();
  if (isStunned || _behaviours.empty()) return;
  UpdateAll(_behaviours.front());
  // One of them may have ended the creature.
  if (_behaviours.empty() || !IsFrontDone()) return;
  if (_pendingState == _state)
    NextGroup();
  else
    ChangeState(_pendingState);
}

void EnemyAI::UpdateAll(const Group& group) {
  for (size_t i = 0; i < group.size(); ++i)
    if (group[i]) group[i]->UpdateBehaviour();
}

// An empty group counts as done. During a change of state, a behaviour that allows interruption
// need not be complete, but one that does not still holds the change back.
bool EnemyAI::IsFrontDone() const {
  const bool isChanging = _pendingState != _state;
  for (const auto& behaviour : _behaviours.front())
    if (!behaviour->isComplete() && !(isChanging && behaviour->interruptOnStateChange())) return false;
  return true;
}

void EnemyAI::NextGroup() {
  TryEndBehaviours();
  Remove(_behaviours.front());
  _behaviours.pop_front();
  TryStartBehaviours();
}

void EnemyAI::UpdateSpeed(bool isStunned) {
  float speed = _controller->data->stats->speed;
  if (!_behaviours.empty())
    for (const auto& behaviour : _behaviours.front()) speed *= behaviour->speedMultiplier();
  // With base speed 4, a multiplier of 0.5 and a pull of 0.25, the result is 4 * 0.5 * 0.75 = 1.5.
  // A pull above 1 would turn the speed negative, hence the floor at 0.
  if (_state == EnemyAIState::Sucked && _blackboard->playerData)
    speed = std::max(0.0f, speed * (1 - _blackboard->playerData->pullStrength));
  _agent->speed = isStunned ? 0 : speed;
}

void EnemyAI::ChangeState(EnemyAIState newState) {
  if (newState == _state) return;
  _state = newState;
  TryEndBehaviours();
  ClearBehaviours();
  GenerateBehaviours();
}

void EnemyAI::GenerateBehaviours() {
  for (const AIBehaviourGroup& group : aiProfile->GetBehavioursForState(_state)) {
    Group& added = _behaviours.emplace_back();
    for (const auto& [data, timeout] : group.behaviours) {
      EnemyBehaviourBase& behaviour = data->AddBehaviour(Object());
      behaviour.Setup(*this, data, timeout);
      added.push_back(&behaviour);
    }
  }
  TryStartBehaviours();
}

void EnemyAI::TryStartBehaviours() {
  if (_behaviours.empty()) return;
  for (const auto& behaviour : _behaviours.front()) behaviour->StartBehaviour();
}

// Just the front group has been started, so the groups behind it get no EndBehaviour before
// ClearBehaviours destroys them.
void EnemyAI::TryEndBehaviours() {
  if (_behaviours.empty()) return;
  for (const auto& behaviour : _behaviours.front()) behaviour->EndBehaviour();
}

void EnemyAI::ClearBehaviours() {
  for (const Group& group : _behaviours) Remove(group);
  _behaviours.clear();
}

void EnemyAI::Remove(const Group& group) {
  for (const auto& behaviour : group)
    if (behaviour) behaviour->Destroy();
}

// The queue stays empty afterwards because the controller then sets its state to Destroyed, which
// stops OnUpdate before it can generate groups again.
void EnemyAI::OnCaught() {
  for (const auto& behaviour : _persistentBehaviours)
    if (behaviour) behaviour->EndBehaviour();
  _persistentBehaviours.clear();
  TryEndBehaviours();
  ClearBehaviours();
}

}  // namespace Kelbo
