#include "Vocabulary/ControlTokens.h"

#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleTokens.h"
#include "RuleSystem/TokenFactory.h"
#include "Vocabulary/Vocabulary.h"

namespace Kelbo {
namespace {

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
  parser.RegisterOperator(*this, std::make_unique<IfParselet>(
                                     BlockDefinitions{jump.get(), jumpIfFalse.get(), elseToken.get(),
                                                      endToken.get(), blockStart.get(), blockEnd.get()}));
}

void WhileTokenDefinition::RegisterWithParser(Parser& parser) const {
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
void SemicolonTokenDefinition::Compile(CodeWriter& code, const Token&) const { code.StoreLineResult(); }

RuleType GetActionResultTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType>) const {
  return As<GetActionResultToken>(token).type;
}
std::vector<TokenPtr> GetActionResultTokenDefinition::CreatePossibleTokens(
    ITokenFactory& tokenFactory) const {
  const auto& factory = dynamic_cast<const TokenFactory&>(tokenFactory);
  const std::vector<int>& lines = factory.AutocompleteTypeRegistry().ResultIndices();
  std::vector<TokenPtr> tokens;
  for (int i = 0; i < factory.currentResultIndex; ++i) {
    auto token = std::make_shared<GetActionResultToken>(*this);
    token->group = factory.currentExpressionGroup;
    token->type = factory.TypeRegistry().GetResultType(i);
    token->actionIndex = i;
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
  if (!dynamic_cast<const TokenFactory&>(factory).isCurrentCallable) return {};
  return {CreateToken()};
}
TokenPtr ReturnTokenDefinition::CreateToken() const {
  return std::make_shared<ReturnToken>(*this, displayName);
}
void ReturnTokenDefinition::Compile(CodeWriter& code, const Token&) const { code.Return(); }

void ReturnVoidTokenDefinition::Compile(CodeWriter& code, const Token&) const { code.ReturnNothing(); }

RuleType GetArgumentTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType>) const {
  return As<GetArgumentToken>(token).type;
}
TokenPtr GetArgumentTokenDefinition::CreateToken() const { return std::make_shared<GetArgumentToken>(*this); }
void GetArgumentTokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  code.ArgumentValue(As<GetArgumentToken>(token).argumentGuid);
}

TokenPtr DeprecatedTokenDefinition::CreateToken() const {
  return std::make_shared<DeprecatedToken>(*this, displayName);
}

// ---- Registration

void RegisterControlTokens(Vocabulary& words) {
  words.Category("Control");

  auto shared = [&]<class T>(T& entry) { return std::static_pointer_cast<T>(entry.shared_from_this()); };

  auto jump = shared(words.Add<JumpTokenDefinition>(
      {"31aac482-fd8d-4d8f-836b-db53acd5d7cb", "JumpTokenDefinition", "jump", ""}));
  auto jumpIfFalse = shared(words.Add<JumpIfFalseTokenDefinition>(
      {"d56c317f-ad33-43cb-8fef-8c7f062a659d", "JumpIfFalseTokenDefinition", "jump if false", ""}));
  auto blockStart = shared(words.Add<BlockTokenDefinition>(
      {"016dc4cd-8d6d-4297-8926-271a7a2312f9", "BlockTokenDefinition.Start", "block start", ""}));
  auto blockEnd = shared(words.Add<BlockTokenDefinition>(
      {"5eb581cc-c5e3-48bd-92b2-b811ab39056e", "BlockTokenDefinition.End", "block end", ""},
      [](BlockTokenDefinition& entry) { entry.isStart = false; }));
  auto elseToken = shared(words.Add<ConsumableTokenDefinition>(
      {"33aaa5b3-52cf-4fd5-954d-171a5f89abd2", "ConsumableTokenDefinition.Else", "else", "TokenElse"}));
  auto endToken = shared(words.Add<ConsumableTokenDefinition>(
      {"b5ac3555-aa57-4989-8de3-3588d4010ee9", "ConsumableTokenDefinition.End", "end", "TokenEnd"}));
  auto link = [&](BlockStatementDefinition& entry) {
    entry.jump = jump;
    entry.jumpIfFalse = jumpIfFalse;
    entry.blockStart = blockStart;
    entry.blockEnd = blockEnd;
    entry.endToken = endToken;
  };
  words.Add<IfTokenDefinition>({"4537e700-ed2c-42ad-9a54-5aac4ea894c8", "IfTokenDefinition", "if", "TokenIf"},
                               [&](IfTokenDefinition& entry) {
                                 link(entry);
                                 entry.elseToken = elseToken;
                               });
  words.Add<WhileTokenDefinition>(
      {"97b71e33-6a0e-450a-8d33-2658f74f733a", "WhileTokenDefinition", "while", "TokenWhile"}, link);
  words.Add<BreakLoopTokenDefinition>(
      {"07818efc-1e93-4fe8-9c49-42793eb1e69f", "BreakLoopTokenDefinition", "leave loop", "TokenBreakLoop"});
  words.Add<CallTokenDefinition>(
      {"28933a68-3558-4137-a20a-1eff149e8f2c", "CallTokenDefinition", "call", "TokenCall"});
  words.Add<ReturnTokenDefinition>(
      {"ad749e35-997f-4304-a9d0-9a683f3e367e", "ReturnTokenDefinition", "return", "TokenReturn"});
  words.Add<ReturnVoidTokenDefinition>(
      {"7c84e223-f1a6-4890-b7c4-3c46d44139eb", "ReturnVoidTokenDefinition", "return nothing", "TokenReturn"});
  words.Add<GetActionResultTokenDefinition>(
      {"a83b5216-a0d7-4648-b764-af956c100673", "GetActionResultTokenDefinition", "line", "TokenLine"});
  words.Add<GetArgumentTokenDefinition>(
      {"b6dc6be1-ecd2-4196-91f7-4b619db40e84", "GetArgumentTokenDefinition", "argument", "TokenArgument"});
  words.Add<SemicolonTokenDefinition>(
      {"b9e8d40e-31c4-41c4-93af-e28ee459a301", "SemicolonTokenDefinition", ";", ""},
      [](SemicolonTokenDefinition& entry) { entry.SetHidden(true); });
  words.Add<DeprecatedTokenDefinition>({"81dbf5c4-310a-4ae3-bdf5-df6edf42d39e", "DeprecatedTokenDefinition",
                                        "no longer available", "TokenDeprecated"});
}

}  // namespace Kelbo
