/*
 * Names the fields of a creature's profile for Describe, and finds the groups that belong to a
 * state.
 */
#include "Catch/AI/EnemyAIProfile.h"

#include "Engine/Core/Fields.h"

namespace Kelbo {

void AIBehaviourPair::Describe(Engine::Fields<AIBehaviourPair>& f) {
  f.Field("behaviour", &AIBehaviourPair::behaviour).Field("timeout", &AIBehaviourPair::timeout);
}
void AIBehaviourGroup::Describe(Engine::Fields<AIBehaviourGroup>& f) {
  f.Field("behaviours", &AIBehaviourGroup::behaviours);
}
void EnemyAIProfile::Describe(Engine::Fields<EnemyAIProfile>& f) {
  f.Field("playerDetectionRange", &EnemyAIProfile::playerDetectionRange)
      .Field("persistentBehaviours", &EnemyAIProfile::persistentBehaviours)
      .Field("behaviours", &EnemyAIProfile::behaviours);
}

// Only a missing entry falls back to Default; a state listed with no groups keeps its empty list.
// The static list gives the returned reference something lasting to point to.
const EnemyAIProfile::Groups& EnemyAIProfile::GetBehavioursForState(EnemyAIState state) const {
  static const Groups none;
  const Groups* own = behaviours.Find(state);
  if (!own) own = behaviours.Find(EnemyAIState::Default);
  return own ? *own : none;
}

}  // namespace Kelbo
