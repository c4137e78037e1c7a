#include "EditorUI/Rules/LineCheck.h"

#include <algorithm>

#include "EditorUI/Rules/RuleEditing.h"
#include "RuleSystem/ControlTokens.h"
#include "RuleSystem/LiteralTokens.h"

namespace Kelbo {
namespace {

struct Kind {
  std::string_view entry;
  const char* name;
};
constexpr Kind Kinds[] = {{"NumberTokenDefinition", "a number"},
                          {"StringTokenDefinition", "a text"},
                          {"BooleanTokenDefinition", "true or false"},
                          {"IdentifierTokenDefinition", "a name"},
                          {"CurrentInstanceTokenDefinition", "a thing"},
                          {"EntityTokenDefinition", "an object"},
                          {"VectorTokenDefinition", "a place"},
                          {"RuleEventTokenDefinition", "an event"},
                          {"ColorTokenDefinition", "a color"},
                          {"TagsTokenDefinition", "a tag"},
                          {"EaseTokenDefinition", "an ease"},
                          {"AudioTokenDefinition", "a sound"},
                          {"VisualEffectTokenDefinition", "an effect"},
                          {"ScreenEffectTokenDefinition", "a screen effect"},
                          {"WorldTokenDefinition", "a world"},
                          {"MaterialDataTokenDefinition", "a material"}};
// More of them say nothing.
constexpr size_t MostKinds = 2;

bool IsDeleted(const std::shared_ptr<Token>& token) { return token->Name() == Token::Unavailable; }

bool IsFinished(Parser& parser, const Tokens& line, Autocompleter::Goal goal) {
  const RuleType type = OpenLine(parser, line).Type();
  return goal == Autocompleter::Goal::Condition ? OpenLine::IsValue(type) && type.CanConvertTo(RuleType::Bool)
                                                : !(type == RuleType::Error);
}

// Finds out whether the line lacks nothing but the ends of its brackets.
bool LacksOnlyBrackets(Parser& parser, Tokens line, Autocompleter::Goal goal) {
  const OpenLine open(parser, line);
  for (const OpenOperand& operand : open.Operands()) {
    if (!operand.around || operand.word) continue;
    const Token& bracket = *line.at(size_t(operand.firstToken - 1));
    const auto& entry = dynamic_cast<const OpenParenthesisDefinition&>(bracket.Definition());
    line.push_back(std::static_pointer_cast<Token>(entry.closeParenthesis->CreateToken()));
  }
  return IsFinished(parser, line, goal);
}

// Functions that give a thing may have made it, or changed it.
bool MayAct(const std::shared_ptr<Token>& token) {
  const TokenDefinition& entry = token->Definition();
  if (const auto* function = dynamic_cast<const FunctionTokenDefinition*>(&entry)) {
    const RuleType& result = function->Signatures().front().result;
    const RuleType values[] = {RuleType::Number, RuleType::Bool, RuleType::String,
                               RuleType::Make<Engine::Vector3>()};
    return std::ranges::find(values, result) == std::end(values);
  }
  const bool isValue = dynamic_cast<const LiteralTokenDefinition*>(&entry) && entry.HasResult();
  const bool isQuestion = entry.name == "GetPropertyTokenDefinition" ||
                          entry.name == "GetParameterTokenDefinition" ||
                          entry.name == "GetLocalParameterTokenDefinition";
  return !isValue && !isQuestion && !dynamic_cast<const OperatorTokenDefinition*>(&entry);
}

}  // namespace

bool LineCheck::DoesNothing(const Tokens& line) {
  const auto returnsNothing = [](const auto& token) {
    return dynamic_cast<const ReturnVoidTokenDefinition*>(&token->Definition());
  };
  return !line.empty() && std::ranges::none_of(line, MayAct) && std::ranges::none_of(line, returnsNothing);
}

LineFault LineCheck::Find(const Tokens& line, Autocompleter::Goal goal) const {
  const bool isCondition = goal == Autocompleter::Goal::Condition;
  if (line.empty()) return {isCondition ? "When? Choose what has to be true." : ""};
  if (const auto deleted = std::ranges::find_if(line, IsDeleted); deleted != line.end())
    return {"Something in this line was deleted. Choose another word."};
  if (IsFinished(*_editing.parser, line, goal)) return {};
  if (_editing.autocompleter.CanBeFinished(line, goal)) return {WhatIsMissing(line, goal)};
  return WhatDoesNotFit(line, goal);
}

std::string LineCheck::WhatIsMissing(const Tokens& line, Autocompleter::Goal goal) const {
  if (LacksOnlyBrackets(*_editing.parser, line, goal)) return "The bracket is still open: add a “)”.";
  std::vector<const char*> names;
  for (const auto& value : _editing.autocompleter.FindFittingValues(line, goal)) {
    const auto kind = std::ranges::find(Kinds, value->Definition().name, &Kind::entry);
    if (kind != std::end(Kinds)) names.push_back(kind->name);
  }
  if (names.empty() || names.size() > MostKinds) return "Not done yet: what comes next?";
  std::string sentence = std::string("Not done yet: ") + names[0];
  if (names.size() > 1) sentence += std::string(" or ") + names[1];
  return sentence;
}

Tokens LineCheck::FindEnds(const Tokens& line, const Tokens& offered, Autocompleter::Goal goal) const {
  Tokens ends;
  if (line.empty() || IsFinished(*_editing.parser, line, goal)) return ends;
  std::ranges::copy_if(offered, std::back_inserter(ends), [&](const auto& word) {
    return IsFinished(*_editing.parser, _editing.autocompleter.Append(line, goal, word), goal);
  });
  return ends;
}

LineFault LineCheck::WhatDoesNotFit(const Tokens& line, Autocompleter::Goal goal) const {
  if (line.size() > RuleLimits::lineTokens) return {"This line is too long. Make two of it."};
  // The first word after which nothing helps. A function has to return what it promises.
  const bool returns = dynamic_cast<const ReturnToken*>(line.front().get());
  if (returns && line.size() == 1) return {"Nothing can be given back yet. Add it under “Values”."};
  size_t fitting = returns, wrong = line.size();
  while (wrong - fitting > 1) {
    const size_t middle = (fitting + wrong) / 2;
    const Tokens start(line.begin(), line.begin() + std::ptrdiff_t(middle));
    (_editing.autocompleter.CanBeFinished(start, goal) ? fitting : wrong) = middle;
  }
  const Token& word = *line[fitting];
  // Lines that only do something, or come later, have no value that could be used.
  const auto* result = dynamic_cast<const GetActionResultToken*>(&word);
  const bool isNothing = result && result->type == RuleType::Void;
  return {"“" + word.ValueString() + (isNothing ? "” gives nothing here." : "” does not fit here."), fitting};
}

}  // namespace Kelbo
