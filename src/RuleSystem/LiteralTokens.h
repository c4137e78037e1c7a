#pragma once

#include "Engine/Core/Value.h"
#include "RuleSystem/Entry.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/RuleTokens.h"
#include "Storage/RuleData.h"

namespace Engine {
class Sprite;
}

// Tokens that carry a value which players set. The entry says how it is shown and
// stored; its tokens are `UserValueToken<T>`.
namespace Kelbo {

template <class T>
class ValueTokenDefinition : public LiteralTokenDefinition {
 public:
  RuleType Type() const override { return RuleType::Make<T>(); }
  TokenPtr CreateToken() const override { return CreateTokenWithValue(DefaultValue()); }
  std::shared_ptr<UserValueToken<T>> CreateTokenWithValue(T value) const;

  virtual T DefaultValue() const { return T(); }
  virtual std::string ToText(const T& value) const { return RuleValue::Create(value).ToText(); }
  virtual std::shared_ptr<Engine::Sprite> IconOf(const T&) const { return icon; }
  virtual Engine::Color IconColorOf(const T&) const { return Engine::Color::White; }
  virtual Engine::Value Write(const T& value) const = 0;
  // What cannot be read throws, and the line loses the token.
  virtual T Read(const Engine::Value& stored, RuntimeLibrary& library) const = 0;
};

template <class T>
class ValueToken final : public UserValueToken<T> {
 public:
  ValueToken(const ValueTokenDefinition<T>& definition, T value)
      : UserValueToken<T>(definition, definition.displayName, std::move(value)), _entry(definition) {}
  std::string ValueString() const override { return _entry.ToText(this->UserValue()); }
  std::shared_ptr<Engine::Sprite> Icon() const override { return _entry.IconOf(this->UserValue()); }
  Engine::Color IconColor() const override { return _entry.IconColorOf(this->UserValue()); }
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override {
    this->SetUserValue(_entry.Read(data.value, library));
    _stored = data.value;
  }
  void WriteTo(TokenData& data) const override {
    UserValueToken<T>::WriteTo(data);
    data.value = _entry.Write(this->UserValue());
    if (data.value.IsNull()) data.value = _stored;
  }

 private:
  const ValueTokenDefinition<T>& _entry;
  // Games of newer versions may name a sound or a colour that is not known here.
  Engine::Value _stored;
};

template <class T>
std::shared_ptr<UserValueToken<T>> ValueTokenDefinition<T>::CreateTokenWithValue(T value) const {
  return std::make_shared<ValueToken<T>>(*this, std::move(value));
}

class NumberTokenDefinition : public ValueTokenDefinition<Number> {
 public:
  Engine::Value Write(const Number& value) const override { return value.value; }
  Number Read(const Engine::Value& stored, RuntimeLibrary& library) const override;
};
class BooleanTokenDefinition final : public ValueTokenDefinition<bool> {
 public:
  Engine::Value Write(const bool& value) const override { return value; }
  bool Read(const Engine::Value& stored, RuntimeLibrary&) const override { return stored.AsBool(); }
};
class StringTokenDefinition final : public ValueTokenDefinition<std::string> {
 public:
  Engine::Value Write(const std::string& value) const override { return value; }
  std::string Read(const Engine::Value& stored, RuntimeLibrary& library) const override;
};
// The name of a variable.
class IdentifierTokenDefinition final : public ValueTokenDefinition<Identifier> {
 public:
  Engine::Value Write(const Identifier& value) const override { return value.identifier; }
  Identifier Read(const Engine::Value& stored, RuntimeLibrary& library) const override;
};

class OpenParenthesisDefinition final : public TokenDefinition {
 public:
  std::shared_ptr<ConsumableTokenDefinition> closeParenthesis;
  int GetPrecedence() const override { return 0; }
  int ArgumentCount() const override { return 0; }
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken&, std::span<const RuleType>) const override { return RuleType::Any; }
  bool HasResult() const override { return false; }
  bool Acts() const override { return false; }
  void Evaluate(EvaluationContext&, const Token&) const override {}
};

}  // namespace Kelbo
