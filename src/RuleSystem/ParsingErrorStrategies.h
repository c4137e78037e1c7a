#pragma once

#include <string>
#include <vector>

#include "RuleSystem/Parser.h"

namespace Kelbo {

// A rule that does not compile, with the reason that players read.
class ParsingException : public Engine::Error {
 public:
  using Error::Error;
};

// ---- Placeholders among the tokens; each equals its like

// Of no entry: it can be neither parsed nor placed.
class PlaceholderToken : public IToken {
 public:
  const ITokenDefinition& Definition() const override;
  std::string ValueString() const override { return ""; }
  int GetPrecedence() const override { return 0; }
  RuleType EvaluateType(std::span<const RuleType> input) const override;
  void SetValue(std::string_view text) override;
};
// The end of a line. With a precedence it is a cursor: what could stand there?
class EmptyToken final : public PlaceholderToken {
 public:
  explicit EmptyToken(int precedence = 0) : _precedence(precedence) {}
  std::string Name() const override { return "EOF"; }
  int GetPrecedence() const override { return _precedence; }

 private:
  int _precedence;
};
// Any operand, after an error.
class AnyToken final : public PlaceholderToken {
 public:
  std::string Name() const override { return "ANY"; }
  RuleType EvaluateType(std::span<const RuleType>) const override { return RuleType::Any; }
};
// Holds what could stand in its place, and can be typed as each of these.
class ErrorToken final : public PlaceholderToken {
 public:
  explicit ErrorToken(bool prefix, std::vector<TokenPtr> possible = {})
      : isPrefix(prefix), possibleTokens(std::move(possible)) {}
  const bool isPrefix;  // where an operand starts
  std::vector<TokenPtr> possibleTokens;
  const IToken* currentOverride = nullptr;

  std::string Name() const override { return "Error"; }
  RuleType EvaluateType(std::span<const RuleType> input) const override;
};

// ---- Strategies

// For the compiler: the first error ends it.
class ParsingErrorStrategyThrow final : public IParsingErrorStrategy {
 public:
  ExpressionPtr ProcessPrefixError(const TokenPtr& found, const TokenDefinitions& possible) override;
  ExpressionPtr ProcessPostfixError(const TokenPtr& found, ExpressionPtr left,
                                    const TokenDefinitions& possible) override;
  TokenPtr ProcessUnexpectedToken(const TokenPtr& found, const ITokenDefinition& expected) override;
};

// For type checks: only whether there was one.
class ParsingErrorStrategyCheck final : public IParsingErrorStrategy {
 public:
  bool success = true;
  void Reset() { success = true; }
  ExpressionPtr ProcessPrefixError(const TokenPtr& found, const TokenDefinitions& possible) override;
  ExpressionPtr ProcessPostfixError(const TokenPtr& found, ExpressionPtr left,
                                    const TokenDefinitions& possible) override;
  TokenPtr ProcessUnexpectedToken(const TokenPtr& found, const ITokenDefinition& expected) override;
};

// For suggestions: what could stand at the first error.
class ParsingErrorStrategyExtract final : public IParsingErrorStrategy {
 public:
  explicit ParsingErrorStrategyExtract(ITokenFactory& factory) : _factory(factory) {}
  const std::vector<std::shared_ptr<ErrorToken>>& Errors() const { return _errors; }
  void ClearErrors() { _errors.clear(); }
  ExpressionPtr ProcessPrefixError(const TokenPtr& found, const TokenDefinitions& possible) override;
  ExpressionPtr ProcessPostfixError(const TokenPtr& found, ExpressionPtr left,
                                    const TokenDefinitions& possible) override;
  TokenPtr ProcessUnexpectedToken(const TokenPtr& found, const ITokenDefinition& expected) override;

 private:
  TokenPtr Record(const TokenPtr& found, const TokenDefinitions& possible, bool isPrefix);

  std::vector<std::shared_ptr<ErrorToken>> _errors;
  ITokenFactory& _factory;
};

}  // namespace Kelbo
