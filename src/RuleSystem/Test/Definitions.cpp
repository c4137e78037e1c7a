/*
 * Holds the vocabulary of the test language as one table of Grammar entries, and turns written
 * text into tokens that refer back to them. Lexer::Read splits the text, GetToken finds the entry
 * for each word, and RegisterWithParser gives the parser the entry's parselet. At run time
 * Token::Evaluate hands a Stack to the entry's function, which takes operands from the top and
 * pushes a result, or a Message for the interpreter to act on. Tokens keep a reference to their
 * entry and compare it by address, so code must share the one object that Definitions::Get
 * returns.
 */
#include "RuleSystem/Test/Definitions.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "Engine/Text/Compare.h"
#include "Engine/Text/Strings.h"
#include "RuleSystem/Parselets.h"

namespace Kelbo::RuleSystem::Test {
namespace {

const RuleType numberType = RuleType::Number, boolType = RuleType::Bool, anyType = RuleType::Any;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }
// Only ASCII letters and the underscore count, whatever the locale.
bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }

// Digits, then maybe a dot and more of them.
bool IsNumber(std::string_view word) {
  // The leading digit rules out ".5" and "-5", and the count of dots rules out "1.2.3". "2."
  // passes, since nothing has to follow the dot.
  return !word.empty() && IsDigit(word[0]) && std::ranges::count(word, '.') <= 1 &&
         std::ranges::all_of(word, [](char c) { return IsDigit(c) || c == '.'; });
}
bool IsName(std::string_view word) {
  // A name may hold digits but not start with one, so no word is both a name and a number: "x2" is
  // a name, "2x" is neither.
  return !word.empty() && !IsDigit(word[0]) &&
         std::ranges::all_of(word, [](char c) { return IsDigit(c) || IsLetter(c); });
}
bool IsText(std::string_view word) { return word.starts_with('"') && word.ends_with('"'); }

// Makes the function that an entry keeps as its parselet. The arguments are copied into it, and
// each registration builds a new Parselet from them, so parsers do not share one. An entry is
// passed with std::cref, because a plain argument would be copied.
template <class Parselet, class... Arguments>
auto Parses(Arguments... arguments) {
  return [=](Parser& parser, const ITokenDefinition& definition) {
    parser.RegisterOperator(definition, std::make_unique<Parselet>(arguments...));
  };
}
// Registers nothing, but still fills the parselet field: an empty one would make Matches and
// RegisterWithParser throw.
void IsNotParsed(Parser&, const ITokenDefinition&) {}

// Two operands of one type; the token says which operation.
template <class T, class Operation>
auto Binary(Operation operation) {
  return [=](const Token& token, Stack& stack) {
    // The right operand was pushed last, so it comes off first. For "8 - 3" the stack holds 8,
    // then 3: right is 3, left is 8, and 5 is pushed. The other order would turn round
    // subtraction, division, powers and comparisons.
    const T right = stack.Pop<T>(), left = stack.Pop<T>();
    stack.Push(operation(left, right, token.ValueString()));
  };
}
// Being noreturn, it lets the functions below end without a return value after their last test.
[[noreturn]] void ThrowUnsupported(const std::string& symbol) {
  throw Engine::ArgumentError("Unsupported symbol " + symbol);
}
// The symbols tested here must cover those of the entry that uses the function. One that is added
// only to the entry would be lexed and parsed, and then throw when it runs.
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

// The distance goes below the message, because the interpreter takes the message off first and
// then expects the number on top. The token's text must be a whole number for std::stoi.
void Jump(const Token& token, Stack& stack) {
  stack.Push(Number(std::stoi(token.ValueString())));
  stack.Push(Message::JMP);
}
// Leaves the operands where they are and puts the message above them, so that whoever answers it
// can pop them.
auto Sends(Message message) {
  return [=](const Token&, Stack& stack) { stack.Push(message); };
}
// For entries that add nothing at run time. The field has to be filled all the same, since
// Token::Evaluate throws for an empty one.
void DoNothing(const Token&, Stack&) {}
[[noreturn]] void ThrowNotImplemented(const Grammar& entry) {
  throw Engine::Error("That is not implemented for " + entry.name + ".");
}

// An entry for words that stand for a value: it takes no operands, and recognises words by a test
// in place of a list of symbols. The word is read each time the token runs, not when it is lexed,
// so `read` can rely on `matches` having accepted it.
Grammar Literal(const char* name, RuleType type, bool (*matches)(std::string_view),
                RuleValue (*read)(const std::string&)) {
  return {.name = name,
          .signatures = {{{}, type}},
          .parselet = Parses<LiteralParselet>(),
          .evaluate = [=](const Token& token, Stack& stack) { stack.Push(read(token.ValueString())); },
          .matches = matches};
}
// The word is taken as it stands: a string keeps its quotes, and a name yields its own text, not
// the value stored under it.
RuleValue ReadText(const std::string& word) { return RuleValue::Create(word); }
RuleType TypeOfTernary(std::span<const RuleType> input) {
  // The signature alone could only answer with Any. Once it fits, both branches must also have
  // equivalent types, and the type of the first branch becomes that of the whole. The branches are
  // compared only after the signature has matched, which guards the access by index.
  const bool fits = Signature{{boolType, anyType, anyType}, anyType}.Matches(input) &&
                    RuleType::AreEquivalent(input[1], input[2]);
  return fits ? input[1] : RuleType::Error;
}
RuleType TypeOfCondition(std::span<const RuleType> input) {
  // Only the first input counts, and it need only convert to a boolean. The result is Void because
  // a condition leaves no value behind; without any input it is an error.
  return !input.empty() && input[0].CanConvertTo(boolType) ? RuleType::Void : RuleType::Error;
}
RuleType TypeOfOperand(std::span<const RuleType> input) {
  // Passes the type of a single operand through unchanged; none, or more than one, is an error.
  return input.size() == 1 ? input[0] : RuleType::Error;
}

}  // namespace

