#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "RuleSystem/Entry.h"
#include "RuleSystem/Instructions.h"

namespace Kelbo {

// What the machine does in one step. The first ones are those of `FastOperation`,
// so that one can be cast to the other.
enum class RuleOpcode : uint8_t {
  Add = uint8_t(FastOperation::Add),
  Subtract = uint8_t(FastOperation::Subtract),
  Multiply = uint8_t(FastOperation::Multiply),
  Divide = uint8_t(FastOperation::Divide),
  Less = uint8_t(FastOperation::Less),
  LessOrEqual = uint8_t(FastOperation::LessOrEqual),
  Greater = uint8_t(FastOperation::Greater),
  GreaterOrEqual = uint8_t(FastOperation::GreaterOrEqual),
  NotEqual = uint8_t(FastOperation::NotEqual),
  Equals = uint8_t(FastOperation::Equals),
  And = uint8_t(FastOperation::And),
  Or = uint8_t(FastOperation::Or),
  Not = uint8_t(FastOperation::Not),
  // The comparisons again, each with a jump where it does not hold.
  UnlessLess,
  UnlessLessOrEqual,
  UnlessGreater,
  UnlessGreaterOrEqual,
  UnlessNotEqual,
  UnlessEquals,
  JumpIfFalse,
  AskForEnd,  // the same, for a condition that may have to be asked again
  Jump,
  JumpBack,
  Copy,
  Call,      // an entry's lambda
  Evaluate,  // `TokenDefinition::Evaluate`
  // A variable belongs to the block in which it was first set. The register after its
  // value holds how deep that is, 0 for none.
  Bind,
  Unbind,  // at the end of a block
  Rebind,  // where a loop is left early: the variable goes to the block around it
  CallPage,
  Return,
  End,
  Fail
};

// Operands and results are named by their place: registers of the frame from 0 up,
// constants of the code below 0.
struct RuleOperation {
  RuleOpcode opcode = RuleOpcode::End;
  uint8_t count = 0;  // of operands
  int16_t target = 0;
  int16_t left = 0;
  int16_t right = 0;
  int32_t jump = 0;         // the operation to go on with
  int32_t instruction = 0;  // which it belongs to
  RuleCall::Code call = nullptr;
  const void* data = nullptr;
};
static_assert(sizeof(RuleOperation) == 32);

// A page as the machine runs it. Its registers are the stack, then line results,
// variables and arguments.
class RuleCode {
 public:
  using Place = int16_t;

  std::vector<RuleOperation> operations;
  std::vector<RuleValue> constants;       // the last one has the place -1
  std::vector<Place> operandPlaces;       // of calls: `left` is the first of `count`
  std::vector<std::string> messages;      // of `Fail`
  std::vector<int32_t> operationOf;       // where to go on for each instruction
  std::vector<Instruction> instructions;  // for errors; they keep tokens and their entries
  int registerCount = 0;
  int firstArgument = 0;
};

}  // namespace Kelbo
