#include "RuleSystem/RuleTokens.h"

#include <charconv>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Value.h"
#include "Storage/RuleData.h"

namespace Kelbo {
namespace {

// Damaged data may hold anything.
std::string TextOf(const Engine::Value& value) {
  return value.GetKind() == Engine::Value::Kind::Text ? value.AsText() : "";
}

}  // namespace

void SimpleToken::ReadFrom(const TokenData& data, RuntimeLibrary&) {
  if (!data.value.IsNull()) _value = TextOf(data.value);
}

void SimpleToken::WriteTo(TokenData& data) const {
  Token::WriteTo(data);
  data.value = _value;
}

void JumpToken::SetValue(std::string_view text) {
  int distance = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), distance);
  if (error != std::errc() || end != text.data() + text.size())
    throw Engine::FormatError("\"" + std::string(text) + "\" is no distance for a jump.");
  SetOffset(distance);
}

void CallToken::ReadFrom(const TokenData& data, RuntimeLibrary&) { callableGuid = TextOf(data.value); }

void CallToken::WriteTo(TokenData& data) const {
  Token::WriteTo(data);
  data.value = callableGuid;
}

std::string GetActionResultToken::Name() const { return "Line " + std::to_string(displayIndex); }

void GetActionResultToken::ReadFrom(const TokenData& data, RuntimeLibrary&) {
  const Engine::Value* index = data.value.Find("_actionIndex");
  const Engine::Value* storedGroup = data.value.Find("_expressionType");
  if (!index || !storedGroup) return;
  actionIndex = int(index->AsInt());
  group = ExpressionGroup(storedGroup->AsInt());
}

void GetActionResultToken::WriteTo(TokenData& data) const {
  Token::WriteTo(data);
  data.value = Engine::Value::Map{{"_actionIndex", actionIndex}, {"_expressionType", int(group)}};
}

void GetArgumentToken::ReadFrom(const TokenData& data, RuntimeLibrary&) { argumentGuid = TextOf(data.value); }

void GetArgumentToken::WriteTo(TokenData& data) const {
  Token::WriteTo(data);
  data.value = argumentGuid;
}

}  // namespace Kelbo
