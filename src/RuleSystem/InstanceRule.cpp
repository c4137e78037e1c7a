#include "RuleSystem/InstanceRule.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"
#include "Engine/Scene/SceneObject.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleCode.h"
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
  _toldAlive.assign(_pages.size(), -1);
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

// ---- The end of the instance

// The page with only those of its outermost lines and blocks that ask "this was destroyed", and
// the lines that give them their variables. All else has had its turn, and would count twice.
static std::shared_ptr<const RuleCode> OnlyQuestionsForEnd(const RuleCode& page) {
  const std::vector<Instruction>& all = page.instructions;
  const auto entry = [&](size_t i) -> const TokenDefinition& {
    return static_cast<const TokenDefinition&>(all[i].token->Definition());
  };
  std::vector<bool> isLeftOut(all.size() + 1);
  size_t afterLastQuestion = 0;
  for (size_t start = 0, end = 0; start < all.size(); start = end) {
    bool asks = false, setsVariable = false;
    const int line = all[start].position.expressionIndex;
    for (int depth = 0; end < all.size() && (depth > 0 || all[end].position.expressionIndex == line); ++end) {
      if (const auto* block = dynamic_cast<const BlockTokenDefinition*>(&entry(end)))
        depth += block->isStart ? 1 : -1;
      setsVariable = setsVariable || (depth == 0 && entry(end).name == "SetVariableActionDefinition");
      asks = asks || (end > start && entry(end).name == "IsInStateFunction.Destroyed" &&
                      entry(end - 1).name == "CurrentInstanceTokenDefinition");
    }
    for (size_t i = start; i < end; ++i) isLeftOut[i] = !asks && !setsVariable;
    if (asks) afterLastQuestion = end;
  }
  for (size_t i = afterLastQuestion; i < all.size(); ++i) isLeftOut[i] = true;
  auto code = std::make_shared<RuleCode>(page);
  for (size_t i = 0; i + 1 < code->operations.size(); ++i)
    if (RuleOperation& operation = code->operations[i]; isLeftOut[size_t(operation.instruction)]) {
      operation.opcode = RuleOpcode::Jump;
      operation.jump = int(i) + 1;
    }
  return code;
}

void InstanceRule::NoteQuestionForEnd(const EvaluationContext& page, bool answer) {
  for (size_t i = 0; i < _pages.size(); ++i)
    if (&_pages[i] == &page) _toldAlive[i] = answer ? -1 : Engine::App::Current().clock.FrameCount();
}

void InstanceRule::TellOfEnd(Game& game) {
  for (size_t page = 0; isEnabled && page < _pages.size(); ++page) {
    if (_toldAlive[page] != Engine::App::Current().clock.FrameCount()) continue;
    RuleInstructions questions{{_instructions->pages[page]}, _instructions->callables, {}};
    questions.pages[0].code = OnlyQuestionsForEnd(*questions.pages[0].code);
    EvaluationContext context(this);
    game.Evaluator().Evaluate(context, questions, 0, 0, game.Log(), &game);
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