// ---- Entries and tokens

ConsumableTokenDefinition::ConsumableTokenDefinition(const char* symbol)
    : TokenDefinition({.symbols = {symbol},
                       .signatures = {{{}, anyType}},
                       .parselet = IsNotParsed,
                       .evaluate = [](const Token&,
                                      Stack&) { throw Engine::Error("This token should not be evaluated"); },
                       .isKeyword = IsName(symbol)}) {}

std::string TokenDefinition::ToText() const {
  return grammar.symbols.empty() ? grammar.name : Engine::Join(grammar.symbols, ", ");
}

bool TokenDefinition::Matches(std::string_view word) const {
  // Entries without a parselet are written by the parser and never read from text, so asking them
  // about a word is a mistake of the caller.
  if (!grammar.parselet) ThrowNotImplemented(grammar);
  // A `matches` replaces the symbols altogether. Without one the word must equal a symbol exactly,
  // in case too.
  return grammar.matches ? grammar.matches(word)
                         : std::ranges::find(grammar.symbols, word) != grammar.symbols.end();
}

int TokenDefinition::ArgumentCount() const {
  // Taken from the first signature alone, so further signatures of an entry need the same number
  // of parameters. An entry without signatures, such as ifToken, counts as 0.
  return grammar.signatures.empty() ? 0 : int(grammar.signatures[0].parameters.size());
}

void TokenDefinition::RegisterWithParser(Parser& parser) const {
  if (!grammar.parselet) ThrowNotImplemented(grammar);
  grammar.parselet(parser, *this);
}

RuleType TokenDefinition::EvaluateType(const IToken&, std::span<const RuleType> input) const {
  // A type function has the last word, even where signatures exist: ternary and semicolon have
  // both.
  if (grammar.type) return grammar.type(input);
  // The first signature that fits decides, so a narrower one has to stand before a wider one.
  for (const Signature& signature : grammar.signatures)
    if (signature.Matches(input) || signature.MatchesReverse(input)) return signature.result;
  return RuleType::Error;
}

std::vector<TokenPtr> TokenDefinition::CreatePossibleTokens(ITokenFactory&) const {
  std::vector<TokenPtr> tokens;
  // The entry for "+" and "-" gives two tokens, one for each.
  for (const std::string& symbol : grammar.symbols) tokens.push_back(std::make_shared<Token>(*this, symbol));
  // Entries that match by a test have no symbols, so their name stands in, such as "number" for
  // every number.
  if (tokens.empty()) tokens.push_back(std::make_shared<Token>(*this, grammar.name));
  return tokens;
}

TokenPtr TokenDefinition::CreateToken() const {
  // A jump is made before its distance is known. "0" holds the place until SetOffset replaces it,
  // and is itself a number that Jump can read.
  if (grammar.jumps) return std::make_shared<JumpToken>(*this, "0");
  return std::make_shared<Token>(*this, grammar.symbols.empty() ? grammar.name : grammar.symbols[0]);
}

void Token::Evaluate(Stack& stack) const {
  // Not every entry can run: ifToken has no evaluate, and such a token throws here.
  if (!_definition.grammar.evaluate) ThrowNotImplemented(_definition.grammar);
  _definition.grammar.evaluate(*this, stack);
}

// ---- The vocabulary

const Definitions& Definitions::Get() {
  // Built at the first call and kept until the program ends, which the references held by tokens
  // and the addresses held by parselets depend on.
  static const Definitions definitions;
  return definitions;
}

