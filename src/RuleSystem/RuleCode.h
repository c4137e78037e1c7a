#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "RuleSystem/TokenDefinitions/Entry.h"

namespace Kelbo {

class Token;

// What the machine does in one step.
enum class RuleOpcode : uint8_t {
  Copy,
  // On two numbers without a call; anything else goes to the entry's overloads.
  Add,
  Subtract,
  Multiply,
  Divide,
  Less,
  LessOrEqual,
  Greater,
  GreaterOrEqual,
  NotEqual,
  Equals,
  And,
  Or,
  Not,
  // The same comparisons, followed by a jump where they do not hold.
  JumpUnlessLess,
  JumpUnlessLessOrEqual,
  JumpUnlessGreater,
  JumpUnlessGreaterOrEqual,
  JumpUnlessNotEqual,
  JumpUnlessEquals,
  Jump,
  JumpBack,
  JumpIfFalse,
  Call,      // an entry's lambda
  Evaluate,  // `TokenDefinition::Evaluate`
  Operator,  // an overload
  Bind,
  Unbind,
  Rebind,  // variables and the blocks that they belong to
  CallPage,
  Return,
  End,
  EndIf,
  Fail
};

// Operands and results are named by their place: registers of the frame from 0 up,
// constants of the code below 0.
struct RuleOperation {
  RuleOpcode opcode;
  uint8_t count = 0;  // of operands
  int16_t target = 0;
  int16_t left = 0;
  int16_t right = 0;
  int32_t jump = 0;         // of jumps: the operation to go on with
  int32_t instruction = 0;  // it belongs to
  RuleCall::Code call = nullptr;
  const void* data = nullptr;
};

// A page as the machine runs it. Registers: the stack, line results, variables.
class RuleCode {
 public:
  using Place = int16_t;

  std::vector<RuleOperation> operations;
  std::vector<RuleValue> constants;
  std::vector<Place> operandPlaces;       // of calls with more than two operands
  std::vector<std::string> messages;      // of `Fail`
  std::vector<int32_t> operationOf;       // where each instruction starts
  std::vector<Instruction> instructions;  // for errors; keeps tokens and entries
  int registerCount = 0;
  int firstVariable = 0;
};

}  // namespace Kelbo
