/*
 * Parses a line that may stop anywhere and works out what its end belongs to, from the whole line
 * inwards. The parser runs with a strategy that puts placeholders where the input has run out and
 * records the operands that reach the end. The constructor then walks from the root of the tree
 * down through these operands, storing for them the word they belong to and what is still missing.
 * A line that cannot be completed leaves the list empty.
 */
#include "RuleSystem/OpenLine.h"

#include <algorithm>
#include <unordered_map>

#include "RuleSystem/ParsingErrorStrategies.h"

namespace Kelbo {
namespace {

struct Place {
  int precedence, firstToken;
};

// Lets the parser go on past the end, and notes which operands reach it.
class EndOfLine final : public IParsingErrorStrategy {
 public:
  bool isBroken = false;
  // Inner brackets first.
  std::unordered_map<const RuleSystem::Expression*, std::vector<Place>> places;

  ExpressionPtr ProcessPrefixError(const TokenPtr& found, const TokenDefinitions&) override {
    Check(found);
    return std::make_unique<RuleSystem::SimpleExpression>(std::make_shared<AnyToken>());
  }
  ExpressionPtr ProcessPostfixError(const TokenPtr&, ExpressionPtr left, const TokenDefinitions&) override {
    isBroken = true;
    return left;
  }
  TokenPtr ProcessUnexpectedToken(const TokenPtr& found, const ITokenDefinition& expected) override {
    Check(found);
    return expected.CreateToken();
  }
  void ProcessOpenOperand(const RuleSystem::Expression& operand, int precedence, int firstToken) override {
    // A bracket returns its inner node, so one node can be reported twice: "(1" gives firstToken 1
    // for the inside, then 0 for the bracket.
    places[&operand].push_back({precedence, firstToken});
  }

 private:
  // A gap may be filled only where the input has ended; another token in its place breaks the
  // line.
  void Check(const TokenPtr& found) { isBroken |= !dynamic_cast<const EmptyToken*>(found.get()); }
};

bool IsMissing(const RuleSystem::Expression& operand) {
  return dynamic_cast<const AnyToken*>(operand.token.get());
}

}  // namespace

OpenLine::OpenLine(Parser& parser, const Tokens& tokens) {
  EndOfLine end;
  ExpressionPtr tree;
  try {
    parser.Load(tokens, end);
    tree = parser.ParseNextExpression();
  } catch (const ParsingException&) {
    return;  // too long or too deep to go on
  }
  // Tokens left over, such as a second operand after a complete one, break the line too.
  if (end.isBroken || !dynamic_cast<const EmptyToken*>(parser.LookAhead().get())) return;

  OpenOperand next;
  for (const RuleSystem::Expression* operand = tree.get(); operand;) {
    const auto& places = end.places.at(operand);
    // Backwards, so the outermost place comes first. Only that one gets the word and its counts;
    // places inside brackets start from an emptied `next`.
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
      next.precedence = place->precedence;
      next.firstToken = place->firstToken;
      if (!IsMissing(*operand)) next.type = TypeOf(*operand);
      const OpenOperand* around = &_operands.emplace_back(std::exchange(next, {}));
      next.around = around;
    }
    const auto* node = dynamic_cast<const RuleSystem::SimpleExpression*>(operand);
    const auto& parts = node->operands;
    const auto open =
        std::ranges::find_if(parts, [&](const auto& part) { return end.places.contains(part.get()); });
    operand = open == parts.end() ? nullptr : open->get();
    if (!operand) break;
    next.word = std::dynamic_pointer_cast<Token>(node->token);
    for (auto part = parts.begin(); part != open; ++part) next.before.push_back(TypeOf(**part));
    // For "a ? b" the second of three operands is open, which gives 2 - 1 = 1 missing. Later
    // operands began past the end, so `places` has them too.
    next.missing = int(parts.end() - open) - 1;
    if (next.missing > 0) next.nextPrecedence = end.places.at(open[1].get()).front().precedence;
  }
}

RuleType OpenLine::Type() const {
  // An entry inside another but without a word is a bracket that is not closed yet.
  for (const OpenOperand& each : _operands)
    if (!each.type || each.missing > 0 || (each.around && !each.word)) return RuleType::Error;
  return IsBroken() ? RuleType::Error : *_operands.front().type;
}

bool OpenLine::IsValue(const RuleType& type) {
  return !(type == RuleType::Error || type == RuleType::Void || type == RuleType::Yield);
}

// Works up from the leaves. A gap counts as `Any`, so a word can be typed before its operands are
// complete.
RuleType OpenLine::TypeOf(const RuleSystem::Expression& part) {
  const auto* word = dynamic_cast<const Token*>(part.token.get());
  if (!word) return RuleType::Any;  // still missing
  std::vector<RuleType> operands;
  if (const auto* node = dynamic_cast<const RuleSystem::SimpleExpression*>(&part))
    for (const ExpressionPtr& operand : node->operands) operands.push_back(TypeOf(*operand));
  return TypeOf(*word, operands);
}

RuleType OpenLine::TypeOf(const Token& word, std::span<const RuleType> operands) {
  if (!std::ranges::all_of(operands, IsValue)) return RuleType::Error;
  const RuleType type = word.EvaluateType(operands);
  // `Error` is kept even for a word without a result, so a wrong line does not pass as `Void`.
  return type == RuleType::Error || word.Definition().HasResult() ? type : RuleType::Void;
}

}  // namespace Kelbo
