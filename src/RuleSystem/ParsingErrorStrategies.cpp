#include "RuleSystem/ParsingErrorStrategies.h"

namespace Kelbo {
namespace {

// Of placeholders. No parser knows it, so their tokens are found in no list.
class PlaceholderDefinition final : public ITokenDefinition {
 public:
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 0; }
  void RegisterWithParser(Parser&) const override {
    throw Engine::Error("Trying to register empty token with a parser");
  }
  RuleType EvaluateType(const IToken&, std::span<const RuleType>) const override {
    throw Engine::Error("Trying to evaluate an empty token");
  }
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory&) const override {
    throw Engine::Error("Trying to create empty tokens");
  }
  TokenPtr CreateToken() const override { throw Engine::Error("Trying to create empty token"); }
};

ExpressionPtr Node(TokenPtr token, ExpressionPtr operand = nullptr) {
  ExpressionList operands;
  if (operand) operands.push_back(std::move(operand));
  return std::make_unique<RuleSystem::SimpleExpression>(std::move(token), std::move(operands));
}

}  // namespace

const ITokenDefinition& PlaceholderToken::Definition() const {
  static const PlaceholderDefinition definition;
  return definition;
}

RuleType PlaceholderToken::EvaluateType(std::span<const RuleType> input) const {
  return Definition().EvaluateType(*this, input);
}

void PlaceholderToken::SetValue(std::string_view) {
  throw Engine::Error("\"" + Name() + "\" takes no text.");
}

RuleType ErrorToken::EvaluateType(std::span<const RuleType> input) const {
  if (!currentOverride) throw Engine::Error("Current Override Not Set");
  std::vector<RuleType> types(input.begin(), input.end());
  // Operands that are still missing fit.
  types.resize(size_t(currentOverride->Definition().ArgumentCount()), RuleType::Any);
  return currentOverride->EvaluateType(types);
}

// ---- Throwing

static void Refuse(const IToken& found) {
  if (dynamic_cast<const EmptyToken*>(&found)) throw ParsingException("The line is not done yet.");
  throw ParsingException("“" + found.ValueString() + "” does not fit here.");
}

ExpressionPtr ParsingErrorStrategyThrow::ProcessPrefixError(const TokenPtr& found, const TokenDefinitions&) {
  Refuse(*found);
  return nullptr;
}

ExpressionPtr ParsingErrorStrategyThrow::ProcessPostfixError(const TokenPtr& found, ExpressionPtr left,
                                                             const TokenDefinitions&) {
  Refuse(*found);
  return left;
}

TokenPtr ParsingErrorStrategyThrow::ProcessUnexpectedToken(const TokenPtr&,
                                                           const ITokenDefinition& expected) {
  throw ParsingException("“" + expected.CreateToken()->Name() + "” is missing.");
}

// ---- Checking

ExpressionPtr ParsingErrorStrategyCheck::ProcessPrefixError(const TokenPtr&, const TokenDefinitions&) {
  success = false;
  return Node(std::make_shared<AnyToken>());
}

ExpressionPtr ParsingErrorStrategyCheck::ProcessPostfixError(const TokenPtr&, ExpressionPtr left,
                                                             const TokenDefinitions&) {
  success = false;
  return Node(std::make_shared<AnyToken>(), std::move(left));
}

TokenPtr ParsingErrorStrategyCheck::ProcessUnexpectedToken(const TokenPtr&,
                                                           const ITokenDefinition& expected) {
  success = false;
  return expected.CreateToken();
}

// ---- Extracting

std::shared_ptr<IToken> ParsingErrorStrategyExtract::Record(const TokenPtr& found,
                                                            const TokenDefinitions& possible, bool isPrefix) {
  if (!_errors.empty()) return std::make_shared<AnyToken>();
  std::vector<TokenPtr> tokens;
  // The cursor asks for the entries of one precedence.
  for (const ITokenDefinition* definition : possible) {
    if (definition->GetPrecedence() != found->GetPrecedence()) continue;
    for (TokenPtr& token : _factory.CreateTokens(*definition)) tokens.push_back(std::move(token));
  }
  return _errors.emplace_back(std::make_shared<ErrorToken>(isPrefix, std::move(tokens)));
}

ExpressionPtr ParsingErrorStrategyExtract::ProcessPrefixError(const TokenPtr& found,
                                                              const TokenDefinitions& possible) {
  return Node(Record(found, possible, true));
}

ExpressionPtr ParsingErrorStrategyExtract::ProcessPostfixError(const TokenPtr& found, ExpressionPtr left,
                                                               const TokenDefinitions& possible) {
  return Node(Record(found, possible, false), std::move(left));
}

// After a complete operand the missing token is one more way to go on; elsewhere it
// is an error of its own.
TokenPtr ParsingErrorStrategyExtract::ProcessUnexpectedToken(const TokenPtr&,
                                                             const ITokenDefinition& expected) {
  if (_errors.empty() || _errors.back()->isPrefix) _errors.push_back(std::make_shared<ErrorToken>(true));
  _errors.back()->possibleTokens.push_back(expected.CreateToken());
  return expected.CreateToken();
}

}  // namespace Kelbo
