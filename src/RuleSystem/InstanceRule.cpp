#include "RuleSystem/InstanceRule.h"

#include <algorithm>
#include <utility>

#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Scene/SceneObject.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleCode.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleProcessor.h"
#include "RuleSystem/RuntimeEvaluator.h"
#include "Runtime/Game.h"
#include "Runtime/Instance.h"
#include "Runtime/ParameterKinds.h"
#include "Runtime/PropertyState.h"

namespace Kelbo {

void InstanceRule::Describe(Engine::Fields<InstanceRule>& f) { f.Base<InstanceProperty>(); }

void InstanceRule::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _pages.clear();
  _questions.clear();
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
    // Its wait is over. If "go to world" stores it now, it must not go on from there when the hero returns:
    // that would send him away again.
    const int place = std::exchange(indexes[page], 0).ToInt();
    indexes[page] = evaluator.Evaluate(context, *_instructions, int(page), place, log, game);
    if (context.flowControlCommand == FlowControlCommand::YieldRule) break;
  }
  const int next = page < _pages.size() ? int(page) : 0;
  if (next != start) _statementIndex.SetValue(next);
}

// ---- The end of the instance

void InstanceRule::NoteQuestionForEnd(const RuleCode& code, int operation, bool answer,
                                      const RuleValue* registers) {
  constexpr size_t mostQuestions = 20;  // each keeps the variables of its page
  auto question = std::ranges::find_if(
      _questions, [&](const auto& each) { return each.code == &code && each.operation == operation; });
  if (GetInstance().state == ExecutionState::Destroyed) {
    if (question != _questions.end()) question->frame = -1;
    return;
  }
  if (question == _questions.end()) {
    if (_questions.size() == mostQuestions) return;
    question = _questions.insert(question, {&code, operation});
  }
  question->frame = Engine::App::Current().clock.FrameCount();
  question->answer = answer;
  question->registers.assign(registers, registers + code.registerCount);
}

void InstanceRule::TellOfEnd(Game& game) {
  for (const QuestionForEnd& question : _questions) {
    if (!isEnabled || question.frame != Engine::App::Current().clock.FrameCount()) continue;
    // A block is its condition, the first branch up to a jump, and what that jump leaps over.
    RuleCode block = *question.code;
    const RuleOperation asks = block.operations[size_t(question.operation)];
    const int condition = block.operationOf[size_t(asks.instruction)], leap = asks.jump - 1;
    const int first = question.answer ? asks.jump : question.operation + 1;
    const int end = question.answer ? block.operations[size_t(leap)].jump : leap;
    for (int i = 0; i < int(block.operations.size()); ++i)
      if ((i < condition || i > question.operation) && (i < first || i >= end))
        block.operations[size_t(i)].opcode = RuleOpcode::End;
    EvaluationContext context(this);
    game.Evaluator().EvaluateFrom(context, *_instructions, block, condition, question.registers, game.Log(),
                                  &game);
  }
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
