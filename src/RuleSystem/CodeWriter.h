#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "RuleSystem/Instructions.h"
#include "RuleSystem/RuleCode.h"

namespace Kelbo {

// Turns the instructions of a page into code for the machine. Entries write the part
// of their own token; they ask for their operands, which writes these first.
class CodeWriter {
 public:
  static std::shared_ptr<const RuleCode> Write(const StatementInstructionList& page,
                                               const std::vector<std::string>& argumentGuids,
                                               const std::vector<CallableInstructionList>& callables);

  int OperandCount() const { return int(_node->operands.size()); }
  // Null where the operand is no literal.
  const RuleValue* ConstantOperand(int index) const;
  // Writes the operand; tells where its value lies.
  RuleCode::Place Operand(int index);

  // Where the token's value should go. A token whose value lies elsewhere says so.
  RuleCode::Place Target() const { return _node->target; }
  void ResultLiesAt(RuleCode::Place place) { _node->result = place; }

  RuleOperation& Emit(RuleOpcode opcode, RuleCode::Place left = 0, RuleCode::Place right = 0);
  void Call(const RuleCall& call);
  // Runs `TokenDefinition::Evaluate`.
  void Evaluate();
  void Constant(const RuleValue& value) { ResultLiesAt(AddConstant(value)); }
  // In place of what cannot work; the page fails if it comes here.
  void Fail(std::string message);

  // ---- Control
  void Jump(RuleOpcode opcode, int offset, RuleCode::Place condition = 0);
  void BlockStart();
  void BlockEnd();
  // Leaves a loop; what was set in its blocks stays readable.
  void BreakLoop(int offset);
  void StoreResult();
  void CallPage(std::string_view guid);
  void LineResult(int index);
  void ArgumentValue(std::string_view guid);

  // ---- Variables
  void GetVariable(const std::string& name);
  void SetVariable();

 private:
  struct Node {
    int instruction;
    std::vector<int> operands;  // their last instructions
    int depth;                  // values on the stack below it
    RuleCode::Place target;
    RuleCode::Place result;
  };
  struct Block {
    std::vector<bool> isBound;  // variables that surely have a value's place in this block or around it
  };

  CodeWriter(const StatementInstructionList& page, const std::vector<std::string>& argumentGuids,
             const std::vector<CallableInstructionList>& callables);
  void WritePage();
  RuleCode::Place WriteNode(int instruction, int depth, RuleCode::Place target);
  RuleCode::Place AddConstant(const RuleValue& value);
  int VariableIndex(const std::string& name) const;
  RuleCode::Place VariablePlace(int variable) const;

  const StatementInstructionList& _page;
  const std::vector<std::string>& _argumentGuids;
  const std::vector<CallableInstructionList>& _callables;
  std::shared_ptr<RuleCode> _code;
  std::vector<std::string> _variables;
  std::vector<bool> _isResultRead;
  std::vector<Block> _blocks;
  Node* _node = nullptr;
};

}  // namespace Kelbo
