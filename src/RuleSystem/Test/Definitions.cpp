#include "RuleSystem/Test/Definitions.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "Engine/Text/Compare.h"
#include "RuleSystem/Parselets.h"

namespace Kelbo::RuleSystem::Test {
namespace {

const RuleType numberType = RuleType::Number, boolType = RuleType::Bool, anyType = RuleType::Any;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }

// Digits, then maybe a dot and more of them.
bool IsNumber(std::string_view word) {
  return !word.empty() && IsDigit(word[0]) && std::ranges::count(word, '.') <= 1 &&
         std::ranges::all_of(word, [](char c) { return IsDigit(c) || c == '.'; });
}
bool IsName(std::string_view word) {
  return !word.empty() && !IsDigit(word[0]) &&
         std::ranges::all_of(word, [](char c) { return IsDigit(c) || IsLetter(c); });
}
bool IsText(std::string_view word) { return word.starts_with('"') && word.ends_with('"'); }

template <class Parselet, class... Arguments>
auto Parses(Arguments... arguments) {
  return [=](Parser& parser, const ITokenDefinition& definition) {
    parser.RegisterOperator(definition, std::make_unique<Parselet>(arguments...));
  };
}
void IsNotParsed(Parser&, const ITokenDefinition&) {}

// Two operands of one type; the token says which operation.
template <class T, class Operation>
auto Binary(Operation operation) {
  return [=](const Token& token, CallFrame& frame) {
    const T right = frame.Pop<T>(), left = frame.Pop<T>();
    frame.stack.push_back(operation(left, right, token.ValueString()));
  };
}
[[noreturn]] void ThrowUnsupported(const std::string& symbol) {
  throw Engine::ArgumentError("Unsupported symbol " + symbol);
}
Number AddOrSubtract(Number left, Number right, const std::string& symbol) {
  if (symbol == "+") return left + right;
  if (symbol == "-") return left - right;
  ThrowUnsupported(symbol);
}
Number MultiplyOrDivide(Number left, Number right, const std::string& symbol) {
  if (symbol == "*") return left * right;
  if (symbol == "/") return left / right;
  ThrowUnsupported(symbol);
}
bool Compare(Number left, Number right, const std::string& symbol) {
  if (symbol == ">") return left > right;
  if (symbol == "<") return left < right;
  if (symbol == ">=") return left >= right;
  if (symbol == "<=") return left <= right;
  ThrowUnsupported(symbol);
}

void Jump(const Token& token, CallFrame& frame) { frame.index += std::stoi(token.ValueString()); }
void DoNothing(const Token&, CallFrame&) {}

Grammar Marker(const char* symbol) {
  return {
      .name = "ConsumableTokenDefinition",
      .symbols = {symbol},
      .signatures = {{{}, anyType}},
      .parselet = IsNotParsed,
      .evaluate = [](const Token&, CallFrame&) { throw Engine::Error("This token should not be evaluated"); },
      .isKeyword = IsName(symbol)};
}
Grammar Literal(const char* name, RuleType type, bool (*matches)(std::string_view),
                RuleValue (*read)(const std::string&)) {
  return {.name = name,
          .signatures = {{{}, type}},
          .parselet = Parses<LiteralParselet>(),
          .evaluate = [=](const Token& token,
                          CallFrame& frame) { frame.stack.push_back(read(token.ValueString())); },
          .matches = matches};
}
RuleValue ReadText(const std::string& word) { return RuleValue::Create(word); }
RuleType TypeOfTernary(std::span<const RuleType> input) {
  const bool fits = Signature{{boolType, anyType, anyType}, anyType}.Matches(input) &&
                    RuleType::AreEquivalent(input[1], input[2]);
  return fits ? input[1] : RuleType::Error;
}
RuleType TypeOfCondition(std::span<const RuleType> input) {
  return !input.empty() && input[0].CanConvertTo(boolType) ? RuleType::Void : RuleType::Error;
}
RuleType TypeOfOperand(std::span<const RuleType> input) {
  return input.size() == 1 ? input[0] : RuleType::Error;
}

}  // namespace

// ---- Entries and tokens

bool TokenDefinition::Matches(std::string_view word) const {
  return grammar.matches ? grammar.matches(word)
                         : std::ranges::find(grammar.symbols, word) != grammar.symbols.end();
}

