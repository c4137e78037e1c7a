/*
 * Settles how jumps, blocks, lines, calls and returns are typed, offered and compiled.
 * EvaluateType answers RuleType::Error where the operands don't fit, RegisterWithParser chooses
 * the parselet, CreatePossibleTokens fills tokens from the current place in the rule, and Compile
 * hands their data to the CodeWriter. What differs from use to use, such as an offset, a type or a
 * GUID, lies in the token, while the definition stays const. Types are stored when a token is
 * offered, so later checks read them there and don't ask the factory again.
 */
#include "RuleSystem/ControlTokens.h"

#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/OpenLine.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleTokens.h"
#include "RuleSystem/TokenFactory.h"

namespace Kelbo {
namespace {

// Casts to a reference, so a token of another class throws std::bad_cast instead of giving null.
template <class T>
const T& As(const IToken& token) {
  return dynamic_cast<const T&>(token);
}

RuleType OfOnly(std::span<const RuleType> input) { return input.size() == 1 ? input[0] : RuleType::Error; }

}  // namespace

// ---- Jumps and scopes

RuleType JumpTokenDefinition::EvaluateType(const IToken&, std::span<const RuleType> input) const {
  return OfOnly(input);
}
TokenPtr JumpTokenDefinition::CreateToken() const { return std::make_shared<JumpToken>(*this, displayName); }
void JumpTokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  code.Jump(As<JumpToken>(token).offset);
}

RuleType JumpIfFalseTokenDefinition::EvaluateType(const IToken&, std::span<const RuleType> input) const {
  return OfOnly(input).CanConvertTo(RuleType::Bool) ? RuleType::Void : RuleType::Error;
}
TokenPtr JumpIfFalseTokenDefinition::CreateToken() const {
  return std::make_shared<JumpToken>(*this, displayName);
}
void JumpIfFalseTokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  code.JumpIfFalse(As<JumpToken>(token).offset);
}

void BlockTokenDefinition::Compile(CodeWriter& code, const Token&) const {
  // Both ends of a block come through here, told apart by isStart. The survey in CodeWriter counts
  // by the same flag, so its depths match the blocks opened and closed here.
  isStart ? code.BlockStart() : code.BlockEnd();
}

TokenPtr BreakLoopTokenDefinition::CreateToken() const {
  return std::make_shared<BreakLoopToken>(*this, displayName);
}
void BreakLoopTokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  code.BreakLoop(As<JumpToken>(token).offset);
}

// ---- Blocks

RuleType BlockStatementDefinition::EvaluateType(const IToken&, std::span<const RuleType> input) const {
  return !input.empty() && input[0].CanConvertTo(RuleType::Bool) ? RuleType::Void : RuleType::Error;
}

void IfTokenDefinition::RegisterWithParser(Parser& parser) const {
  // The parselet gets pointers to the tokens that this definition holds, so the definition has to
  // live as long as the parser uses them.
  parser.RegisterOperator(*this, std::make_unique<IfParselet>(
                                     BlockDefinitions{jump.get(), jumpIfFalse.get(), elseToken.get(),
                                                      endToken.get(), blockStart.get(), blockEnd.get()}));
}

void WhileTokenDefinition::RegisterWithParser(Parser& parser) const {
  // The null stands where an if passes its else: a loop has none.
  parser.RegisterOperator(
      *this, std::make_unique<WhileParselet>(BlockDefinitions{
                 jump.get(), jumpIfFalse.get(), nullptr, endToken.get(), blockStart.get(), blockEnd.get()}));
}

// ---- Lines

void SemicolonTokenDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<PostfixOperatorParselet>());
}
RuleType SemicolonTokenDefinition::EvaluateType(const IToken&, std::span<const RuleType> input) const {
  return OfOnly(input);
}
// The token isn't needed: the writer finds the place for the result through the position of the
// instruction.
void SemicolonTokenDefinition::Compile(CodeWriter& code, const Token&) const { code.StoreLineResult(); }

