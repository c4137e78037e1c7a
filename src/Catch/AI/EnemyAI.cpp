/*
 * Runs the behaviours of one creature: the persistent ones in each update that finds it unstunned,
 * and beside them a queue of groups for its present state. Physics steps and the catch calls only
 * write _pendingState; OnUpdate makes it the present state once the front group lets go. Init must
 * come first, as both steps do nothing before there is a controller.
 */
#include "Catch/AI/EnemyAI.h"

#include "Catch/AI/CreatureAgent.h"
#include "Catch/AI/EnemyBehaviourBase.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Characters/EnemyData.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Player/PlayerData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

CreatureAgent& EnemyAI::agent() const { return *_agent; }
EnemyController& EnemyAI::controller() const { return *_controller; }

// Controller, blackboard and agent are set before the persistent behaviours start, since these may
// ask for them at once.
void EnemyAI::Init(EnemyController& controller) {
  _controller = &controller;
  _blackboard = StateOf<AIBlackboard>();
  _agent = &Object().GetOrAdd<CreatureAgent>();
  _pendingState = _state = EnemyAIState::Default;
  _agent->speed = controller.data->stats->speed;
  GeneratePersistentBehaviours();
}

EnemyBehaviourBase& EnemyAI::AddBehaviour(const std::shared_ptr<EnemyBehaviourDataBase>& data,
                                          float timeout) {
  EnemyBehaviourBase& behaviour = data->AddBehaviour(Object());
  behaviour.Setup(*this, data, timeout);
  return behaviour;
}

void EnemyAI::GeneratePersistentBehaviours() {
  for (const auto& data : aiProfile->persistentBehaviours) {
    _persistentBehaviours.push_back(&AddBehaviour(data, 0));
    _persistentBehaviours.back()->StartBehaviour();
  }
}

// Once the state is Sucked, distance no longer counts, until OnCatchEnd asks for another state.
void EnemyAI::OnPhysicsStep() {
  if (_controller && _state != EnemyAIState::Sucked) _pendingState = CalculateNonSuckedState();
}

EnemyAIState EnemyAI::CalculateNonSuckedState() const {
  // Nobody gathers around a player who reads a panel.
  if (!PlayerController::IsSteering()) return EnemyAIState::Default;
  // The edge belongs to the range: with 3, a player exactly 3 away is noticed.
  const float distance = Engine::Vector3::Distance(_blackboard->playerPosition, GetTransform().Position());
  return distance <= aiProfile->playerDetectionRange ? EnemyAIState::PlayerInRange : EnemyAIState::Default;
}

void EnemyAI::OnUpdate() {
  if (!_controller || _controller->state() == ObjectState::Destroyed) return;
  const bool isStunned = _controller->HasStatusEffect(StatusEffect::Stun);
  UpdateSpeed(isStunned);
  if (!isStunned) UpdateAll(_persistentBehaviours);
  // Past the last group there is no front, so the list starts over here. A stunned creature may
  // start a group too, but it is not updated, nor does the state change, before the stun ends.
  if (!Front()) GenerateBehaviours();
  if (isStunned || !Front()) return;
  UpdateAll(*Front());
  // One of them may have ended the creature.
  if (!Front() || !IsFrontDone()) return;
  if (_pendingState == _state)
    NextGroup();
  else
    ChangeState(_pendingState);
}

// Goes by index and reads the size anew each time, because an update that leads to OnCaught
// empties the persistent list during this loop.
void EnemyAI::UpdateAll(const Group& group) {
  for (size_t i = 0; i < group.size(); ++i)
    if (group[i]) group[i]->UpdateBehaviour();
}

// While a change is pending, an unfinished behaviour holds the group back only if it refuses to be
// interrupted, as EnemyBehaviourDig does. An empty group is done at once.
bool EnemyAI::IsFrontDone() const {
  const bool isChanging = _pendingState != _state;
  for (const auto& behaviour : *Front())
    if (!behaviour->isComplete() && !(isChanging && behaviour->interruptOnStateChange())) return false;
  return true;
}

void EnemyAI::NextGroup() {
  TryEndBehaviours();
  ++_front;
  TryStartBehaviours();
}

// Starts from the stats each time, so multipliers do not pile up over the frames. Speed 2, a
// multiplier of 1.5 and a pull of 0.4 while sucked give 2 * 1.5 * 0.6 = 1.8.
void EnemyAI::UpdateSpeed(bool isStunned) {
  float speed = _controller->data->stats->speed;
  if (const Group* front = Front())
    for (const auto& behaviour : *front) speed *= behaviour->speedMultiplier();
  if (_state == EnemyAIState::Sucked && _blackboard->playerData)
    speed = std::max(0.0f, speed * (1 - _blackboard->playerData->pullStrength));
  _agent->speed = isStunned ? 0 : speed;
}

void EnemyAI::ChangeState(EnemyAIState newState) {
  if (newState == _state) return;
  _state = newState;
  // The old group must end before GenerateBehaviours points the queue elsewhere.
  TryEndBehaviours();
  GenerateBehaviours();
}

EnemyAI::Groups EnemyAI::MakeGroups(EnemyAIState state) {
  Groups made;
  for (const AIBehaviourGroup& group : aiProfile->GetBehavioursForState(state)) {
    Group& added = made.emplace_back();
    for (const auto& [data, timeout] : group.behaviours) added.push_back(&AddBehaviour(data, timeout));
  }
  return made;
}

void EnemyAI::GenerateBehaviours() {
  // A state without a list of its own uses the slot of Default, so that the same components serve
  // both instead of being added twice.
  const EnemyAIState listed = aiProfile->HasBehaviourForState(_state) ? _state : EnemyAIState::Default;
  Groups& groups = _behaviours[size_t(listed)];
  if (groups.empty()) groups = MakeGroups(listed);
  _queue = &groups;
  _front = 0;
  TryStartBehaviours();
}

void EnemyAI::TryStartBehaviours() {
  if (const Group* front = Front())
    for (const auto& behaviour : *front) behaviour->StartBehaviour();
}

void EnemyAI::TryEndBehaviours() {
  if (const Group* front = Front())
    for (const auto& behaviour : *front) behaviour->EndBehaviour();
}

void EnemyAI::OnCaught() {
  for (const auto& behaviour : _persistentBehaviours)
    if (behaviour) behaviour->EndBehaviour();
  _persistentBehaviours.clear();
  // Needs the queue, and so comes before it is let go.
  TryEndBehaviours();
  ClearBehaviours();
  _agent->SetEnabled(false);  // the rope moves it now
}

}  // namespace Kelbo
