#include <gtest/gtest.h>

#include "RuleSystem/ParsingErrorStrategies.h"
#include "tests/RuleSystem/RuleRunner.h"

namespace Kelbo {
namespace {

struct ParserTest : testing::Test {
  RuleRunner runner;
  Parser parser = [&] {
    TokenDefinitions definitions;
    for (const auto& entry : runner.library->GetRuntimes<TokenDefinition>())
      definitions.push_back(entry.get());
    return Parser(definitions);
  }();

  // Operands before their word; an empty text for an error.
  std::string Parse(const std::string& line) {
    ParsingErrorStrategyCheck strategy;
    parser.Load(runner.Line(line), strategy);
    const ExpressionPtr tree = parser.ParseNextExpression();
    if (!strategy.success) return "";
    PostfixList list;
    tree->ConvertToRPN(list);
    EXPECT_EQ(list.back().length, int(list.size()));
    std::string text;
    for (const PostfixToken& entry : list) text += (text.empty() ? "" : " ") + entry.token->ValueString();
    return text;
  }
};

TEST_F(ParserTest, WordsBindByTheirPrecedence) {
  const std::pair<const char*, const char*> cases[] = {
      {"1 - 2 - 3", "1 2 - 3 -"},
      {"2 ^ 3 ^ 2", "2 3 ^ 2 ^"},
      {"1 + 2 * 3 = 7 and not true or false", "1 2 3 * + 7 = True not and False or"},
      {"( 1 + 2 ) * 3", "1 2 + 3 *"},
      // A function goes with the value before it.
      {"1 + 2 number_to_text", "1 2 number to text +"},
      {"'a' length + 1", "a length 1 +"},
      // Of several operands, the later ones are expressions of their own.
      {"'a' replace 'b' + 'c' 'd'", "a b c + d replace"},
      {"'a' replace 'b' 'c' + 'd'", "a b c replace d +"},
      // Before its operand: the rest of the line, or less.
      {"to_text 1 + 2", "1 2 + to text"},
      {"abs 1 + 2", "1 abs 2 +"},
      {"set x 1 + 2", "x 1 2 + set"},
      {"", ""},
      {"1 +", ""},
      {"( 1", ""},
      {"+ 1", ""},
  };
  for (const auto& [line, postfix] : cases) EXPECT_EQ(Parse(line), postfix) << line;
}

TEST_F(ParserTest, RefusesTwoMeaningsOfAWord) {
  EXPECT_THROW(runner.Entry("NumberTokenDefinition").RegisterWithParser(parser), Engine::ArgumentError);
}

}  // namespace
}  // namespace Kelbo
