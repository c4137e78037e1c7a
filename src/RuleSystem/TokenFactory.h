#pragma once

#include <memory>
#include <unordered_set>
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

// Proposes what may come next at the end of a line.
class Autocompleter {
 public:
  Autocompleter(std::shared_ptr<Parser> parser, TokenFactory& factory);

  using Types = std::vector<RuleType>;
  using Definitions = std::unordered_set<const ITokenDefinition*>;
  // Loosely binding tokens first, each once. None would give the line a disallowed type.
  Tokens GenerateAutocomplete(const Tokens& tokens, const Types& disallowedTypes,
                              const Segment* stopAtSegment, const Definitions& disallowedTokens = {});
  Tokens GeneratePossibleTokens(const Tokens& tokens, int precedence, const Types& disallowedTypes);
  // The same with any parser and its own kind of tokens.
  static std::vector<TokenPtr> FindFitting(Parser& parser, ParsingErrorStrategyExtract& errorStrategy,
                                           std::vector<TokenPtr> line, int precedence,
                                           const Types& disallowedTypes);

 private:
  std::shared_ptr<Parser> _parser;
  TokenFactory& _factory;
  ParsingErrorStrategyExtract _errorStrategy;
};

}  // namespace Kelbo
