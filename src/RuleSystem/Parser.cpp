/*
 * Turns a list of tokens into a tree and a tree into a flat list in order of evaluation.
 * Definitions register their parselets when the parser is made; Load then sets the input, and must
 * come before any parsing. ParseNextExpression and the parselets call each other, sharing the
 * position in the token list and the depth of nesting. Syntax errors go to the loaded strategy,
 * which either throws or returns something to go on with.
 */
#include "RuleSystem/Parser.h"

#include "RuleSystem/EvaluationContext.h"
#include "RuleSystem/ParsingErrorStrategies.h"

namespace Kelbo {
namespace {

template <class Map>
void AddKeys(const Map& parselets, TokenDefinitions& definitions) {
  for (const auto& entry : parselets) definitions.push_back(entry.first);
}

// The kinds have separate maps, so one definition can have both a prefix and an infix parselet, as
// a minus sign would need.
template <class Map, class T>
void Register(Map& parselets, const ITokenDefinition& definition, std::unique_ptr<T> parselet) {
  if (!parselets.Insert(&definition, std::move(parselet)))
    throw Engine::ArgumentError("An entry has two parselets of one kind.");
}

}  // namespace

// ---- The tree

namespace RuleSystem {

void Expression::ConvertToRPN(PostfixList& list) { list.push_back({token}); }
RuleType Expression::EvaluateType() const { return token->EvaluateType({}); }
void Expression::Traverse(const std::function<void(Expression&)>& walker) { walker(*this); }

// "a + b * c" becomes a b c * + with lengths 1 1 1 3 5. A length covers the token and its
// operands, so a reader going backwards can step over a whole operand.
void SimpleExpression::ConvertToRPN(PostfixList& list) {
  size_t start = list.size();
  for (const ExpressionPtr& operand : operands) operand->ConvertToRPN(list);
  list.push_back({token, int(list.size() - start) + 1});
}

RuleType SimpleExpression::EvaluateType() const {
  std::vector<RuleType> types;
  types.reserve(operands.size());
  for (const ExpressionPtr& operand : operands) types.push_back(operand->EvaluateType());
  return token->EvaluateType(types);
}

void SimpleExpression::Traverse(const std::function<void(Expression&)>& walker) {
  for (const ExpressionPtr& operand : operands) operand->Traverse(walker);
  walker(*this);
}

void FunctionExpression::ConvertToRPN(PostfixList& list) {
  for (const ExpressionPtr& statement : _body) statement->ConvertToRPN(list);
}

}  // namespace RuleSystem

// ---- The parser

Parser::Parser(const TokenDefinitions& definitions, TokenPtr semicolon) : _semicolon(std::move(semicolon)) {
  // Definitions call back RegisterOperator on this unfinished parser, which works because its maps
  // are already constructed.
  for (const ITokenDefinition* definition : definitions) definition->RegisterWithParser(*this);
}

void Parser::RegisterOperator(const ITokenDefinition& definition, std::unique_ptr<IPrefixParselet> parselet) {
  Register(_prefixParselets, definition, std::move(parselet));
}
void Parser::RegisterOperator(const ITokenDefinition& definition, std::unique_ptr<IInfixParselet> parselet) {
  Register(_infixParselets, definition, std::move(parselet));
}
void Parser::RegisterOperator(const ITokenDefinition& definition,
                              std::unique_ptr<IStatementParselet> parselet) {
  Register(_statementParselets, definition, std::move(parselet));
}

TokenDefinitions Parser::PrefixDefinitions() const {
  TokenDefinitions definitions;
  AddKeys(_prefixParselets, definitions);
  return definitions;
}

TokenDefinitions Parser::InfixDefinitions() const {
  TokenDefinitions definitions;
  AddKeys(_infixParselets, definitions);
  return definitions;
}

// The depth must be reset, since an exception leaves it raised. The length is stored now because
// LookAhead later adds to the tokens.
void Parser::Load(std::vector<TokenPtr> tokens, IParsingErrorStrategy& errorStrategy) {
  _tokens = std::move(tokens);
  _length = _tokens.size();
  _next = 0;
  _depth = 0;
  _possibleTokens.clear();
  _errorStrategy = &errorStrategy;
}

// If + has precedence 4 and * has 5, the operand after + is parsed at 4 and takes a following *.
// The operand after * is parsed at 5 and leaves a following + to the outer call, which takes the
// product as its left side.
ExpressionPtr Parser::ParseNextExpression(int precedence) {
  // Tokens made up past the end count here too, which also limits how far a strategy can carry the
  // parse.
  if (_depth >= RuleLimits::nesting || _tokens.size() > RuleLimits::lineTokens)
    throw ParsingException("The line is too long.");
  ++_depth;
  const size_t first = _next;
  TokenPtr token = ConsumeNext();
  ExpressionPtr left;
  if (const auto* parselet = _prefixParselets.Find(&token->Definition())) {
    left = (*parselet)->Parse(*this, token);
  } else {
    AddKeys(_prefixParselets, _possibleTokens);
    left = _errorStrategy->ProcessPrefixError(token, _possibleTokens);
  }
  while (precedence < LookAhead()->GetPrecedence()) {
    const ITokenDefinition* definition = &LookAhead()->Definition();
    // Infix is tried first: a word that could also start an operand goes on with the one before
    // it.
    if (const auto* parselet = _infixParselets.Find(definition)) {
      TokenPtr next = ConsumeNext();
      left = (*parselet)->Parse(*this, std::move(left), next);
    } else if (_statementParselets.Contains(definition) || _prefixParselets.Contains(definition)) {
      break;  // it starts the next statement or operand: "max 1 abs x"
    } else {
      // The token is consumed although it does not fit, so the loop advances if the strategy
      // returns.
      left = AddToken(std::move(left), ConsumeNext());
    }
  }
  --_depth;
  // Inner calls return earlier, hence the order from inside out. Looking ahead does not move
  // `_next`, so an operand is open only once the whole input has been consumed.
  if (_next >= _length) _errorStrategy->ProcessOpenOperand(*left, precedence, int(first));
  return left;
}

ExpressionPtr Parser::ParseNextStatement() {
  _possibleTokens.clear();
  if (const auto* parselet = _statementParselets.Find(&LookAhead()->Definition())) {
    // Blocks and operands share one depth, as both use the stack.
    if (_depth >= RuleLimits::nesting) throw ParsingException("The blocks are nested too deeply.");
    ++_depth;
    ExpressionPtr block = (*parselet)->Parse(*this, ConsumeNext());
    --_depth;
    return block;
  }
  // A line can also start with a block.
  AddKeys(_statementParselets, _possibleTokens);
  ExpressionPtr expression = ParseNextExpression();
  // The semicolon is not read from the input. It is applied like an infix word with the expression
  // as its left side, and the statements share the one token.
  return _semicolon ? AddToken(std::move(expression), _semicolon) : std::move(expression);
}

// Ends because each statement consumes at least one token.
ExpressionList Parser::ParseAll() {
  ExpressionList statements;
  while (!dynamic_cast<const EmptyToken*>(LookAhead().get())) statements.push_back(ParseNextStatement());
  return statements;
}

// The token must already be consumed or come from elsewhere; its parselet may read further
// operands from the input.
ExpressionPtr Parser::AddToken(ExpressionPtr expression, const TokenPtr& token) {
  if (const auto* parselet = _infixParselets.Find(&token->Definition()))
    return (*parselet)->Parse(*this, std::move(expression), token);
  TokenDefinitions possible;
  AddKeys(_infixParselets, possible);
  return _errorStrategy->ProcessPostfixError(token, std::move(expression), possible);
}

// Compares addresses, so an equal copy of a definition does not match.
bool Parser::CheckAhead(const ITokenDefinition& expected) { return &LookAhead()->Definition() == &expected; }

// The reference holds only until the list grows, so keep a copy of the token across further
// parsing.
const TokenPtr& Parser::LookAhead() {
  if (_next == _tokens.size()) _tokens.push_back(std::make_shared<EmptyToken>());
  return _tokens[_next];
}

// A token that was not expected is consumed as well, and the strategy's token is returned in its
// place. Since LookAhead runs first, `_next` gets at most to the end of the list.
TokenPtr Parser::ConsumeNext(const ITokenDefinition* expected) {
  TokenPtr token = LookAhead();
  ++_next;
  if (expected && &token->Definition() != expected)
    return _errorStrategy->ProcessUnexpectedToken(token, *expected);
  return token;
}

}  // namespace Kelbo
