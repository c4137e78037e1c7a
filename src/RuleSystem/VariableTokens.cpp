#include "RuleSystem/VariableTokens.h"

#include "RuleSystem/CodeWriter.h"
#include "RuleSystem/Parselets.h"
#include "RuleSystem/TokenFactory.h"
#include "Storage/RuleData.h"

namespace Kelbo {

void GetVariableToken::ReadFrom(const TokenData& data, RuntimeLibrary&) {
  if (data.value.GetKind() == Engine::Value::Kind::Text) _name = data.value.AsText();
}

void GetVariableToken::WriteTo(TokenData& data) const {
  Token::WriteTo(data);
  data.value = _name;
}

RuleType GetVariableTokenDefinition::EvaluateType(const IToken& token, std::span<const RuleType>) const {
  return static_cast<const GetVariableToken&>(token).type;
}

std::vector<TokenPtr> GetVariableTokenDefinition::CreatePossibleTokens(ITokenFactory& factory) const {
  const auto& visible = dynamic_cast<TokenFactory&>(factory).AutocompleteTypeRegistry();
  std::vector<TokenPtr> tokens;
  for (const std::string& name : visible.VariableNames())
    tokens.push_back(std::make_shared<GetVariableToken>(*this, name, *visible.GetVariableType(name)));
  return tokens;
}

TokenPtr GetVariableTokenDefinition::CreateToken() const {
  return std::make_shared<GetVariableToken>(*this, "", RuleType::Void);
}

void GetVariableTokenDefinition::Compile(CodeWriter& code, const Token& token) const {
  code.GetVariable(token.ValueString());
}

void SetVariableActionDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<DoublePrefixOperatorParselet>());
}

RuleType SetVariableActionDefinition::EvaluateType(const IToken&, std::span<const RuleType> input) const {
  const Signature signature{{RuleType::Make<Identifier>(), RuleType::Any}, RuleType::Void};
  const bool fits = signature.Matches(input) && !(input[1] == RuleType::Error);
  return fits ? signature.result : RuleType::Error;
}

void SetVariableActionDefinition::Compile(CodeWriter& code, const Token&) const { code.SetVariable(); }

}  // namespace Kelbo
