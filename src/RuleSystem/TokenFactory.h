#pragma once

#include <memory>
#include <vector>

#include "RuleSystem/ParsingErrorStrategies.h"
#include "RuleSystem/RuleTypeRegistry.h"

namespace Kelbo {

class Instance;
class Rule;

// Where a player edits a rule: entries look here to offer fitting tokens.
class TokenFactory final : public ITokenFactory {
 public:
  TokenFactory(std::shared_ptr<Rule> rule, const RuleProcessor& processor, Engine::Ref<Instance> instance);

  const std::shared_ptr<Rule> rule;
  const Engine::Ref<Instance> instance;
  int pageIndex = 0;
  Tokens currentExpression;  // the line before the selected position
  ExpressionGroup currentExpressionGroup = ExpressionGroup::None;
  RuleType currentExpressionType;  // of what the next word belongs to; `Error` where there is nothing
  int currentResultIndex = 0;      // results before this line
  bool isCurrentCallable = false;

  void SelectPage(int index);
  // After lines changed.
  void EvaluateTypes();
  void SetLine(Parser& parser, Tokens expression);
  void SetCurrentExpression(ExpressionGroup group, int resultIndex, Parser& parser, Tokens expression);
  std::vector<TokenPtr> CreateTokens(const ITokenDefinition& definition) override {
    return definition.CreatePossibleTokens(*this);
  }
  void ScanAutocompleteTypes(const Segment* stopAtSegment);
  const RuleTypeRegistry& TypeRegistry() const { return _typeRegistry; }
  const PartialRuleTypeRegistry& AutocompleteTypeRegistry() const { return _autocompleteTypeRegistry; }

 private:
  static RuleType FindOperandType(Parser& parser, const Tokens& tokens);

  RuleTypeRegistry _typeRegistry;
  PartialRuleTypeRegistry _autocompleteTypeRegistry;
};

}  // namespace Kelbo
