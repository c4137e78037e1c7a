#pragma once

#include <deque>
#include <optional>

#include "RuleSystem/Parser.h"
#include "RuleSystem/Segment.h"

namespace Kelbo {

// Where something stands or is missing at the end of a line.
struct OpenOperand {
  const OpenOperand* around = nullptr;  // the operand that holds the word; null for the line itself
  std::shared_ptr<Token> word;          // whose operand it is; null in a bracket and for the line
  std::vector<RuleType> before;         // the word's earlier operands
  int missing = 0;                      // its operands after this one
  int nextPrecedence = 0;               // of the first of these
  int precedence = 0;                   // what binds tighter belongs to this operand
  int firstToken = 0;
  std::optional<RuleType> type;  // of what stands there, if anything does
};

// A line that is being written, as the parser sees it: what its end belongs to.
class OpenLine {
 public:
  OpenLine(Parser& parser, const Tokens& tokens);

  // Cannot become a line, whatever is added.
  bool IsBroken() const { return _operands.empty(); }
  // The outermost is the line, the last one reaches least far back.
  const std::deque<OpenOperand>& Operands() const { return _operands; }

  // Of the whole, where nothing is missing; else `Error`.
  RuleType Type() const;

  // The type of a word after these operands; `Error` also where one of them is no value.
  static RuleType TypeOf(const Token& word, std::span<const RuleType> operands);
  static RuleType TypeOf(const RuleSystem::Expression& part);
  static bool IsValue(const RuleType& type);

 private:
  std::deque<OpenOperand> _operands;  // they point to each other
};

}  // namespace Kelbo
