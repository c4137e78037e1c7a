#include "RuleSystem/InstanceRule.h"

#include "Engine/Core/Fields.h"
#include "Engine/Scene/SceneObject.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleProcessor.h"
#include "RuleSystem/RuntimeEvaluator.h"
#include "Runtime/Game.h"
#include "Runtime/Instance.h"
#include "Storage/ParameterKinds.h"
#include "Storage/PropertyState.h"

namespace Kelbo {

void InstanceRule::Describe(Engine::Fields<InstanceRule>& f) { f.Base<InstanceProperty>(); }

void InstanceRule::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _pages.clear();
  _instructions = nullptr;
  _rule = state.GetProperty<Rule>();
  _instructionIndexes.Initialize(_rule->instructionIndexes->guid, *this);
  _statementIndex.Initialize(_rule->statementIndex->guid, *this);
  _instructions = _rule->GetInstructions();
  if (!_instructions) return;
  for (const auto& token : _instructions->states)
    if (!GetParameters().Contains(token->StateGuid()))
      AddParameter(token->StateGuid(), token->GetParameter());
  for (size_t i = 0; i < _instructions->pages.size(); ++i) _pages.emplace_back(this);
  CheckIndexes();
}

void InstanceRule::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  if (_instructions) CheckIndexes();
}

// A saved place is good only while the rule has the same pages.
void InstanceRule::CheckIndexes() {
  const auto& list = _instructionIndexes.Value();
  if (!list || list->items.size() != _pages.size())
    _instructionIndexes.SetValue(std::make_shared<NumberList>(std::vector<Number>(_pages.size())));
}

void InstanceRule::UpdateProperty(Game& game) { RunPages(game.Evaluator(), game.Log(), &game); }

void InstanceRule::RunPages(RuntimeEvaluator& evaluator, RuleSystemLog* log, Game* game) {
  if (!isEnabled || _pages.empty()) return;
  const int start = _statementIndex.Value().ToInt();
  size_t page = size_t(std::max(start, 0));
  // Written in place: this happens for every instance in every frame.
  std::vector<Number>& indexes = _instructionIndexes.Value()->items;
  for (; page < _pages.size(); ++page) {
    EvaluationContext& context = _pages[page];
    indexes[page] = evaluator.Evaluate(context, *_instructions, int(page), indexes[page].ToInt(), log, game);
    if (context.flowControlCommand == FlowControlCommand::YieldRule) break;
  }
  const int next = page < _pages.size() ? int(page) : 0;
  if (next != start) _statementIndex.SetValue(next);
}

// ---- The rule as a property

void Rule::Apply(Instance& instance, const PropertyState& state) {
  auto& component = instance.Object().AddComponent<InstanceRule>();
  component.Initialize(instance, Engine::FieldTable::Of<InstanceRule>());
  UpdateProperty(component, state);
}

void Rule::UpdateProperty(InstanceProperty& component, const PropertyState& state) {
  component.ApplyPropertyState(state);
}

InstanceProperty* Rule::GetInstanceProperty(const Instance& instance) const {
  for (const auto& property : instance.Properties())
    if (auto* rule = dynamic_cast<InstanceRule*>(property.Get()); rule && rule->AppliesTo(*this)) return rule;
  return nullptr;
}

void Rule::UpdateInstance(const Instance& instance, const PropertyState& state) {
  if (InstanceProperty* component = GetInstanceProperty(instance)) UpdateProperty(*component, state);
}

size_t Rule::HiddenValueCount() const {
  const auto instructions = GetInstructions();
  return instructions ? instructions->states.size() : 0;
}

Engine::Class Rule::GetInstanceType() const { return Engine::Class::Of<InstanceRule>(); }

}  // namespace Kelbo
