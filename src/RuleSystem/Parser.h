#pragma once

#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "Engine/Core/Errors.h"
#include "Engine/Core/OrderedMap.h"
#include "RuleSystem/IToken.h"

namespace Kelbo {

class Parser;

// A token of a line in the order of evaluation: operands stand before it.
struct PostfixToken {
  TokenPtr token;
  int length = 1;  // of the token and all that belongs to its operands
};
using PostfixList = std::vector<PostfixToken>;

// The parse tree. Its nodes share the tokens that were parsed.
namespace RuleSystem {

class Expression {
 public:
  explicit Expression(TokenPtr nodeToken) : token(std::move(nodeToken)) {}
  virtual ~Expression() = default;
  const TokenPtr token;

  // Once only: the tokens of jumps learn their distances.
  virtual void ConvertToRPN(PostfixList& list);
  virtual RuleType EvaluateType() const;
  // Children come before their node.
  virtual void Traverse(const std::function<void(Expression&)>& walker);
};

}  // namespace RuleSystem

using ExpressionPtr = std::unique_ptr<RuleSystem::Expression>;
using ExpressionList = std::vector<ExpressionPtr>;

namespace RuleSystem {

class SimpleExpression final : public Expression {
 public:
  explicit SimpleExpression(TokenPtr nodeToken, ExpressionList nodeOperands = {})
      : Expression(std::move(nodeToken)), operands(std::move(nodeOperands)) {}
  const ExpressionList operands;

  void ConvertToRPN(PostfixList& list) override;
  RuleType EvaluateType() const override;
  void Traverse(const std::function<void(Expression&)>& walker) override;
};

// A named list of statements. No parselet makes one; the parser's workbench runs them.
class FunctionExpression final : public Expression {
 public:
  FunctionExpression(TokenPtr nodeToken, TokenPtr name, ExpressionList body)
      : Expression(std::move(nodeToken)), _name(std::move(name)), _body(std::move(body)) {}

  std::string Name() const { return _name->ValueString(); }
  void ConvertToRPN(PostfixList& list) override;
  void Traverse(const std::function<void(Expression&)>&) override {}

 private:
  TokenPtr _name;
  ExpressionList _body;
};

}  // namespace RuleSystem

using TokenDefinitions = std::vector<const ITokenDefinition*>;

// What a syntax error means. Parsing goes on with what is returned.
class IParsingErrorStrategy {
 public:
  virtual ~IParsingErrorStrategy() = default;
  // No operand starts with the found token.
  virtual ExpressionPtr ProcessPrefixError(const TokenPtr& found, const TokenDefinitions& possible) = 0;
  // Nothing goes on after a complete operand with the found token.
  virtual ExpressionPtr ProcessPostfixError(const TokenPtr& found, ExpressionPtr left,
                                            const TokenDefinitions& possible) = 0;
  virtual TokenPtr ProcessUnexpectedToken(const TokenPtr& found, const ITokenDefinition& expected) = 0;
  // An operand that reaches the end of the input; inner ones come first. Infix words that bind
  // tighter than the precedence would still belong to it.
  virtual void ProcessOpenOperand(const RuleSystem::Expression&, int /*precedence*/, int /*firstToken*/) {}
};

// How tokens of an entry are parsed, by where they stand.
class IPrefixParselet {
 public:
  virtual ~IPrefixParselet() = default;
  virtual ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const = 0;
};
class IInfixParselet {
 public:
  virtual ~IInfixParselet() = default;
  virtual ExpressionPtr Parse(Parser& parser, ExpressionPtr left, const TokenPtr& token) const = 0;
};
class IStatementParselet {
 public:
  virtual ~IStatementParselet() = default;
  virtual ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const = 0;
};

// Turns tokens into a tree by precedence climbing. The entries bring the grammar:
// each adds its parselet when the parser is made.
class Parser {
 public:
  // The semicolon closes every statement that is no block; may be null.
  explicit Parser(const TokenDefinitions& definitions, TokenPtr semicolon = nullptr);

  // An entry that has one of the kind already throws ArgumentError.
  void RegisterOperator(const ITokenDefinition& definition, std::unique_ptr<IPrefixParselet> parselet);
  void RegisterOperator(const ITokenDefinition& definition, std::unique_ptr<IInfixParselet> parselet);
  void RegisterOperator(const ITokenDefinition& definition, std::unique_ptr<IStatementParselet> parselet);

  // The strategy must outlive the parse.
  void Load(std::vector<TokenPtr> tokens, IParsingErrorStrategy& errorStrategy);
  template <class T>
  void Load(const std::vector<std::shared_ptr<T>>& tokens, IParsingErrorStrategy& errorStrategy) {
    Load(std::vector<TokenPtr>(tokens.begin(), tokens.end()), errorStrategy);
  }

  // What can start an operand, and what can go on after one.
  TokenDefinitions PrefixDefinitions() const;
  TokenDefinitions InfixDefinitions() const;

  // Its infix operators all bind tighter than the precedence.
  ExpressionPtr ParseNextExpression(int precedence = 0);
  ExpressionPtr ParseNextStatement();
  ExpressionList ParseAll();
  ExpressionPtr AddToken(ExpressionPtr expression, const TokenPtr& token);

  bool CheckAhead(const ITokenDefinition& expected);
  // Past the end it is an `EmptyToken`.
  const TokenPtr& LookAhead();
  TokenPtr ConsumeNext(const ITokenDefinition* expected = nullptr);

 private:
  template <class T>
  using Parselets = Engine::OrderedMap<const ITokenDefinition*, std::unique_ptr<T>>;

  Parselets<IPrefixParselet> _prefixParselets;
  Parselets<IInfixParselet> _infixParselets;
  Parselets<IStatementParselet> _statementParselets;
  TokenPtr _semicolon;
  std::vector<TokenPtr> _tokens;
  size_t _next = 0;
  size_t _length = 0;  // of the input, without what is made up past its end
  int _depth = 0;      // of nested operands; stored rules must not exhaust the stack
  TokenDefinitions _possibleTokens;
  IParsingErrorStrategy* _errorStrategy = nullptr;
};

}  // namespace Kelbo