int TokenDefinition::ArgumentCount() const {
  return grammar.signatures.empty() ? 0 : int(grammar.signatures[0].parameters.size());
}

void TokenDefinition::RegisterWithParser(Parser& parser) const { grammar.parselet(parser, *this); }

RuleType TokenDefinition::EvaluateType(const IToken&, std::span<const RuleType> input) const {
  if (grammar.type) return grammar.type(input);
  for (const Signature& signature : grammar.signatures)
    if (signature.Matches(input) || signature.MatchesReverse(input)) return signature.result;
  return RuleType::Error;
}

std::vector<TokenPtr> TokenDefinition::CreatePossibleTokens(ITokenFactory&) const {
  std::vector<TokenPtr> tokens;
  for (const std::string& symbol : grammar.symbols) tokens.push_back(std::make_shared<Token>(*this, symbol));
  if (tokens.empty()) tokens.push_back(std::make_shared<Token>(*this, grammar.name));
  return tokens;
}

TokenPtr TokenDefinition::CreateToken() const {
  if (grammar.jumps) return std::make_shared<JumpToken>(*this, "0");
  return std::make_shared<Token>(*this, grammar.symbols.empty() ? grammar.name : grammar.symbols[0]);
}

// ---- The vocabulary

const Definitions& Definitions::Get() {
  static const Definitions definitions;
  return definitions;
}

