#pragma once

#include <memory>
#include <string>
#include <vector>

#include "RuleSystem/Token.h"

namespace Kelbo {

class IStatefulToken;
class RuleCode;

// Where in a rule an instruction stands; all count from 0.
struct InstructionPosition {
  int tokenIndex = 0;       // in the line's order of evaluation
  int statementIndex = 0;   // the page, among pages or among callables
  int resultIndex = 0;      // the line result that is stored next
  int expressionIndex = 0;  // the line
  int pageIndex = 0;        // among all pages of the rule, as the editor counts them
  std::string ToText() const;
  bool operator==(const InstructionPosition&) const = default;
};

struct Instruction {
  InstructionPosition position;
  std::shared_ptr<Token> token;
  int length = 1;       // with those of its operands, which stand before it
  std::string fault{};  // why its line fails when it runs
};

// One page in the order of evaluation. Made at every start of a game and shared by
// all instances; `code` is what runs.
struct StatementInstructionList {
  std::vector<Instruction> instructions;
  int resultCount = 0;
  std::shared_ptr<const RuleCode> code;
};
struct CallableInstructionList : StatementInstructionList {
  std::string guid;
  std::vector<std::string> argumentGuids;
};
struct RuleInstructions {
  std::vector<StatementInstructionList> pages;
  std::vector<CallableInstructionList> callables;
  // The tokens with memory, each once, though it may stand in two places.
  std::vector<std::shared_ptr<const IStatefulToken>> states;
};

}  // namespace Kelbo
