#include "RuleSystem/TokenDefinitions/LiteralTokens.h"

#include "RuleSystem/Parselets.h"
#include "RuleSystem/TokenDefinitions/Vocabulary.h"

namespace Kelbo {
namespace {

std::string ReadText(const Engine::Value& stored) { return stored.IsNull() ? "" : stored.AsText(); }

}  // namespace

Number NumberTokenDefinition::Read(const Engine::Value& stored, RuntimeLibrary&) const {
  return stored.IsNull() ? Number() : Number(float(stored.AsDouble()));
}
std::string StringTokenDefinition::Read(const Engine::Value& stored, RuntimeLibrary&) const {
  return ReadText(stored);
}
Identifier IdentifierTokenDefinition::Read(const Engine::Value& stored, RuntimeLibrary&) const {
  return {ReadText(stored)};
}

void OpenParenthesisDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<ParenthesisParselet>(*closeParenthesis));
}

void RegisterLiteralTokens(Vocabulary& words) {
  words.Category("Values");
  words.Add<NumberTokenDefinition>(
      {"1c9bfe7b-1df8-4dde-80e4-3b605b1b6809", "NumberTokenDefinition", "number", "TokenNumber"});
  words.Add<BooleanTokenDefinition>(
      {"f6433bbb-47d0-4d04-8acd-dc2dd93eb153", "BooleanTokenDefinition", "true or false", "TokenBoolean"});
  words.Add<StringTokenDefinition>(
      {"74276f96-55df-4a6d-92b4-c39165b1ba07", "StringTokenDefinition", "text", "TokenText"});
  words.Add<IdentifierTokenDefinition>(
      {"b70422ed-32d4-4c4c-b9da-31b6826e634f", "IdentifierTokenDefinition", "name", "TokenName"});
  auto& close = words.Add<ConsumableTokenDefinition>({"01ed62e2-4d74-4044-97a8-224146b1dca5",
                                                      "ConsumableTokenDefinition.CloseParenthesis", ")",
                                                      "TokenCloseParenthesis"});
  words.Add<OpenParenthesisDefinition>(
      {"4d12d3b3-337a-4802-bdad-a7f29121a7a1", "OpenParenthesisDefinition", "(", "TokenOpenParenthesis"},
      [&](auto& entry) {
        entry.closeParenthesis =
            std::static_pointer_cast<ConsumableTokenDefinition>(close.shared_from_this());
      });
}

}  // namespace Kelbo