Definitions::Definitions()
    : blockStart({.name = "BlockStart", .signatures = {{{}, anyType}}, .evaluate = DoNothing}),
      blockEnd({.name = "BlockEnd", .signatures = {{{}, anyType}}, .evaluate = DoNothing}),
      jump({.name = "JMP", .evaluate = Jump, .type = TypeOfOperand, .jumps = true}),
      jumpIfFalse({.name = "JMP_IF_FALSE",
                   .evaluate =
                       [](const Token& token, CallFrame& frame) {
                         if (!frame.Pop<bool>()) Jump(token, frame);
                       },
                   .type = TypeOfCondition,
                   .jumps = true}),
      boolean(Literal(
          "boolean", boolType, [](std::string_view word) { return word == "true" || word == "false"; },
          [](const std::string& word) { return RuleValue(word == "true"); })),
      name(Literal("name", RuleType::String, IsName, ReadText)),
      number(Literal("number", numberType, IsNumber,
                     [](const std::string& word) { return RuleValue(Number(std::stof(word))); })),
      addSubstract({.name = "add",
                    .precedence = 6,
                    .symbols = {"+", "-"},
                    .signatures = {{{numberType, numberType}, numberType}},
                    .parselet = Parses<BinaryOperatorParselet>(),
                    .evaluate = Binary<Number>(AddOrSubtract)}),
      multiplyDivide({.name = "multiply",
                      .precedence = 7,
                      .symbols = {"*", "/"},
                      .signatures = {{{numberType, numberType}, numberType}},
                      .parselet = Parses<BinaryOperatorParselet>(),
                      .evaluate = Binary<Number>(MultiplyOrDivide)}),
      closeBracket(Marker(")")),
      openBracket({.name = "bracket",
                   .symbols = {"("},
                   .signatures = {{{}, anyType}},
                   .parselet = Parses<ParenthesisParselet>(std::cref<ITokenDefinition>(closeBracket)),
                   .evaluate = DoNothing}),
      exponent({.name = "power",
                .precedence = 8,
                .symbols = {"^"},
                .signatures = {{{numberType, numberType}, numberType}},
                .parselet = Parses<BinaryOperatorParselet>(Associativity::Right),
                .evaluate = Binary<Number>([](Number left, Number right, const std::string&) {
                  return Number(std::pow(left.value, right.value));
                })}),
      colon(Marker(":")),
      ternary({.name = "ternary",
               .precedence = 4,
               .symbols = {"?"},
               .signatures = {{{boolType, anyType, anyType}, anyType}},
               .parselet = Parses<TernaryParselet>(std::cref<ITokenDefinition>(colon)),
               .evaluate =
                   [](const Token&, CallFrame& frame) {
                     const auto otherwise = frame.Pop<RuleValue>(), then = frame.Pop<RuleValue>();
                     frame.stack.push_back(frame.Pop<bool>() ? then : otherwise);
                   },
               .type = TypeOfTernary}),
      andOperator({.name = "and",
                   .precedence = 3,
                   .symbols = {"&&"},
                   .signatures = {{{boolType, boolType}, boolType}},
                   .parselet = Parses<BinaryOperatorParselet>(),
                   .evaluate = Binary<bool>(
                       [](bool left, bool right, const std::string&) { return left && right; })}),
      orOperator({.name = "or",
                  .precedence = 2,
                  .symbols = {"||"},
                  .signatures = {{{boolType, boolType}, boolType}},
                  .parselet = Parses<BinaryOperatorParselet>(),
                  .evaluate =
                      Binary<bool>([](bool left, bool right, const std::string&) { return left || right; })}),
      notOperator(
          {.name = "not",
           .precedence = 9,
           .symbols = {"!"},
           .signatures = {{{boolType}, boolType}},
           .parselet = Parses<PrefixOperatorParselet>(),
           .evaluate = [](const Token&, CallFrame& frame) { frame.stack.push_back(!frame.Pop<bool>()); }}),
      inc({.name = "increment",
           .precedence = 10,
           .symbols = {"++"},
           .signatures = {{{numberType}, numberType}},
           .parselet = Parses<PostfixOperatorParselet>(),
           .evaluate = [](const Token&,
                          CallFrame& frame) { frame.stack.push_back(frame.Pop<Number>() + 1); }}),
      comparison({.name = "comparison",
                  .precedence = 5,
                  .symbols = {">", "<", ">=", "<="},
                  .signatures = {{{numberType, numberType}, boolType}},
                  .parselet = Parses<BinaryOperatorParselet>(),
                  .evaluate = Binary<Number>(Compare)}),
      elseToken(Marker("else")),
      end(Marker("end")),
      ifToken({.name = "If",
               .parselet = Parses<IfParselet>(
                   BlockDefinitions{&jump, &jumpIfFalse, &elseToken, &end, &blockStart, &blockEnd}),
               .matches = [](std::string_view word) { return Engine::EqualsIgnoreCase(word, "if"); },
               .type = TypeOfCondition,
               .isKeyword = true}),
      returnToken({.name = "return",
                   .signatures = {{{anyType}, RuleType::Void}},
                   .parselet = Parses<PrefixOperatorParselet>(),
                   .evaluate = [](const Token&, CallFrame& frame) { frame.result = frame.Pop<RuleValue>(); },
                   .matches = [](std::string_view word) { return Engine::EqualsIgnoreCase(word, "return"); },
                   .isKeyword = true}),
      semicolon({.name = "semicolon",
                 .precedence = 10,
                 .symbols = {";"},
                 .signatures = {{{anyType}, anyType}},
                 .parselet = Parses<PostfixOperatorParselet>(),
                 .evaluate =
                     [](const Token&, CallFrame& frame) {
                       if (!frame.stack.empty()) frame.stack.pop_back();
                     },
                 .type = TypeOfOperand}),
      string(Literal("string", RuleType::String, IsText, ReadText)),
      supportedTokens{
          &boolean,  &name,      &number,      &addSubstract, &multiplyDivide, &openBracket, &closeBracket,
          &exponent, &ternary,   &andOperator, &orOperator,   &notOperator,    &inc,         &comparison,
          &colon,    &elseToken, &end,         &ifToken,      &returnToken,    &semicolon,   &string} {}

// ---- Reading

std::vector<TokenPtr> Lexer::Read(std::string_view text) {
  std::istringstream words{std::string(text)};
  std::vector<TokenPtr> tokens;
  for (std::string word; words >> word;) tokens.push_back(GetToken(word));
  return tokens;
}

TokenPtr Lexer::GetToken(const std::string& word) {
  for (const bool keywords : {true, false})
    for (const ITokenDefinition* each : Definitions::Get().supportedTokens) {
      const auto& definition = static_cast<const TokenDefinition&>(*each);
      if (definition.grammar.isKeyword == keywords && definition.Matches(word))
        return std::make_shared<Token>(definition, word);
    }
  throw ParsingException("Unknown token \"" + word + "\"");
}

}  // namespace Kelbo::RuleSystem::Test
