/*
 * Keeps the time of a behaviour and gives it short ways to its creature, agent and player, all of
 * which lead through the AI. Setup must therefore come before StartBehaviour and before any of
 * these.
 */
#include "Catch/AI/EnemyBehaviourBase.h"

#include "Catch/AI/CreatureAgent.h"
#include "Catch/AI/EnemyAI.h"
#include "Catch/Characters/EnemyController.h"
#include "Catch/Core/AIBlackboard.h"
#include "Catch/Player/PlayerController.h"
#include "Catch/Util/TimeUtility.h"
#include "Engine/Core/App.h"

namespace Kelbo {

// Without a timeout only the flag counts. Started at 10 with a timeout of 3, it is complete just
// after 13.
bool EnemyBehaviourBase::isComplete() const {
  return _isComplete || (_timeout > 0 && TimeUtility::GetTime() > _finishTimestamp);
}

void EnemyBehaviourBase::Setup(EnemyAI& ai, std::shared_ptr<const EnemyBehaviourDataBase> data,
                               float timeout) {
  _ai = &ai;
  _data = std::move(data);
  _timeout = timeout;
}

// Time and flag are reset first, so that OnBehaviourStarted may already declare the behaviour
// complete.
void EnemyBehaviourBase::StartBehaviour() {
  _finishTimestamp = TimeUtility::GetTime() + double(_timeout);
  _isComplete = false;
  OnBehaviourStarted();
}

void EnemyBehaviourBase::EndBehaviour() {
  OnBehaviourEnded();
  // Comes last, so routines started while ending are stopped as well.
  StopRoutines();
}

EnemyAI& EnemyBehaviourBase::ai() const { return *_ai; }
EnemyController& EnemyBehaviourBase::creature() const { return ai().controller(); }
CreatureAgent& EnemyBehaviourBase::agent() const { return ai().agent(); }
Engine::Vector3 EnemyBehaviourBase::creaturePosition() const { return creature().transform().Position(); }
void EnemyBehaviourBase::SetCreaturePosition(const Engine::Vector3& position) const {
  creature().transform().SetPosition(position);
}
const Engine::Vector3& EnemyBehaviourBase::playerPosition() const { return ai().blackboard().playerPosition; }
PlayerController* EnemyBehaviourBase::player() const { return ai().blackboard().player.Get(); }
float EnemyBehaviourBase::frameTime() { return Engine::App::Current().clock.DeltaTime(); }

}  // namespace Kelbo
