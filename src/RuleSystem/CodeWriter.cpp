/*
 * Writes register code for a page whose instructions stand in postfix order, operands before the
 * token that takes them. A survey first sets out the places: stack values from 0, then line
 * results that are read, arguments and variables, while constants get negative numbers. Each line
 * is then written by recursion: WriteNode calls Compile on a token's definition, which calls back
 * into the writer, and Operand goes one level deeper through _node. Jumps hold instruction indices
 * until operationOf turns them into operations at the end. Mistakes such as a missing operand
 * become Fail operations, but a page that is too long throws.
 */
#include "RuleSystem/CodeWriter.h"

#include <algorithm>
#include <limits>

#include "Engine/Core/Log.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/ParsingErrorStrategies.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleTokens.h"

namespace Kelbo {
namespace {

constexpr RuleCode::Place noPlace = std::numeric_limits<RuleCode::Place>::max();
constexpr int maxPlaces = 30'000;

bool IsComparison(RuleOpcode opcode) { return opcode >= RuleOpcode::Less && opcode <= RuleOpcode::Equals; }

bool IsQuestionForEnd(const Instruction& instruction) {
  const auto* entry = dynamic_cast<const FunctionTokenDefinition*>(&instruction.token->Definition());
  return entry && entry->IsQuestionForEnd();
}

}  // namespace

std::shared_ptr<const RuleCode> CodeWriter::Write(const StatementInstructionList& page,
                                                  const std::vector<std::string>& argumentGuids,
                                                  const std::vector<CallableInstructionList>& callables) {
  CodeWriter writer(page, argumentGuids, callables);
  writer.Survey();
  writer.WritePage();
  return writer._code;
}

CodeWriter::CodeWriter(const StatementInstructionList& page, const std::vector<std::string>& argumentGuids,
                       const std::vector<CallableInstructionList>& callables)
    : _page(page),
      _argumentGuids(argumentGuids),
      _callables(callables),
      _code(std::make_shared<RuleCode>()) {}

// ---- The page

// Finds the results that later lines read, and how deep each instruction stands.
void CodeWriter::Survey() {
  _resultPlaces.assign(size_t(_page.resultCount), 0);
  int next = EvaluationContext::stackSize;
  int depth = 1;
  for (const Instruction& instruction : _page.instructions) {
    _blockDepths.push_back(depth);
    if (auto* block = dynamic_cast<const BlockTokenDefinition*>(&instruction.token->Definition()))
      depth += block->isStart ? 1 : -1;
    // Only a result that some line reads gets a place, at its first reading. 0 can mean unread
    // because these places start behind the stack.
    if (auto* token = dynamic_cast<const GetActionResultToken*>(instruction.token.get()))
      if (token->actionIndex >= 0 && token->actionIndex < _page.resultCount)
        if (Place& place = _resultPlaces[size_t(token->actionIndex)]; !place) place = Place(next++);
  }
  _blockDepths.push_back(depth);
  _code->firstArgument = next;
  _firstVariable = next + int(_argumentGuids.size());
}

void CodeWriter::WritePage() {
  _code->instructions = _page.instructions;
  // One entry more than there are instructions, so that a jump to just behind the last one finds
  // the End operation.
  _code->operationOf.resize(_page.instructions.size() + 1);
  // Lines follow each other; the last instruction of each stands for it.
  std::vector<int> roots;
  // Each length covers the whole line, so stepping back by it reaches the line before: with
  // lengths 3 and 5 the roots are 7 and 2.
  for (int i = int(_page.instructions.size()) - 1; i >= 0; i -= _page.instructions[size_t(i)].length)
    roots.push_back(i);
  _blocks.resize(1);
  for (auto root = roots.rbegin(); root != roots.rend(); ++root) WriteLine(*root);
  _code->operationOf.back() = int(_code->operations.size());
  Emit(RuleOpcode::End);
  ResolveJumps();
  // Places of constants count from the end.
  std::reverse(_code->constants.begin(), _code->constants.end());
  _code->registerCount = _firstVariable + 2 * int(_variables.size());
  if (_code->registerCount > maxPlaces || _code->constants.size() > maxPlaces)
    throw ParsingException("The page is too long.");
}

void CodeWriter::WriteLine(int root) {
  const size_t start = _code->operations.size();
  // A first attempt may mark variables as bound. Without this copy the second would leave out
  // their Bind operations, though those of the first are thrown away.
  const Block before = _blocks.back();
  auto write = [&] {
    int first = root + 1 - _page.instructions[size_t(root)].length;
    // Every instruction first points at the start of its line. Evaluate later moves its own entry,
    // so this has to come before WriteNode.
    std::fill(_code->operationOf.begin() + first, _code->operationOf.begin() + root + 1, int(start));
    WriteNode(root, 0, 0);
  };
  _copiesVariables = false;
  write();
  // An inner assignment may show up only after variables before it were written without copies.
  // The line is then written again from its start, with the flag already set.
  if (!_copiesVariables) return;
  _code->operations.resize(start);
  _blocks.back() = before;
  write();
}

CodeWriter::Node CodeWriter::WriteNode(int instruction, int depth, Place target) {
  const Instruction& own = _page.instructions[size_t(instruction)];
  Node node{instruction, {}, depth, target, target};
  // Steps from one operand's root to the one before. At instruction 4 with operands of lengths 3
  // and 1, this finds 3, then 2, and the reversal puts them in order.
  for (int i = instruction - 1; i > instruction - own.length; i -= _page.instructions[size_t(i)].length)
    node.operands.push_back(i);
  std::reverse(node.operands.begin(), node.operands.end());
  const TokenDefinition& definition = own.token->Definition();
  node.hasResult = definition.HasResult();

  Node* outer = std::exchange(_node, &node);
  ++_nesting;
  own.fault.empty() ? definition.Compile(*this, *own.token) : Fail(own.fault);
  --_nesting;
  _node = outer;
  return node;
}

void CodeWriter::ResolveJumps() {
  for (RuleOperation& operation : _code->operations) {
    RuleOpcode opcode = operation.opcode;
    // Relies on the order of RuleOpcode. Other operations keep message indices, operand places or
    // block depths in the jump field, which must stay as they are.
    if (opcode < RuleOpcode::UnlessLess || opcode > RuleOpcode::JumpBack) continue;
    operation.jump = _code->operationOf[size_t(operation.jump)];
  }
}

// ---- Places

CodeWriter::Place CodeWriter::StackPlace(int depth) {
  return depth < EvaluationContext::stackSize ? Place(depth) : noPlace;
}

// The target is only a wish: a constant or a variable answers with its own place, so callers must
// use what is returned. The depth grows with the index, which keeps later operands from
// overwriting earlier ones on the stack.
CodeWriter::Place CodeWriter::Operand(int index, Place target) {
  if (index >= int(_node->operands.size())) {
    Fail("An operand is missing.");
    return 0;
  }
  Node operand = WriteNode(_node->operands[size_t(index)], _node->depth + index, target);
  if (!operand.hasResult) Fail("An operand has no value.");
  return operand.result;
}

int CodeWriter::Operands() {
  std::vector<Place> places;
  // Operands that are calls add their own places to operandPlaces meanwhile, so these are gathered
  // first to lie side by side.
  for (int i = 0; i < int(_node->operands.size()); ++i) places.push_back(Operand(i));
  int first = int(_code->operandPlaces.size());
  _code->operandPlaces.insert(_code->operandPlaces.end(), places.begin(), places.end());
  return first;
}

int CodeWriter::FindVariable(const std::string& name) {
  auto found = std::find(_variables.begin(), _variables.end(), name);
  if (found == _variables.end()) {
    if (_variables.size() > maxPlaces / 2) throw ParsingException("The page has too many variables.");
    found = _variables.insert(found, name);
  }
  return int(found - _variables.begin());
}

CodeWriter::Place CodeWriter::AddConstant(const RuleValue& value) {
  if (_code->constants.size() > maxPlaces) throw ParsingException("The page is too long.");
  _code->constants.push_back(value);
  // The first constant gets -1, the second -2. After the reversal in WritePage, -1 is the last
  // element, so a place plus the count gives the index.
  return Place(-int(_code->constants.size()));
}

// ---- Operations

RuleOperation& CodeWriter::Emit(RuleOpcode opcode, Place target, Place left, Place right) {
  if (target == noPlace) {
    Fail("The line has more than " + std::to_string(EvaluationContext::stackSize) + " values at once.");
    target = 0;
  }
  int instruction = _node ? _node->instruction : int(_page.instructions.size());
  return _code->operations.emplace_back(RuleOperation{opcode, 0, target, left, right, 0, instruction});
}

void CodeWriter::CopyTo(Place target, Place source) {
  if (target != source) Emit(RuleOpcode::Copy, target, source);
}

void CodeWriter::Fail(std::string message) {
  int index = int(_code->messages.size());
  _code->messages.push_back(std::move(message));
  Emit(RuleOpcode::Fail).jump = index;
}

void CodeWriter::Call(const RuleCall& call, FastOperation fast) {
  RuleOperation operation;
  if (fast != FastOperation::None) {
    Place left = Operand(0);
    Place right = fast == FastOperation::Not ? left : Operand(1);
    operation = Emit(RuleOpcode(fast), _node->target, left, right);
  } else {
    int places = Operands();
    operation = Emit(RuleOpcode::Call, _node->target);
    operation.jump = places;
  }
  operation.count = uint8_t(_node->operands.size());
  operation.call = call.code;
  operation.data = call.data.get();
  _code->operations.back() = operation;
}

void CodeWriter::Evaluate() {
  int count = int(_node->operands.size());
  // The operation names no places for its operands, so they have to lie side by side on the stack;
  // constants and variables are copied there, too. The result replaces the first.
  for (int i = 0; i < count; ++i) CopyTo(StackPlace(_node->depth + i), Operand(i));
  const Instruction& own = _page.instructions[size_t(_node->instruction)];
  RuleOperation& operation = Emit(RuleOpcode::Evaluate, StackPlace(_node->depth));
  operation.count = uint8_t(count);
  operation.jump = _node->hasResult;
  operation.data = own.token.get();
  // A page that waits here goes on with this very operation.
  _code->operationOf[size_t(_node->instruction)] = int(_code->operations.size()) - 1;
  _node->result = StackPlace(_node->depth);
}

void CodeWriter::Constant(const RuleValue& value) { _node->result = AddConstant(value); }

void CodeWriter::LineResult(int index) {
  if (index < 0 || index >= _page.resultCount) return Fail("There is no such line.");
  _node->result = _resultPlaces[size_t(index)];
}

void CodeWriter::ArgumentValue(const std::string& guid) {
  auto found = std::find(_argumentGuids.begin(), _argumentGuids.end(), guid);
  if (found != _argumentGuids.end())
    _node->result = Place(_code->firstArgument + (found - _argumentGuids.begin()));
  else {
    Engine::Log::Error("Argument " + guid + " not found");
    Constant(0);
  }
}

void CodeWriter::CallPage(std::string_view guid) {
  auto found = std::find_if(_callables.begin(), _callables.end(),
                            [&](const CallableInstructionList& callable) { return callable.guid == guid; });
  if (found == _callables.end()) return Fail("The called page is gone.");
  if (_node->operands.size() != found->argumentGuids.size())
    return Fail("The called page takes other arguments.");
  int places = Operands();
  RuleOperation& operation = Emit(RuleOpcode::CallPage, _node->target, Place(found - _callables.begin()));
  operation.count = uint8_t(_node->operands.size());
  operation.jump = places;
}

void CodeWriter::Return() { Emit(RuleOpcode::Return, 0, Operand(0)); }
void CodeWriter::ReturnNothing() { Emit(RuleOpcode::End); }

void CodeWriter::StoreLineResult() {
  const Instruction& own = _page.instructions[size_t(_node->instruction)];
  Place place = _resultPlaces.at(size_t(own.position.resultIndex));
  if (_node->operands.empty()) return;
  // Uses WriteNode rather than Operand, since a line may have no value and Operand would make the
  // page fail. If a later line reads such a result, it gets 0.
  Node line = WriteNode(_node->operands.back(), 0, place ? place : StackPlace(0));
  if (place) CopyTo(place, line.hasResult ? line.result : AddConstant(0));
}

// ---- Jumps and blocks

int CodeWriter::JumpTarget(int offset) const {
  // An offset of 0 is the next instruction: from 4, an offset of 3 leads to 8. One past the last
  // is allowed and means End.
  int target = _node->instruction + 1 + offset;
  if (target < 0 || target > int(_page.instructions.size()))
    throw ParsingException("A jump leads out of the page.");
  return target;
}

void CodeWriter::EmitJump(RuleOpcode opcode, int offset, Place condition) {
  Emit(opcode, 0, condition).jump = JumpTarget(offset);
}

void CodeWriter::Jump(int offset) { EmitJump(offset < 0 ? RuleOpcode::JumpBack : RuleOpcode::Jump, offset); }

void CodeWriter::JumpIfFalse(int offset) {
  Place condition = Operand(0);
  const auto end = _page.instructions.begin() + _node->instruction + 1;
  if (_nesting == 1 && offset > 0 && std::any_of(end - end[-1].length, end, IsQuestionForEnd))
    return EmitJump(RuleOpcode::AskForEnd, offset, condition);
  RuleOperation& last = _code->operations.empty() ? Emit(RuleOpcode::Copy) : _code->operations.back();
  bool isOwn = !_node->operands.empty() && last.instruction == _node->operands[0];
  // A comparison that wrote just this condition is merged with the jump: Less becomes UnlessLess,
  // and so on. Both ranges of opcodes need the same order for that.
  if (isOwn && IsComparison(last.opcode) && last.target == condition) {
    last.opcode = RuleOpcode(int(last.opcode) + int(RuleOpcode::UnlessLess) - int(RuleOpcode::Less));
    last.jump = JumpTarget(offset);
  } else {
    EmitJump(RuleOpcode::JumpIfFalse, offset, condition);
  }
}

void CodeWriter::BlockStart() {
  // What is bound outside is bound inside, too. Only the block that may have bound a variable
  // unbinds it, so mayBind starts empty.
  Block inner{_blocks.back().isBound, {}};
  _blocks.push_back(std::move(inner));
}

void CodeWriter::BlockEnd() {
  if (_blocks.size() == 1) return;
  int depth = int(_blocks.size());
  Block inner = std::move(_blocks.back());
  _blocks.pop_back();
  // The block may have been skipped, so what it bound isn't sure afterwards: its isBound is
  // dropped with it, and a later assignment writes Bind again.
  for (int variable : inner.mayBind) Emit(RuleOpcode::Unbind, ValuePlace(variable)).jump = depth;
}

void CodeWriter::BreakLoop(int offset) {
  int outer = std::max(1, _blockDepths[size_t(JumpTarget(offset))]);
  for (size_t i = size_t(outer); i < _blocks.size(); ++i)
    for (int variable : _blocks[i].mayBind) {
      Emit(RuleOpcode::Rebind, ValuePlace(variable)).jump = outer;
      // The outer block now has to unbind the variable at its own end. Depth 1 is the page itself,
      // which BlockEnd never closes.
      if (outer > 1) _blocks[size_t(outer) - 1].mayBind.insert(variable);
    }
  Jump(offset);
}

// ---- Variables

void CodeWriter::GetVariable(const std::string& name) {
  Place place = ValuePlace(FindVariable(name));
  // In x + (x = 2) the first x has to keep its old value, so it is copied out before the
  // assignment changes its place.
  if (_copiesVariables)
    CopyTo(_node->target, place);
  else
    _node->result = place;
}

void CodeWriter::SetVariable() {
  if (_node->operands.size() != 2) return Fail("An operand is missing.");
  const RuleValue* name = _page.instructions[size_t(_node->operands[0])].token->Constant();
  if (!name || name->IsAbsent() || name->GetValueType() != Engine::Class::Of<Identifier>())
    return Fail("Only a name can be set.");
  // The line's semicolon is at 1 and a plain assignment at 2. Deeper, as in y = (x = 5), the rest
  // of the line may also use the variable.
  if (_nesting > 2) _copiesVariables = true;

  int variable = FindVariable(name->GetRecord<Identifier>().identifier);
  Place place = ValuePlace(variable);
  CopyTo(place, Operand(1, place));
  Block& block = _blocks.back();
  if (block.isBound.insert(variable).second) {
    Emit(RuleOpcode::Bind, place).jump = int(_blocks.size());
    if (_blocks.size() > 1) block.mayBind.insert(variable);
  }
  if (_copiesVariables)
    CopyTo(_node->target, place);
  else
    _node->result = place;
}

}  // namespace Kelbo
