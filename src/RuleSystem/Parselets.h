#pragma once

#include "RuleSystem/Parser.h"

namespace Kelbo {

enum class Associativity { Left, Right };

// ---- Operands

// A token that is complete by itself.
class LiteralParselet final : public IPrefixParselet {
 public:
  ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const override;
};
class PrefixOperatorParselet final : public IPrefixParselet {
 public:
  ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const override;
};
class DoublePrefixOperatorParselet final : public IPrefixParselet {
 public:
  ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const override;
};
// Leaves no token of its own.
class ParenthesisParselet final : public IPrefixParselet {
 public:
  explicit ParenthesisParselet(const ITokenDefinition& closeBracket) : _closeBracket(closeBracket) {}
  ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const override;

 private:
  const ITokenDefinition& _closeBracket;
};
// As many operands as the called page has arguments.
class DynamicArgumentParselet final : public IPrefixParselet {
 public:
  ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const override;
};

// ---- After a complete operand

class BinaryOperatorParselet final : public IInfixParselet {
 public:
  explicit BinaryOperatorParselet(Associativity associativity = Associativity::Left)
      : _associativity(associativity) {}
  ExpressionPtr Parse(Parser& parser, ExpressionPtr left, const TokenPtr& token) const override;

 private:
  Associativity _associativity;
};
class PostfixOperatorParselet final : public IInfixParselet {
 public:
  ExpressionPtr Parse(Parser& parser, ExpressionPtr left, const TokenPtr& token) const override;
};
// With a colon between the last two.
class TernaryParselet final : public IInfixParselet {
 public:
  explicit TernaryParselet(const ITokenDefinition& colon) : _colon(colon) {}
  ExpressionPtr Parse(Parser& parser, ExpressionPtr left, const TokenPtr& token) const override;

 private:
  const ITokenDefinition& _colon;
};
// The token stands between the first operand and the others: three to six in all.
class GenericParselet final : public IInfixParselet {
 public:
  explicit GenericParselet(int operandCount) : _operandCount(operandCount) {}
  ExpressionPtr Parse(Parser& parser, ExpressionPtr left, const TokenPtr& token) const override;

 private:
  int _operandCount;
};

// ---- Blocks

struct BlockDefinitions {
  const ITokenDefinition* jump;
  const ITokenDefinition* jumpIfFalse;
  const ITokenDefinition* elseToken;  // none for loops
  const ITokenDefinition* endToken;
  const ITokenDefinition* blockStart;
  const ITokenDefinition* blockEnd;
};

namespace RuleSystem {

// A block: its condition and one or two arms. The block's own token only types it.
class BlockExpression final : public Expression {
 public:
  BlockExpression(TokenPtr blockToken, const BlockDefinitions& definitions, bool isLoop,
                  ExpressionPtr blockCondition, ExpressionList thenArm, ExpressionList elseArm = {});
  const bool loops;
  const ExpressionPtr condition;
  const ExpressionList block, elseBlock;

  void ConvertToRPN(PostfixList& list) override;
  RuleType EvaluateType() const override;
  void Traverse(const std::function<void(Expression&)>& walker) override;

 private:
  TokenPtr _jump, _jumpIfFalse;
};

}  // namespace RuleSystem

class IfParselet final : public IStatementParselet {
 public:
  explicit IfParselet(BlockDefinitions definitions) : _definitions(definitions) {}
  ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const override;

 private:
  BlockDefinitions _definitions;
};
class WhileParselet final : public IStatementParselet {
 public:
  explicit WhileParselet(BlockDefinitions definitions) : _definitions(definitions) {}
  ExpressionPtr Parse(Parser& parser, const TokenPtr& token) const override;

 private:
  BlockDefinitions _definitions;
};

}  // namespace Kelbo
