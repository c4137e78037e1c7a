#include "RuleSystem/TokenFactory.h"

#include <algorithm>

#include "RuleSystem/Rule.h"

namespace Kelbo {
namespace {

struct TokenHash {
  size_t operator()(const std::shared_ptr<Token>& token) const { return token->Hash(); }
};
struct SameToken {
  bool operator()(const std::shared_ptr<Token>& a, const std::shared_ptr<Token>& b) const {
    return a->Equals(*b);
  }
};

// Finds the type of what stands before the end of a line: the part of it to which the next
// word would belong.
class OperandType final : public IParsingErrorStrategy {
 public:
  RuleType type = RuleType::Error;

  ExpressionPtr ProcessPrefixError(const TokenPtr&, const TokenDefinitions&) override {
    _isOver = true;
    return Any();
  }
  ExpressionPtr ProcessPostfixError(const TokenPtr&, ExpressionPtr left, const TokenDefinitions&) override {
    if (!std::exchange(_isOver, true)) type = left->EvaluateType();
    return Any();
  }
  TokenPtr ProcessUnexpectedToken(const TokenPtr&, const ITokenDefinition& expected) override {
    return expected.CreateToken();
  }

 private:
  static ExpressionPtr Any() {
    return std::make_unique<RuleSystem::SimpleExpression>(std::make_shared<AnyToken>());
  }
  bool _isOver = false;
};

}  // namespace

// ---- Where the player edits

TokenFactory::TokenFactory(std::shared_ptr<Rule> editedRule, const RuleProcessor& processor,
                           Engine::Ref<Instance> editedInstance)
    : rule(std::move(editedRule)),
      instance(editedInstance),
      _typeRegistry(processor),
      _autocompleteTypeRegistry(processor) {}

void TokenFactory::SelectPage(int index) {
  isCurrentCallable = dynamic_cast<const Callable*>(rule->Functions().at(size_t(index)).get());
  pageIndex = index;
  EvaluateTypes();
}

void TokenFactory::EvaluateTypes() {
  Function& page = *rule->Functions().at(size_t(pageIndex));
  page.AssignIndices();
  _typeRegistry.ScanTypes(page.segments);
}

void TokenFactory::SetCurrentExpression(ExpressionGroup group, int resultIndex, Parser& parser,
                                        Tokens expression) {
  currentExpression = std::move(expression);
  currentExpressionType = FindOperandType(parser, currentExpression);
  currentExpressionGroup = group;
  currentResultIndex = resultIndex;
}

RuleType TokenFactory::FindOperandType(Parser& parser, const Tokens& tokens) {
  std::vector<TokenPtr> line(tokens.begin(), tokens.end());
  line.push_back(std::make_shared<EmptyToken>(int(Precedence::Function)));
  OperandType operand;
  parser.Load(std::move(line), operand);
  try {
    parser.ParseNextExpression();
  } catch (const ParsingException&) {
    return RuleType::Error;
  }
  return operand.type;
}

void TokenFactory::ScanAutocompleteTypes(const Segment* stopAtSegment) {
  _autocompleteTypeRegistry.ScanTypes(rule->Functions().at(size_t(pageIndex))->segments, stopAtSegment);
}

// ---- What may come next

Autocompleter::Autocompleter(std::shared_ptr<Parser> parser, TokenFactory& factory)
    : _parser(std::move(parser)), _factory(factory), _errorStrategy(factory) {}

Tokens Autocompleter::GenerateAutocomplete(const Tokens& tokens, const Types& disallowedTypes,
                                           const Segment* stopAtSegment,
                                           const Definitions& disallowedTokens) {
  _factory.ScanAutocompleteTypes(stopAtSegment);
  Tokens proposed;
  std::unordered_set<std::shared_ptr<Token>, TokenHash, SameToken> seen;
  for (int precedence = 0; precedence < int(Precedence::Max); ++precedence)
    for (const auto& token : GeneratePossibleTokens(tokens, precedence, disallowedTypes))
      if (!disallowedTokens.contains(&token->Definition()) && seen.insert(token).second)
        proposed.push_back(token);
  return proposed;
}

Tokens Autocompleter::GeneratePossibleTokens(const Tokens& tokens, int precedence,
                                             const Types& disallowedTypes) {
  Tokens fitting;
  for (const TokenPtr& token :
       FindFitting(*_parser, _errorStrategy, {tokens.begin(), tokens.end()}, precedence, disallowedTypes))
    fitting.push_back(std::dynamic_pointer_cast<Token>(token));
  return fitting;
}

std::vector<TokenPtr> Autocompleter::FindFitting(Parser& parser, ParsingErrorStrategyExtract& errorStrategy,
                                                 std::vector<TokenPtr> line, int precedence,
                                                 const Types& disallowedTypes) {
  line.push_back(std::make_shared<EmptyToken>(precedence));
  errorStrategy.ClearErrors();
  parser.Load(std::move(line), errorStrategy);
  ExpressionPtr expression;
  try {
    expression = parser.ParseNextExpression();
  } catch (const ParsingException&) {
    return {};  // too long or too deep to go on
  }
  if (errorStrategy.Errors().empty()) return {};

  // The whole line is typed with each candidate in turn.
  ErrorToken& error = *errorStrategy.Errors().front();
  std::vector<TokenPtr> fitting;
  for (const TokenPtr& candidate : error.possibleTokens) {
    error.currentOverride = candidate.get();
    const RuleType type = expression->EvaluateType();
    if (std::find(disallowedTypes.begin(), disallowedTypes.end(), type) == disallowedTypes.end())
      fitting.push_back(candidate);
  }
  return fitting;
}

}  // namespace Kelbo
