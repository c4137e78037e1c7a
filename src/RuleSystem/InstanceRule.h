#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "RuleSystem/EvaluationContext.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/InstanceProperty.h"

namespace Kelbo {

class NumberList;
class Rule;
class RuleSystemLog;
class RuntimeEvaluator;
struct RuleInstructions;

// Runs a rule's pages for one instance, each once in every frame. A page that waits
// goes on where it stopped.
class InstanceRule final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceRule>& f);

  const Rule& GetRule() const { return *_rule; }
  const std::shared_ptr<const Rule>& RulePointer() const { return _rule; }
  bool AppliesTo(const Rule& rule) const { return _rule.get() == &rule; }
  // While it is off, its pages neither run nor lose their place.
  bool isEnabled = true;

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void StartProperty(Game&) override { isEnabled = true; }
  void UpdateProperty(Game& game) override;
  // The same without a game, as far as its words need none.
  void RunPages(RuntimeEvaluator& evaluator, RuleSystemLog* log, Game* game = nullptr);

  // A page, maybe one of this rule, has asked whether the rule's instance was destroyed.
  void NoteQuestionForEnd(const EvaluationContext& page, bool answer);
  // The instance has destroyed itself. Pages that asked too early in this frame ask again.
  void TellOfEnd(Game& game);

 private:
  void CheckIndexes();

  std::shared_ptr<const Rule> _rule;
  std::shared_ptr<const RuleInstructions> _instructions;  // null where the rule did not compile
  std::vector<EvaluationContext> _pages;
  std::vector<int64_t> _toldAlive;  // for each page: the frame in which that was its last answer
  InstanceParameter<std::shared_ptr<NumberList>> _instructionIndexes;  // where to go on, for each page
  InstanceParameter<Number> _statementIndex;                           // the page to start with
};

}  // namespace Kelbo
