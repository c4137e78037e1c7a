#include "EditorUI/Rules/LineCheck.h"

#include <algorithm>

#include "RuleSystem/TokenFactory.h"

namespace Kelbo {
namespace {

// Remembers the first thing that is wrong.
class FirstError final : public IParsingErrorStrategy {
 public:
  TokenPtr found;
  bool isBracketOpen = false;

  ExpressionPtr ProcessPrefixError(const TokenPtr& token, const TokenDefinitions&) override {
    return Note(token, nullptr);
  }
  ExpressionPtr ProcessPostfixError(const TokenPtr& token, ExpressionPtr left,
                                    const TokenDefinitions&) override {
    return Note(token, std::move(left));
  }
  TokenPtr ProcessUnexpectedToken(const TokenPtr& token, const ITokenDefinition& expected) override {
    if (!found) isBracketOpen = true;
    Note(token, nullptr);
    return expected.CreateToken();
  }

 private:
  ExpressionPtr Note(const TokenPtr& token, ExpressionPtr left) {
    if (!found) found = token;
    ExpressionList operands;
    if (left) operands.push_back(std::move(left));
    return std::make_unique<RuleSystem::SimpleExpression>(std::make_shared<AnyToken>(), std::move(operands));
  }
};

bool IsEnd(const TokenPtr& token) { return dynamic_cast<const EmptyToken*>(token.get()); }

struct Kind {
  std::string_view entry;
  const char* name;
};
constexpr Kind Kinds[] = {{"NumberTokenDefinition", "a number"},
                          {"StringTokenDefinition", "a text"},
                          {"BooleanTokenDefinition", "true or false"},
                          {"IdentifierTokenDefinition", "a name"},
                          {"EntityTokenDefinition", "a thing"},
                          {"VectorTokenDefinition", "a place"},
                          {"RuleEventTokenDefinition", "an event"},
                          {"ColorTokenDefinition", "a color"},
                          {"TagsTokenDefinition", "a tag"},
                          {"AudioTokenDefinition", "a sound"},
                          {"VisualEffectTokenDefinition", "an effect"},
                          {"ScreenEffectTokenDefinition", "a screen effect"},
                          {"WorldTokenDefinition", "a world"},
                          {"MaterialDataTokenDefinition", "a material"}};
// More of them say nothing.
constexpr size_t MostKinds = 2;

}  // namespace

std::string LineCheck::WhatComesNext(const Tokens& tokens) const {
  ParsingErrorStrategyExtract strategy(_factory);
  std::vector<const char*> names;
  for (const TokenPtr& fitting :
       Autocompleter::FindFitting(_parser, strategy, {tokens.begin(), tokens.end()}, 0, {RuleType::Error})) {
    const auto& entry = dynamic_cast<const TokenDefinition&>(fitting->Definition());
    const auto kind = std::ranges::find(Kinds, entry.name, &Kind::entry);
    if (kind != std::end(Kinds)) names.push_back(kind->name);
  }
  if (names.empty() || names.size() > MostKinds) return "Not done yet: what comes next?";
  std::string sentence = std::string("Next comes ") + names[0];
  if (names.size() > 1) sentence += std::string(" or ") + names[1];
  return sentence + ".";
}

// Lines that only do something, or come later, have no value that could be used.
static std::string WhatDoesNotFit(const Tokens& tokens) {
  for (const auto& token : tokens) {
    const auto* line = dynamic_cast<const GetActionResultToken*>(token.get());
    if (line && line->type == RuleType::Void) return "“" + token->ValueString() + "” gives nothing here.";
  }
  return "These words do not fit together.";
}

static bool IsDeleted(const TokenPtr& token) { return token->Name() == Token::Unavailable; }

std::string LineCheck::Find(const Tokens& tokens, RuleType& type) const {
  if (std::ranges::any_of(tokens, IsDeleted))
    return "Something in this line was deleted. Choose another word.";
  FirstError error;
  try {
    _parser.Load(tokens, error);
    const ExpressionPtr expression = _parser.ParseNextExpression();
    if (!error.found && !IsEnd(_parser.LookAhead())) error.found = _parser.LookAhead();
    if (!error.found) type = expression->EvaluateType();
  } catch (const ParsingException&) {
    return "This line is too long. Make two of it.";
  }
  if (!error.found) return type == RuleType::Error ? WhatDoesNotFit(tokens) : "";
  if (error.isBracketOpen && IsEnd(error.found)) return "The bracket is still open: add a “)”.";
  if (IsEnd(error.found)) return WhatComesNext(tokens);
  return "“" + error.found->ValueString() + "” does not fit here.";
}

std::string LineCheck::OfLine(const Tokens& tokens) const {
  RuleType type;
  return tokens.empty() ? "" : Find(tokens, type);
}

std::string LineCheck::OfCondition(const Tokens& tokens) const {
  if (tokens.empty()) return "When? Choose what has to be true.";
  RuleType type;
  const std::string fault = Find(tokens, type);
  if (!fault.empty()) return fault;
  return type.CanConvertTo(RuleType::Bool) ? "" : "Ask something that is true or false.";
}

}  // namespace Kelbo
