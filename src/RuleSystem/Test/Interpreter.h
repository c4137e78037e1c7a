#pragma once

#include "RuleSystem/Test/Definitions.h"

namespace Kelbo::RuleSystem::Test {

// Runs programs whose words come from `Definitions`.
class Interpreter {
 public:
  using Code = std::vector<TokenPtr>;  // operands stand before what takes them
  static Code Process(const ExpressionList& statements);
  // What the program returns, if it does.
  static std::optional<RuleValue> Interpret(const Code& code);
};

// Writes parse trees, each node with its number.
class ExperimentPrinter {
 public:
  // These stand after their operand.
  explicit ExperimentPrinter(TokenDefinitions postfixTokens) : _postfixTokens(std::move(postfixTokens)) {}
  std::string Print(const ExpressionList& expressions);

 private:
  void PrintLines(const ExpressionList& expressions);
  void PrintNode(const Expression& expression);
  void PrintOperands(const SimpleExpression& expression);

  const TokenDefinitions _postfixTokens;
  std::string _text;
  int _index = 0;
};

}  // namespace Kelbo::RuleSystem::Test
