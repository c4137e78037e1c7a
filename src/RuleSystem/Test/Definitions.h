#pragma once

#include <optional>

#include "RuleSystem/ParsingErrorStrategies.h"

// A small language in text, by which developers try out the parser of rules.
namespace Kelbo::RuleSystem::Test {

class Token;

// A program as it runs.
struct CallFrame {
  std::vector<RuleValue> stack;
  int index = 0;                    // of the token that runs; jumps change it
  std::optional<RuleValue> result;  // ends the program

  template <class T>
  T Pop() {
    if (stack.empty()) throw Engine::IndexError("An operand is missing.");
    T value = stack.back().GetValue<T>();
    stack.pop_back();
    return value;
  }
};

// What an entry of the language is made of.
struct Grammar {
  std::string name;
  int precedence = 0;
  std::vector<std::string> symbols;  // the words that it reads, unless it has a `matches`
  std::vector<Signature> signatures;
  std::function<void(Parser& parser, const ITokenDefinition& definition)> parselet;
  std::function<void(const Token& token, CallFrame& frame)> evaluate;
  std::function<bool(std::string_view word)> matches;
  // In place of the signatures.
  std::function<RuleType(std::span<const RuleType> input)> type;
  bool isKeyword = false;  // read before names
  bool jumps = false;
};

class TokenDefinition final : public ITokenDefinition {
 public:
  explicit TokenDefinition(Grammar entry) : grammar(std::move(entry)) {}
  const Grammar grammar;

  bool Matches(std::string_view word) const;
  int GetPrecedence() const override { return grammar.precedence; }
  int ArgumentCount() const override;
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  // One for each symbol.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  TokenPtr CreateToken() const override;
};

class Token : public IToken {
 public:
  Token(const TokenDefinition& definition, std::string text)
      : _definition(definition), _valueString(std::move(text)) {}
  const TokenDefinition& Definition() const override { return _definition; }
  std::string Name() const override { return _valueString; }
  std::string ValueString() const override { return _valueString; }
  int GetPrecedence() const override { return _definition.GetPrecedence(); }
  RuleType EvaluateType(std::span<const RuleType> input) const override {
    return _definition.EvaluateType(*this, input);
  }
  void SetValue(std::string_view text) override { _valueString = text; }
  void Evaluate(CallFrame& frame) const { _definition.grammar.evaluate(*this, frame); }

 private:
  const TokenDefinition& _definition;
  std::string _valueString;
};
// Its value is the distance.
class JumpToken final : public Token, public IJumpToken {
 public:
  using Token::Token;
  std::string Name() const override { return Definition().grammar.name; }
  void SetOffset(int offset) override { SetValue(std::to_string(offset)); }
};

// The vocabulary.
struct Definitions {
  static const Definitions& Get();

  TokenDefinition blockStart, blockEnd, jump, jumpIfFalse;
  TokenDefinition boolean, name, number, addSubstract, multiplyDivide, closeBracket, openBracket, exponent,
      colon, ternary, andOperator, orOperator, notOperator, inc, comparison, elseToken, end, ifToken,
      returnToken, semicolon, string;
  // Those that can be written, in the order in which they are tried.
  TokenDefinitions supportedTokens;

 private:
  Definitions();
};

// Words stand between blanks.
class Lexer {
 public:
  // Throws ParsingException at a word that no entry reads.
  static std::vector<TokenPtr> Read(std::string_view text);
  static TokenPtr GetToken(const std::string& word);
};

}  // namespace Kelbo::RuleSystem::Test
