#include "RuleSystem/LiteralTokens.h"

#include "RuleSystem/Parselets.h"

namespace Kelbo {

Number NumberTokenDefinition::Read(const Engine::Value& stored, RuntimeLibrary&) const {
  return stored.IsNull() ? Number() : Number(float(stored.AsDouble()));
}
std::string StringTokenDefinition::Read(const Engine::Value& stored, RuntimeLibrary&) const {
  return stored.IsNull() ? "" : stored.AsText();
}
Identifier IdentifierTokenDefinition::Read(const Engine::Value& stored, RuntimeLibrary&) const {
  return {stored.IsNull() ? "" : stored.AsText()};
}

void OpenParenthesisDefinition::RegisterWithParser(Parser& parser) const {
  parser.RegisterOperator(*this, std::make_unique<ParenthesisParselet>(*closeParenthesis));
}

}  // namespace Kelbo
