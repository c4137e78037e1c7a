/*
 * Builds tree nodes from tokens, in a way that depends on where a word stands, and turns blocks
 * into jumps. The parser consumes a token and hands it to its parselet, which calls back into the
 * parser for further operands; the precedence it passes decides where an operand ends. The block
 * parselets gather statements between markers into a BlockExpression, which later writes them into
 * one flat list with relative jumps. Parselets hold no state of a parse, so one instance also
 * serves nested uses.
 */
#include "RuleSystem/Parselets.h"

#include "RuleSystem/ParsingErrorStrategies.h"
#include "RuleSystem/RuleTokens.h"

namespace Kelbo {
namespace {

using RuleSystem::BlockExpression;
using RuleSystem::SimpleExpression;

template <class... Operands>
ExpressionPtr Node(const TokenPtr& token, Operands... operands) {
  // Operands can only be moved, so they are pushed one by one; an initializer list would have to
  // copy them.
  ExpressionList list;
  (list.push_back(std::move(operands)), ...);
  return std::make_unique<SimpleExpression>(token, std::move(list));
}

// Returns the number of tokens written, not of statements, because jumps count tokens.
int Flatten(const ExpressionList& nodes, PostfixList& list) {
  size_t start = list.size();
  for (const ExpressionPtr& node : nodes) node->ConvertToRPN(list);
  return int(list.size() - start);
}

// The distance counts from the token after the jump: 0 simply goes on, a negative one goes back.
void SetOffset(const TokenPtr& token, int offset) {
  auto* jump = dynamic_cast<IJumpToken*>(token.get());
  if (!jump) throw Engine::CastError("The entry for jumps makes tokens that do not jump.");
  jump->SetOffset(offset);
}

// Adds statements up to one of the ends, which stays, or the end of the input.
void ParseBlock(Parser& parser, ExpressionList& block, const ITokenDefinition* end,
                const ITokenDefinition* otherEnd) {
  // An end seen here is this block's own, since inner blocks consume theirs. The test for
  // `EmptyToken` is needed because LookAhead makes up tokens without limit past the input.
  while (!parser.CheckAhead(*end) && !(otherEnd && parser.CheckAhead(*otherEnd)) &&
         !dynamic_cast<const EmptyToken*>(parser.LookAhead().get()))
    block.push_back(parser.ParseNextStatement());
}

}  // namespace

namespace RuleSystem {

// The jump tokens are created anew for each block, as they store its distances.
BlockExpression::BlockExpression(TokenPtr blockToken, const BlockDefinitions& definitions, bool isLoop,
                                 ExpressionPtr blockCondition, ExpressionList thenArm, ExpressionList elseArm)
    : Expression(std::move(blockToken)),
      loops(isLoop),
      condition(std::move(blockCondition)),
      block(std::move(thenArm)),
      elseBlock(std::move(elseArm)),
      _jump(definitions.jump->CreateToken()),
      _jumpIfFalse(definitions.jumpIfFalse->CreateToken()) {}

// Order: condition, jump if false, block, jump, other arm. With 3, 4 and 2 tokens for condition
// and arms, the first jump is at 3 and gets 4 + 1 = 5, which leads to 9, past the second jump at
// 8. That one gets 2 and skips the other arm; in a loop it gets 0 - 9 = -9 and leads back to the
// condition.
void BlockExpression::ConvertToRPN(PostfixList& list) {
  size_t start = list.size();
  condition->ConvertToRPN(list);
  list.push_back({_jumpIfFalse, int(list.size() - start) + 1});
  SetOffset(_jumpIfFalse, Flatten(block, list) + 1);
  list.push_back({_jump});
  // Must follow the push, since the distance is measured from behind the jump.
  int back = int(start) - int(list.size());
  SetOffset(_jump, loops ? back : Flatten(elseBlock, list));
}

// The block's token gets one list: the condition's type first, then those of the statements of
// both arms, with no mark between the arms.
RuleType BlockExpression::EvaluateType() const {
  std::vector<RuleType> types{condition->EvaluateType()};
  for (const ExpressionList* arm : {&block, &elseBlock})
    for (const ExpressionPtr& node : *arm) types.push_back(node->EvaluateType());
  return token->EvaluateType(types);
}

void BlockExpression::Traverse(const std::function<void(Expression&)>& walker) {
  condition->Traverse(walker);
  for (const ExpressionList* arm : {&block, &elseBlock})
    for (const ExpressionPtr& node : *arm) node->Traverse(walker);
  walker(*this);
}

}  // namespace RuleSystem

ExpressionPtr LiteralParselet::Parse(Parser&, const TokenPtr& token) const { return Node(token); }

ExpressionPtr PrefixOperatorParselet::Parse(Parser& parser, const TokenPtr& token) const {
  return Node(token, parser.ParseNextExpression(token->Definition().LastOperandPrecedence()));
}

ExpressionPtr DoublePrefixOperatorParselet::Parse(Parser& parser, const TokenPtr& token) const {
  // One word: what follows starts the second operand, even if it could go on with the first.
  ExpressionPtr first = parser.ParseNextExpression(int(Precedence::Max));
  // A separate statement from the first, because C++ does not fix the order of function arguments
  // and both calls advance the parser.
  ExpressionPtr second = parser.ParseNextExpression(token->GetPrecedence());
  return Node(token, std::move(first), std::move(second));
}

// Starts again at precedence 0, so the inside may hold words that bind looser than those around
// the bracket.
ExpressionPtr ParenthesisParselet::Parse(Parser& parser, const TokenPtr&) const {
  ExpressionPtr inner = parser.ParseNextExpression();
  parser.ConsumeNext(&_closeBracket);
  return inner;
}

// The count comes from the token, so a page without arguments gives a node without operands and
// reads nothing further.
ExpressionPtr DynamicArgumentParselet::Parse(Parser& parser, const TokenPtr& token) const {
  ExpressionList operands;
  for (size_t i = 0; i < dynamic_cast<const CallToken&>(*token).argumentTypes.size(); ++i)
    operands.push_back(parser.ParseNextExpression(token->GetPrecedence()));
  return std::make_unique<SimpleExpression>(token, std::move(operands));
}

// The parser goes on only with words that bind strictly tighter. If the precedence is 5 for word
// and last operand, Left parses at 5 and makes "a - b - c" into (a - b) - c; Right parses at 4 and
// takes the second word into the right operand.
ExpressionPtr BinaryOperatorParselet::Parse(Parser& parser, ExpressionPtr left, const TokenPtr& token) const {
  int precedence =
      token->Definition().LastOperandPrecedence() - (_associativity == Associativity::Right ? 1 : 0);
  return Node(token, std::move(left), parser.ParseNextExpression(precedence));
}

ExpressionPtr PostfixOperatorParselet::Parse(Parser&, ExpressionPtr left, const TokenPtr& token) const {
  return Node(token, std::move(left));
}

ExpressionPtr TernaryParselet::Parse(Parser& parser, ExpressionPtr left, const TokenPtr& token) const {
  ExpressionPtr middle = parser.ParseNextExpression();
  parser.ConsumeNext(&_colon);
  // One less than its own precedence, so in "a ? b : c ? d : e" the last operand is all of "c ? d
  // : e".
  return Node(token, std::move(left), std::move(middle),
              parser.ParseNextExpression(token->GetPrecedence() - 1));
}

// With four operands, the left one is given, the second is parsed at precedence 0, the third at
// the token's own and the fourth at that of the last operand.
ExpressionPtr GenericParselet::Parse(Parser& parser, ExpressionPtr left, const TokenPtr& token) const {
  ExpressionList operands;
  operands.push_back(std::move(left));
  operands.push_back(parser.ParseNextExpression());
  while (int(operands.size()) < _operandCount) {
    const bool isLast = int(operands.size()) == _operandCount - 1;
    operands.push_back(parser.ParseNextExpression(isLast ? token->Definition().LastOperandPrecedence()
                                                         : token->GetPrecedence()));
  }
  return std::make_unique<SimpleExpression>(token, std::move(operands));
}

ExpressionPtr IfParselet::Parse(Parser& parser, const TokenPtr& token) const {
  const BlockDefinitions& d = _definitions;
  ExpressionPtr condition = parser.ParseNextExpression();
  ExpressionList thenArm, elseArm;
  // Points to the arm being filled, so the end marker goes to the arm that was read last.
  ExpressionList* open = &thenArm;
  // Each arm gets markers of its own, since only one arm is run.
  open->push_back(Node(d.blockStart->CreateToken()));
  ParseBlock(parser, *open, d.elseToken, d.endToken);
  // Where the input ends, both could stand.
  if (!parser.CheckAhead(*d.elseToken) && !parser.CheckAhead(*d.endToken)) parser.ConsumeNext(d.elseToken);
  if (parser.CheckAhead(*d.elseToken)) {
    parser.ConsumeNext();
    open->push_back(Node(d.blockEnd->CreateToken()));
    open = &elseArm;
    open->push_back(Node(d.blockStart->CreateToken()));
    ParseBlock(parser, *open, d.endToken, nullptr);
  }
  if (parser.CheckAhead(*d.endToken)) open->push_back(Node(d.blockEnd->CreateToken()));
  // If the end token is missing, the strategy hears of it here.
  parser.ConsumeNext(d.endToken);
  return std::make_unique<BlockExpression>(token, d, false, std::move(condition), std::move(thenArm),
                                           std::move(elseArm));
}

// The markers are part of the block, so they are run again on each pass, while the condition
// stands before them.
ExpressionPtr WhileParselet::Parse(Parser& parser, const TokenPtr& token) const {
  const BlockDefinitions& d = _definitions;
  ExpressionPtr condition = parser.ParseNextExpression();
  ExpressionList block;
  block.push_back(Node(d.blockStart->CreateToken()));
  ParseBlock(parser, block, d.endToken, nullptr);
  if (parser.CheckAhead(*d.endToken)) {
    block.push_back(Node(d.blockEnd->CreateToken()));
    parser.ConsumeNext();
  }
  return std::make_unique<BlockExpression>(token, d, true, std::move(condition), std::move(block));
}

}  // namespace Kelbo