RuleType GetActionResultTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType>) const {
  return As<GetActionResultToken>(token).type;
}
std::vector<TokenPtr> GetActionResultTokenDefinition::CreatePossibleTokens(
    ITokenFactory& tokenFactory) const {
  const auto& factory = dynamic_cast<const TokenFactory&>(tokenFactory);
  const std::vector<int>& lines = factory.AutocompleteTypeRegistry().ResultIndices();
  std::vector<TokenPtr> tokens;
  // Stops before the current result, so a line isn't offered its own result or a later one.
  for (int i = 0; i < factory.currentResultIndex; ++i) {
    if (!OpenLine::IsValue(factory.TypeRegistry().GetResultType(i))) continue;
    auto token = std::make_shared<GetActionResultToken>(*this);
    token->group = factory.currentExpressionGroup;
    token->type = factory.TypeRegistry().GetResultType(i);
    token->actionIndex = i;
    // actionIndex counts results, displayIndex counts lines from 1: if the second result has line
    // index 3, its token gets 1 and 4.
    token->displayIndex = lines.at(size_t(i)) + 1;
    tokens.push_back(std::move(token));
  }
  return tokens;
}
TokenPtr GetActionResultTokenDefinition::CreateToken() const {
  return std::make_shared<GetActionResultToken>(*this);
}
void GetActionResultTokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  code.LineResult(As<GetActionResultToken>(token).actionIndex);
}

// ---- Calls

void CallTokenDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<DynamicArgumentParselet>());
}
RuleType CallTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType> input) const {
  const auto& call = As<CallToken>(token);
  // Compares with the types kept in the token, not with the callable itself. If the arguments
  // match, the call has the type that its page returns.
  return Signature{call.argumentTypes, call.type}.Matches(input) ? call.type : RuleType::Error;
}
std::vector<TokenPtr> CallTokenDefinition::CreatePossibleTokens(ITokenFactory& factory) const {
  const auto& rule = dynamic_cast<const TokenFactory&>(factory).rule;
  std::vector<TokenPtr> tokens;
  for (const auto& callable : rule->GetCallables()) {
    auto token = std::make_shared<CallToken>(*this);
    token->callableGuid = callable->guid;
    token->callableName = callable->name;
    if (callable->returnType) token->type = callable->returnType->GetRuleType();
    for (const Argument& argument : callable->arguments)
      token->argumentTypes.push_back(argument.type->GetRuleType());
    tokens.push_back(std::move(token));
  }
  return tokens;
}
TokenPtr CallTokenDefinition::CreateToken() const { return std::make_shared<CallToken>(*this); }
void CallTokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  // The GUID alone finds the page, so the name doesn't matter here. CallPage writes a failure if
  // the page is gone or takes another number of arguments.
  code.CallPage(As<CallToken>(token).callableGuid);
}

void ReturnTokenDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<PrefixOperatorParselet>());
}
RuleType ReturnTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType> input) const {
  const RuleType& type = As<ReturnToken>(token).type;
  return input.size() == 1 && RuleType::AreEquivalent(input[0], type) ? type : RuleType::Error;
}
std::vector<TokenPtr> ReturnTokenDefinition::CreatePossibleTokens(ITokenFactory& factory) const {
  const auto& place = dynamic_cast<const TokenFactory&>(factory);
  // Has to come before the cast below, which throws for a function that isn't a Callable.
  // Elsewhere no return with a value is offered.
  if (!place.isCurrentCallable) return {};
  const auto& page = dynamic_cast<const Callable&>(*place.rule->Functions().at(size_t(place.pageIndex)));
  const auto token = std::make_shared<ReturnToken>(*this, displayName);
  if (page.returnType) token->type = page.returnType->GetRuleType();
  return {token};
}
TokenPtr ReturnTokenDefinition::CreateToken() const {
  return std::make_shared<ReturnToken>(*this, displayName);
}
void ReturnTokenDefinition::Compile(CodeWriter& code, const Token&) const { code.Return(); }

// Uses the End operation that WritePage also puts behind the last line, so leaving early and
// reaching the end come to the same.
void ReturnVoidTokenDefinition::Compile(CodeWriter& code, const Token&) const { code.ReturnNothing(); }

RuleType GetArgumentTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType>) const {
  return As<GetArgumentToken>(token).type;
}
TokenPtr GetArgumentTokenDefinition::CreateToken() const { return std::make_shared<GetArgumentToken>(*this); }
void GetArgumentTokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  // An argument that the page doesn't have is logged and read as 0; it doesn't make the page fail.
  code.ArgumentValue(As<GetArgumentToken>(token).argumentGuid);
}

TokenPtr DeprecatedTokenDefinition::CreateToken() const {
  return std::make_shared<DeprecatedToken>(*this, displayName);
}

}  // namespace Kelbo
