#include "RuleSystem/TokenFactory.h"

#include "RuleSystem/Rule.h"

namespace Kelbo {
namespace {

// Finds the type of what stands before the end of a line: the part of it to which the next
// word would belong.
class OperandType final : public IParsingErrorStrategy {
 public:
  RuleType type = RuleType::Error;

  ExpressionPtr ProcessPrefixError(const TokenPtr&, const TokenDefinitions&) override {
    _isOver = true;
    return Any();
  }
  ExpressionPtr ProcessPostfixError(const TokenPtr&, ExpressionPtr left, const TokenDefinitions&) override {
    if (!std::exchange(_isOver, true)) type = left->EvaluateType();
    return Any();
  }
  TokenPtr ProcessUnexpectedToken(const TokenPtr&, const ITokenDefinition& expected) override {
    return expected.CreateToken();
  }

 private:
  static ExpressionPtr Any() {
    return std::make_unique<RuleSystem::SimpleExpression>(std::make_shared<AnyToken>());
  }
  bool _isOver = false;
};

}  // namespace

// ---- Where the player edits

TokenFactory::TokenFactory(std::shared_ptr<Rule> editedRule, const RuleProcessor& processor,
                           Engine::Ref<Instance> editedInstance)
    : rule(std::move(editedRule)),
      instance(editedInstance),
      _typeRegistry(processor),
      _autocompleteTypeRegistry(processor) {}

void TokenFactory::SelectPage(int index) {
  isCurrentCallable = dynamic_cast<const Callable*>(rule->Functions().at(size_t(index)).get());
  pageIndex = index;
  currentResultIndex = 0;  // the other page may have more lines
  EvaluateTypes();
}

void TokenFactory::EvaluateTypes() {
  Function& page = *rule->Functions().at(size_t(pageIndex));
  page.AssignIndices();
  _typeRegistry.ScanTypes(page.segments);
}

void TokenFactory::SetLine(Parser& parser, Tokens expression) {
  currentExpression = std::move(expression);
  currentExpressionType = FindOperandType(parser, currentExpression);
}

void TokenFactory::SetCurrentExpression(ExpressionGroup group, int resultIndex, Parser& parser,
                                        Tokens expression) {
  SetLine(parser, std::move(expression));
  currentExpressionGroup = group;
  currentResultIndex = resultIndex;
}

RuleType TokenFactory::FindOperandType(Parser& parser, const Tokens& tokens) {
  std::vector<TokenPtr> line(tokens.begin(), tokens.end());
  line.push_back(std::make_shared<EmptyToken>(int(Precedence::Function)));
  OperandType operand;
  parser.Load(std::move(line), operand);
  try {
    parser.ParseNextExpression();
  } catch (const ParsingException&) {
    return RuleType::Error;
  }
  return operand.type;
}

void TokenFactory::ScanAutocompleteTypes(const Segment* stopAtSegment) {
  _autocompleteTypeRegistry.ScanTypes(rule->Functions().at(size_t(pageIndex))->segments, stopAtSegment);
}

}  // namespace Kelbo