// Members are built in the order of their declaration in the header, not of this list. So
// closeBracket, colon, elseToken and end, whose symbols are given there, exist before openBracket,
// ternary and ifToken refer to them. Those addresses are kept, so the object must not be moved or
// copied. supportedTokens leaves out blockStart, blockEnd, jump and jumpIfFalse, because Matches
// throws for entries without a parselet. In it, boolean must stand before name, which would
// otherwise take "true" and "false".
Definitions::Definitions()
    : blockStart(
          {.name = "BlockStart", .signatures = {{{}, anyType}}, .evaluate = Sends(Message::BLOCK_START)}),
      blockEnd({.name = "BlockStart", .signatures = {{{}, anyType}}, .evaluate = Sends(Message::BLOCK_END)}),
      jump({.name = "JMP", .evaluate = Jump, .type = TypeOfOperand, .jumps = true}),
      jumpIfFalse({.name = "JMP_IF_FALSE",
                   .evaluate =
                       [](const Token& token, Stack& stack) {
                         // The condition is taken off in either case. If it is true, no message is
                         // pushed and the run goes on with the next token.
                         if (!stack.Pop<bool>()) Jump(token, stack);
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
                  // Associativity::Right groups "2 ^ 3 ^ 2" as 2 ^ 9, which is 512; from the left
                  // it would be 8 ^ 2, or 64.
                  return Number(std::pow(left.value, right.value));
                })}),
      ternary({.name = "ternary",
               .precedence = 4,
               .symbols = {"?"},
               .signatures = {{{boolType, anyType, anyType}, anyType}},
               .parselet = Parses<TernaryParselet>(std::cref<ITokenDefinition>(colon)),
               .evaluate =
                   [](const Token&, Stack& stack) {
                     // Operands come off in reverse: the last branch, the first branch, then the
                     // condition. Both branches have been worked out by now, as nothing here jumps
                     // over the one that is not chosen.
                     const auto otherwise = stack.Pop<RuleValue>(), then = stack.Pop<RuleValue>();
                     stack.Push(stack.Pop<bool>() ? then : otherwise);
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
      notOperator({.name = "not",
                   .precedence = 9,
                   .symbols = {"!"},
                   .signatures = {{{boolType}, boolType}},
                   .parselet = Parses<PrefixOperatorParselet>(),
                   .evaluate = [](const Token&, Stack& stack) { stack.Push(!stack.Pop<bool>()); }}),
      inc({.name = "increment",
           .precedence = 10,
           .symbols = {"++"},
           .signatures = {{{numberType}, numberType}},
           .parselet = Parses<PostfixOperatorParselet>(),
           .evaluate = [](const Token&, Stack& stack) { stack.Push(stack.Pop<Number>() + 1); }}),
      comparison({.name = "comparison",
                  .precedence = 5,
                  .symbols = {">", "<", ">=", "<="},
                  .signatures = {{{numberType, numberType}, boolType}},
                  .parselet = Parses<BinaryOperatorParselet>(),
                  .evaluate = Binary<Number>(Compare)}),
      ifToken({.name = "If",
               .parselet = Parses<IfParselet>(
                   BlockDefinitions{&jump, &jumpIfFalse, &elseToken, &end, &blockStart, &blockEnd}),
               .matches = [](std::string_view word) { return Engine::EqualsIgnoreCase(word, "if"); },
               .type = TypeOfCondition,
               .isKeyword = true}),
      returnToken({.name = "return",
                   .signatures = {{{anyType}, RuleType::Void}},
                   .parselet = Parses<PrefixOperatorParselet>(),
                   .evaluate = Sends(Message::RET),
                   .matches = [](std::string_view word) { return Engine::EqualsIgnoreCase(word, "return"); },
                   .isKeyword = true}),
      semicolon({.name = "semicolon",
                 .precedence = 10,
                 .symbols = {";"},
                 .signatures = {{{anyType}, anyType}},
                 .parselet = Parses<PostfixOperatorParselet>(),
                 .evaluate = Sends(Message::SAV),
                 .type = TypeOfOperand}),
      string(Literal("string", RuleType::String, IsText, ReadText)),
      supportedTokens{
          &boolean,  &name,      &number,      &addSubstract, &multiplyDivide, &openBracket, &closeBracket,
          &exponent, &ternary,   &andOperator, &orOperator,   &notOperator,    &inc,         &comparison,
          &colon,    &elseToken, &end,         &ifToken,      &returnToken,    &semicolon,   &string} {}

// ---- Reading

std::vector<TokenPtr> Lexer::Read(std::string_view text, const ITokenDefinition* autocomplete) {
  // Extraction splits at white space alone: "2 + 3" gives three words, while "2+3" is one word
  // that no entry reads. Empty text gives no tokens.
  std::istringstream words{std::string(text)};
  std::vector<TokenPtr> tokens;
  for (std::string word; words >> word;) tokens.push_back(GetToken(word));
  if (autocomplete) tokens.push_back(autocomplete->CreateToken());
  return tokens;
}

TokenPtr Lexer::GetToken(const std::string& word) {
  // Keywords get a first pass of their own, because "if", "else", "end" and "return" are also
  // valid names and name stands before them in the list. Within a pass the first match wins.
  for (const bool keywords : {true, false})
    for (const ITokenDefinition* each : Definitions::Get().supportedTokens) {
      // The cast is unchecked, so supportedTokens may hold nothing but TokenDefinition objects.
      const auto& definition = static_cast<const TokenDefinition&>(*each);
      // The token keeps the word as it was typed, so "IF" stays "IF" although its entry ignores
      // case.
      if (definition.grammar.isKeyword == keywords && definition.Matches(word))
        return std::make_shared<Token>(definition, word);
    }
  throw ParsingException("Unknown token \"" + word + "\"");
}

}  // namespace Kelbo::RuleSystem::Test
