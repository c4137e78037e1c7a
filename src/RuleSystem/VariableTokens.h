#pragma once

#include "RuleSystem/Entry.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleTokens.h"

namespace Kelbo {

class GetVariableToken final : public Token {
 public:
  GetVariableToken(const TokenDefinition& definition, std::string name, RuleType variableType)
      : Token(definition), type(variableType), _name(std::move(name)) {}
  RuleType type;  // as the page's lines set it

  std::string Name() const override { return _name; }
  std::string ValueString() const override { return _name; }
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override;
  void WriteTo(TokenData& data) const override;

 private:
  std::string _name;
};

class GetVariableTokenDefinition final : public LiteralTokenDefinition {
 public:
  RuleType Type() const override { return RuleType::Void; }
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  // One for each variable that the line can see.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  TokenPtr CreateToken() const override;
  void Compile(CodeWriter& code, const Token& token) const override;
};

// Written before a name and a value.
class SetVariableActionDefinition final : public TokenDefinition {
 public:
  bool Acts() const override { return true; }
  int GetPrecedence() const override { return int(Precedence::Assignment); }
  int ArgumentCount() const override { return 2; }
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  void Compile(CodeWriter& code, const Token& token) const override;
};

}  // namespace Kelbo
