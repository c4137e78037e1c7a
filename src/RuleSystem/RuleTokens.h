#pragma once

#include <memory>
#include <string>
#include <vector>

#include "RuleSystem/Token.h"

namespace Engine {
class Value;
}

namespace Kelbo {

class IParameter;
class ParameterType;

// A word that shows a text: functions, actions, operators, markers.
class SimpleToken : public Token {
 public:
  SimpleToken(const TokenDefinition& definition, std::string text)
      : Token(definition), _value(std::move(text)) {}
  std::string Name() const override { return _value; }
  std::string ValueString() const override { return _value; }
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override;
  void WriteTo(TokenData& data) const override;

 private:
  std::string _value;
};

// Returns the type of its callable.
class ReturnToken final : public SimpleToken {
 public:
  using SimpleToken::SimpleToken;
  RuleType type = RuleType::Void;
};

// The distance counts from the instruction after the jump.
class JumpToken : public Token, public IJumpToken {
 public:
  JumpToken(const TokenDefinition& definition, std::string name)
      : Token(definition), _name(std::move(name)) {}
  int offset = 0;
  void SetOffset(int distance) override { offset = distance; }
  std::string Name() const override { return _name; }
  std::string ValueString() const override { return std::to_string(offset); }
  void SetValue(std::string_view text) override;

 private:
  std::string _name;
};

// Placed by players. The compiler gives a copy to each loop, so this one never
// learns a distance.
class BreakLoopToken final : public JumpToken {
 public:
  static constexpr int unassigned = -1;
  BreakLoopToken(const TokenDefinition& definition, std::string name)
      : JumpToken(definition, std::move(name)) {
    offset = unassigned;
  }
  std::string ValueString() const override { return Name(); }
};

class CallToken final : public Token {
 public:
  explicit CallToken(const TokenDefinition& definition) : Token(definition) {}
  std::string callableGuid;
  std::string callableName;
  RuleType type = RuleType::Void;
  std::vector<RuleType> argumentTypes;

  std::string Name() const override { return callableName; }
  std::string ValueString() const override { return callableName; }
  std::string ComparisonString() const override { return callableGuid; }  // they may share a name
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override;
  void WriteTo(TokenData& data) const override;
};

// Keeps the name of a retired entry.
class DeprecatedToken final : public Token {
 public:
  DeprecatedToken(const TokenDefinition& definition, std::string name)
      : Token(definition), _name(std::move(name)) {}
  std::string Name() const override { return _name; }
  std::string ValueString() const override { return _name; }
  void SetValue(std::string_view text) override { _name = text; }

 private:
  std::string _name;
};

enum class ExpressionGroup { When = 0, Action = 2, None = 3 };

// The value of an earlier line.
class GetActionResultToken final : public Token {
 public:
  explicit GetActionResultToken(const TokenDefinition& definition) : Token(definition) {}
  int actionIndex = -1;  // among the results of the page
  ExpressionGroup group = ExpressionGroup::None;
  RuleType type = RuleType::Void;
  int displayIndex = 0;  // the line as players count them

  std::string Name() const override;
  std::string ValueString() const override { return Name(); }
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override;
  void WriteTo(TokenData& data) const override;
};

class GetArgumentToken final : public Token {
 public:
  explicit GetArgumentToken(const TokenDefinition& definition) : Token(definition) {}
  std::string argumentGuid;
  RuleType type = RuleType::Void;
  std::string displayName;

  std::string Name() const override { return displayName; }
  std::string ValueString() const override { return argumentGuid; }
  void ReadFrom(const TokenData& data, RuntimeLibrary& library) override;
  void WriteTo(TokenData& data) const override;
};

// A token with memory: each instance keeps a value of its parameter type, by its GUID.
class IStatefulToken {
 public:
  virtual ~IStatefulToken() = default;
  virtual std::shared_ptr<ParameterType> StateType() const = 0;
  virtual const std::string& StateGuid() const = 0;
  virtual std::shared_ptr<IParameter> GetParameter() const = 0;
};

// A literal with a value that players set.
class UserValueTokenBase : public Token {
 public:
  UserValueTokenBase(const TokenDefinition& definition, std::string name)
      : Token(definition), _name(std::move(name)) {}
  std::string Name() const override { return _name; }
  // Takes the value of a token of the same value type; else does nothing.
  virtual void CopyValueFrom(const UserValueTokenBase&) {}

 private:
  std::string _name;
};

// T is the type that rules see. How it is shown and stored comes from the entry
// (see `LiteralTokenDefinition`).
template <class T>
class UserValueToken : public UserValueTokenBase {
 public:
  UserValueToken(const TokenDefinition& definition, std::string name, T value = T())
      : UserValueTokenBase(definition, std::move(name)) {
    SetUserValue(std::move(value));
  }
  const T& UserValue() const { return _userValue; }
  void SetUserValue(T value) {
    _userValue = std::move(value);
    _ruleValue = RuleValue::Create(_userValue);
  }
  void CopyValueFrom(const UserValueTokenBase& other) override {
    if (auto* same = dynamic_cast<const UserValueToken*>(&other)) SetUserValue(same->UserValue());
  }
  const RuleValue* Constant() const override { return &_ruleValue; }

 private:
  T _userValue;
  RuleValue _ruleValue;
};

}  // namespace Kelbo
