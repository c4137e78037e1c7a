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
class RuleCode;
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

  // A block of this rule has got its answer to a condition with "was destroyed".
  void NoteQuestionForEnd(const RuleCode& code, int operation, bool answer, const RuleValue* registers);
  // The instance is destroyed. The blocks that asked before that in this frame ask again, and run the
  // branch that they have not taken. Nothing else does: it has had its turn, and would count twice.
  void TellOfEnd(Game& game);

 private:
  struct QuestionForEnd {
    const RuleCode* code;
    int operation;
    int64_t frame = -1;  // in which it was last asked, if that was too early
    bool answer = false;
    std::vector<RuleValue> registers = {};  // as they were then
  };

  void CheckIndexes();

  std::shared_ptr<const Rule> _rule;
  std::shared_ptr<const RuleInstructions> _instructions;  // null where the rule did not compile
  std::vector<EvaluationContext> _pages;
  std::vector<QuestionForEnd> _questions;
  InstanceParameter<std::shared_ptr<NumberList>> _instructionIndexes;  // where to go on, for each page
  InstanceParameter<Number> _statementIndex;                           // the page to start with
};

}  // namespace Kelbo
