#include "RuleSystem/EvaluationContext.h"

#include "RuleSystem/InstanceRule.h"
#include "Runtime/Instance.h"

namespace Kelbo {

InstanceRule& EvaluationContext::GetInstanceRule() const {
  if (!_instanceRule) Engine::ThrowMissing(typeid(InstanceRule));
  return *_instanceRule;
}

Instance& EvaluationContext::GetInstance() const { return GetInstanceRule().GetInstance(); }

Game& EvaluationContext::GetGame() const {
  if (!_game) throw Engine::MissingObjectError("No game is running.");
  return *_game;
}

const RuleValue& EvaluationContext::ThrowEmpty() { throw Engine::IndexError("A value is missing."); }
void EvaluationContext::ThrowFull() { throw Engine::IndexError("The line has too many values at once."); }

}  // namespace Kelbo
