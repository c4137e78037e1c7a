#include "EditorUI/Rules/RuleEditing.h"

#include <algorithm>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/LiteralTokens.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleProcessor.h"
#include "Runtime/Instance.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {
namespace {

template <class T>
std::shared_ptr<T> Asset() {
  return Engine::App::Current().assets.Get<T>();
}

std::shared_ptr<Parser> MakeParser(const RuntimeLibrary& library) {
  TokenDefinitions definitions;
  for (const auto& definition : library.GetRuntimes<TokenDefinition>())
    definitions.push_back(definition.get());
  return std::make_shared<Parser>(definitions);
}

// Where the innermost open bracket begins; the line's start if there is none.
Tokens::const_iterator FindBracket(const Tokens& line) {
  int closed = 0;
  for (auto token = line.end(); token != line.begin();) {
    --token;
    const TokenDefinition& definition = (*token)->Definition();
    if (dynamic_cast<const OpenParenthesisDefinition*>(&definition) && closed-- == 0) return token;
    if (definition.name == "ConsumableTokenDefinition.CloseParenthesis") ++closed;
  }
  return line.end();
}

bool HoldsInLoop(const SegmentList& list, const Segment& wanted, bool isInLoop) {
  return std::ranges::any_of(list.list, [&](const SegmentPtr& each) {
    if (each.get() == &wanted) return isInLoop;
    const bool isLoop = isInLoop || dynamic_cast<const WhileSegment*>(each.get());
    return std::ranges::any_of(
        each->Blocks(), [&](const SegmentList* branch) { return HoldsInLoop(*branch, wanted, isLoop); });
  });
}

// Things of the game have words of their own that give numbers and the like.
bool HasWordsOfItsOwn(const RuleType& type) {
  if (type == RuleType::Number || type == RuleType::String || type == RuleType::Bool) return false;
  return type.GetKind() == RuleType::Kind::Value || type.GetKind() == RuleType::Kind::Instance ||
         type.GetKind() == RuleType::Kind::Property;
}

}  // namespace

RuleEditing::RuleEditing(std::shared_ptr<Rule> openRule, Engine::Ref<Instance> instance)
    : rule(std::move(openRule)),
      library(Asset<RuntimeLibrary>()),
      processor(Asset<RuleProcessor>()),
      parser(MakeParser(*library)),
      factory(rule, *processor, instance),
      autocompleter(parser, factory) {}

Tokens RuleEditing::Offer(const Tokens& line, const Segment& segment, bool isCondition,
                          const Autocompleter::Definitions& disallowed) {
  const auto bracket = FindBracket(line);
  const bool isInBracket = bracket != line.end();
  const Tokens part(isInBracket ? bracket + 1 : line.begin(), line.end());
  Autocompleter::Types unwanted{RuleType::Error};
  if (isInBracket || isCondition) unwanted.push_back(RuleType::Void);
  Tokens offered = autocompleter.GenerateAutocomplete(part, unwanted, &segment, disallowed);
  AddWhatLeadsOn(part, offered);
  if (!IsInLoop(segment))
    std::erase_if(offered,
                  [](const auto& token) { return dynamic_cast<const BreakLoopToken*>(token.get()); });
  if (!isInBracket || part.empty()) return offered;
  const auto& close =
      dynamic_cast<const OpenParenthesisDefinition&>((*bracket)->Definition()).closeParenthesis;
  for (const auto& token : autocompleter.GeneratePossibleTokens(line, 0, {}))
    if (&token->Definition() == close.get()) offered.push_back(token);
  return offered;
}

bool RuleEditing::IsInLoop(const Segment& segment) const {
  return HoldsInLoop(rule->Functions().at(size_t(factory.pageIndex))->segments, segment, false);
}

std::vector<std::shared_ptr<SegmentFactory>> RuleEditing::SegmentKinds() const {
  auto kinds = library->functionParser->segmentFactories;
  // For reading, it is the last resort.
  std::ranges::rotate(kinds, kinds.end() - 1);
  return kinds;
}

// "game" is no number, but "game time" is.
void RuleEditing::AddWhatLeadsOn(const Tokens& line, Tokens& offered) {
  for (const Precedence precedence :
       {Precedence::Min, Precedence::AddSubtract, Precedence::MultiplyDivide, Precedence::Function})
    for (const auto& token : autocompleter.GeneratePossibleTokens(line, int(precedence), {})) {
      if (dynamic_cast<const UserValueTokenBase*>(token.get())) continue;
      std::vector<RuleType> operands(size_t(token->Definition().ArgumentCount()), RuleType::Any);
      if (!operands.empty()) operands.front() = factory.currentExpressionType;
      const RuleType type = token->EvaluateType(operands);
      // What an operator gives depends on what will follow.
      const bool isOperator = dynamic_cast<const OperatorTokenDefinition*>(&token->Definition());
      const auto same = [&](const auto& each) { return each->Equals(*token); };
      if ((isOperator ? !(type == RuleType::Error) : HasWordsOfItsOwn(type)) &&
          std::ranges::none_of(offered, same))
        offered.push_back(token);
    }
}

}  // namespace Kelbo
