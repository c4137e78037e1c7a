#include "RuleSystem/Token.h"

#include "Engine/Core/Errors.h"
#include "Storage/RuleData.h"

namespace Kelbo {

void Token::SetValue(std::string_view) {
  throw Engine::ArgumentError("The token \"" + Name() + "\" takes no text.");
}

bool Token::Equals(const Token& other) const {
  return _definition == other._definition && ComparisonString() == other.ComparisonString();
}

size_t Token::Hash() const {
  return std::hash<const void*>()(_definition) * 31 ^ std::hash<std::string>()(ComparisonString());
}

void Token::WriteTo(TokenData& data) const { data.guid = _definition->guid; }

}  // namespace Kelbo
