#pragma once

#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "RuleSystem/RuleCode.h"

namespace Kelbo {

// Turns the instructions of a page into code for the machine. Entries write the part
// of their own token, which first writes the operands that they ask for.
class CodeWriter {
 public:
  using Place = RuleCode::Place;

  // The callables are known by GUID; their code may follow later.
  static std::shared_ptr<const RuleCode> Write(const StatementInstructionList& page,
                                               const std::vector<std::string>& argumentGuids,
                                               const std::vector<CallableInstructionList>& callables);

  // ---- What entries can do
  void Call(const RuleCall& call, FastOperation fast = FastOperation::None);
  void Evaluate();  // `TokenDefinition::Evaluate`
  void Constant(const RuleValue& value);
  void GetVariable(const std::string& name);
  void SetVariable();  // the operands are a name and the value
  void LineResult(int index);
  void ArgumentValue(const std::string& guid);
  void CallPage(std::string_view guid);
  void Return();
  void ReturnNothing();
  void StoreLineResult();

  // Distances count from the instruction after the token.
  void Jump(int offset);
  void JumpIfFalse(int offset);
  void BreakLoop(int offset);  // what was set in the loop stays readable
  void BlockStart();
  void BlockEnd();

 private:
  // The token that is being written.
  struct Node {
    int instruction;
    std::vector<int> operands;  // the instructions that give them
    int depth;                  // values on the stack below
    Place target;               // where the value should go
    Place result;               // where it lies
    bool hasResult = true;
  };
  // Variables that surely have a value's place in this block or around it, and those
  // that may have been set first in it.
  struct Block {
    std::set<int> isBound, mayBind;
  };

  CodeWriter(const StatementInstructionList& page, const std::vector<std::string>& argumentGuids,
             const std::vector<CallableInstructionList>& callables);
  void Survey();
  void WritePage();
  void WriteLine(int root);
  Node WriteNode(int instruction, int depth, Place target);
  void ResolveJumps();

  // Writes the operand and tells where it lies. The page fails at one without a value.
  Place Operand(int index, Place target);
  Place Operand(int index) { return Operand(index, StackPlace(_node->depth + index)); }
  // Writes all operands and remembers their places for a call.
  int Operands();
  static Place StackPlace(int depth);
  Place ValuePlace(int variable) const { return Place(_firstVariable + 2 * variable); }
  int FindVariable(const std::string& name);
  Place AddConstant(const RuleValue& value);

  RuleOperation& Emit(RuleOpcode opcode, Place target = 0, Place left = 0, Place right = 0);
  void CopyTo(Place target, Place source);
  void EmitJump(RuleOpcode opcode, int offset, Place condition = 0);
  int JumpTarget(int offset) const;
  void Fail(std::string message);

  const StatementInstructionList& _page;
  const std::vector<std::string>& _argumentGuids;
  const std::vector<CallableInstructionList>& _callables;
  std::shared_ptr<RuleCode> _code;
  std::vector<std::string> _variables;
  std::vector<Place> _resultPlaces;  // 0 for results that no line reads
  std::vector<int> _blockDepths;     // before each instruction; the page itself is 1
  std::vector<Block> _blocks;        // those that are open
  int _firstVariable = 0;
  Node* _node = nullptr;
  int _nesting = 0;
  // An expression in the midst of the line sets a variable, so variables are copied
  // before they are used.
  bool _copiesVariables = false;
};

}  // namespace Kelbo
