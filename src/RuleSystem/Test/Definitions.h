#pragma once

#include <optional>

#include "RuleSystem/ParsingErrorStrategies.h"

// A small language in text, by which developers try out the parser of rules.
namespace Kelbo::RuleSystem::Test {

class Token;

// What a token asks of the interpreter; it lies on top of its operands.
enum class Message { UNKNOWN, JMP, RET, SAV, SET, GET, NEW, BLOCK_START, BLOCK_END, CALL };

// All that a token sees of a program that runs.
struct Stack {
  std::vector<RuleValue> values;

  template <class T>
  void Push(T value) {
    values.push_back(RuleValue::Create(std::move(value)));
  }
  template <class T>
  T Pop() {
    if (values.empty()) throw Engine::IndexError("An operand is missing.");
    T value = values.back().GetValue<T>();
    values.pop_back();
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
  std::function<void(const Token& token, Stack& stack)> evaluate;
  std::function<bool(std::string_view word)> matches;
  // In place of the signatures.
  std::function<RuleType(std::span<const RuleType> input)> type;
  bool isKeyword = false;  // read before names
  bool jumps = false;
};

class TokenDefinition : public ITokenDefinition {
 public:
  explicit TokenDefinition(Grammar entry) : grammar(std::move(entry)) {}
  const Grammar grammar;

  // Its symbols, or else its name.
  std::string ToText() const;
  // Throws for entries that only the parser writes.
  bool Matches(std::string_view word) const;
  int GetPrecedence() const override { return grammar.precedence; }
  int ArgumentCount() const override;
  void RegisterWithParser(Parser& parser) const override;
  RuleType EvaluateType(const IToken& token, std::span<const RuleType> input) const override;
  // One for each symbol.
  std::vector<TokenPtr> CreatePossibleTokens(ITokenFactory& factory) const override;
  TokenPtr CreateToken() const override;
};

// Only other entries take it; the parser names this class where one is missing.
class ConsumableTokenDefinition final : public TokenDefinition {
 public:
  explicit ConsumableTokenDefinition(const char* symbol);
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
  void Evaluate(Stack& stack) const;
  std::string ToText() const { return Name().empty() ? _definition.ToText() : Name(); }
  bool operator==(const Token& other) const {
    return &_definition == &other._definition && _valueString == other._valueString;
  }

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
  ConsumableTokenDefinition closeBracket{")"}, colon{":"}, elseToken{"else"}, end{"end"};
  TokenDefinition boolean, name, number, addSubstract, multiplyDivide, openBracket, exponent, ternary,
      andOperator, orOperator, notOperator, inc, comparison, ifToken, returnToken, semicolon, string;
  // Those that can be written, in the order in which they are tried.
  TokenDefinitions supportedTokens;

 private:
  Definitions();
};

// Words stand between blanks.
class Lexer {
 public:
  // Throws ParsingException at a word that no entry reads. A token of `autocomplete` follows the last.
  static std::vector<TokenPtr> Read(std::string_view text, const ITokenDefinition* autocomplete = nullptr);
  static TokenPtr GetToken(const std::string& word);
};

}  // namespace Kelbo::RuleSystem::Test
