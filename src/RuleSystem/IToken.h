#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "RuleSystem/RuleType.h"

namespace Kelbo {

class IToken;
class ITokenDefinition;
class Parser;

using TokenPtr = std::shared_ptr<IToken>;

// How tightly a token binds as an infix; 0 never does.
enum class Precedence {
  Min,
  Assignment,
  Or,
  And,
  Ternary,
  Comparison,
  AddSubtract,
  MultiplyDivide,
  Exponent,
  Prefix,
  Postfix,
  Action,
  Function,
  Max
};

// What the parser sees of a placed word.
class IToken {
 public:
  virtual ~IToken() = default;
  // Entries outlive all tokens; they are compared by identity.
  virtual const ITokenDefinition& Definition() const = 0;
  virtual std::string Name() const = 0;
  virtual std::string ValueString() const = 0;
  virtual int GetPrecedence() const = 0;
  // The type of its result, given those of its operands in order.
  virtual RuleType EvaluateType(std::span<const RuleType> input) const = 0;
  virtual void SetValue(std::string_view text) = 0;
};

// A token with a relative jump distance.
class IJumpToken {
 public:
  virtual ~IJumpToken() = default;
  virtual void SetOffset(int offset) = 0;
};

// Offers the tokens that fit where the player edits.
class ITokenFactory {
 public:
  virtual ~ITokenFactory() = default;
  virtual std::vector<TokenPtr> CreateTokens(const ITokenDefinition& definition) = 0;
};

// What the parser sees of an entry of the vocabulary.
class ITokenDefinition {
 public:
  virtual ~ITokenDefinition() = default;
  virtual int GetPrecedence() const = 0;
  // How tightly what belongs to its last operand has to bind.
  virtual int LastOperandPrecedence() const { return GetPrecedence(); }
  virtual int ArgumentCount() const = 0;
  // Adds at most one parselet to the parser.
  virtual void RegisterWithParser(Parser& parser) const = 0;
  virtual RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const = 0;
  virtual std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const = 0;
  virtual TokenPtr CreateToken() const = 0;
};

}  // namespace Kelbo
