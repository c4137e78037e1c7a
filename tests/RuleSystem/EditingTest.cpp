/*
 * Checks what the editor offers while a line of a rule is written, how a chosen word joins that
 * line, and how words with a memory and prints behave when rules run. Offering takes two steps: a
 * TokenFactory is told the page and the expression so far, then an Autocompleter built on that
 * factory lists the words that can follow. The last tests place rules in the runner and compare
 * the text it returns, in which a bar ends each run but the final one is kept too.
 */
#include <gmock/gmock.h>

#include <random>
#include <set>

#include "RuleSystem/Autocompleter.h"
#include "RuleSystem/TokenFactory.h"
#include "tests/RuleSystem/RuleRunner.h"

namespace Kelbo {
namespace {

using testing::IsSupersetOf;

struct EditingTest : testing::Test {
  RuleRunner runner;

  TokenDefinitions Entries() {
    TokenDefinitions entries;
    // The list holds plain pointers and keeps nothing alive, so it relies on the library holding
    // on to its definitions.
    for (const auto& entry : runner.library->GetRuntimes<TokenDefinition>()) entries.push_back(entry.get());
    return entries;
  }
  // Members are built in the order of their declaration. Entries() reads the runner, so the runner
  // has to stay above the parser.
  std::shared_ptr<Parser> parser = std::make_shared<Parser>(Entries());

  // What the editor offers after these words, each once.
  std::set<std::string> Offer(TokenFactory& factory, const std::string& words, const Segment* line,
                              int resultIndex = 0) {
    const Tokens tokens = runner.Line(words);
    // The factory must know the expression before the Autocompleter asks it for words; otherwise
    // the offer would belong to the line of an earlier call. A name that comes twice fails the
    // insert below and is reported.
    factory.SetCurrentExpression(ExpressionGroup::Action, resultIndex, *parser, tokens);
    std::set<std::string> names;
    for (const auto& token :
         Autocompleter(parser, factory).GenerateAutocomplete(tokens, Autocompleter::Goal::Line, line))
      EXPECT_TRUE(names.insert(token->Name()).second) << token->Name();
    return names;
  }
};

// Every word is followed by a space, the last one too, so texts compared with this need a space at
// their end.
std::string TextOf(const Tokens& line) {
  std::string text;
  for (const auto& word : line) text += word->Name() + " ";
  return text;
}

void ExpectNone(const std::set<std::string>& names, const std::vector<std::string>& unwanted) {
  for (const std::string& name : unwanted) EXPECT_FALSE(names.contains(name)) << name;
}

TEST_F(EditingTest, ProposesWhatCanFollow) {
  const auto rule = runner.NewRule(
      "set x 1 \n"
      "if true \n"
      "  set y 'a' \n"
      "  1 \n"
      "end \n"
      "2");
  TokenFactory factory(rule, *runner.processor, {});
  factory.SelectPage(0);
  const SegmentList& page = rule->Functions()[0]->segments;
  // list[1] is the "if", and the second line of its block is the lone 1. "last" is the 2 after the
  // "end", outside that block.
  const Segment* inner = page.list[1]->Blocks()[0]->list[1].get();
  const Segment* last = page.list[2].get();

  // At the start of a line: values, prefix words, variables and earlier lines.
  auto names = Offer(factory, "", inner, 2);
  EXPECT_THAT(names, IsSupersetOf({"number", "(", "not", "abs", "set", "print", "x", "y"}));
  // Lines that only do something have no value.
  ExpectNone(names, {"+", ")", "return", "Line 1", "Line 3"});
  EXPECT_TRUE(Offer(factory, "", last, 3).contains("Line 4"));
  // y is first set inside the "if", so the line within the block knows it and the line after the
  // block does not. With the result index back at 0, no earlier line is offered.
  names = Offer(factory, "", last);
  EXPECT_TRUE(names.contains("x"));
  ExpectNone(names, {"y", "Line 1"});

  // After a value: only what takes it.
  names = Offer(factory, "1", last);
  EXPECT_THAT(names, IsSupersetOf({"+", "=", "kept between", "number to text", "changed"}));
  // Words for other types drop out, such as "length", which takes a text. The closing bracket is
  // missing because none is open; after "( 1" below it is offered.
  ExpectNone(names, {"number", "and", "length", "once", ")", ";"});
  names = Offer(factory, "'a'", last);
  EXPECT_THAT(names, IsSupersetOf({"+", "length", "split at"}));
  ExpectNone(names, {"-", "kept between"});
  // What can never become a name is none.
  EXPECT_EQ(Offer(factory, "set", last), std::set<std::string>{"name"});
  ExpectNone(Offer(factory, "set z", last), {"wait", "wait a frame", "set"});
  EXPECT_TRUE(Offer(factory, "( 1", last).contains(")"));
  ExpectNone(Offer(factory, "1 +", last), {"print"});
}

// Whoever writes from left to right cannot know where a bracket will be needed.
TEST_F(EditingTest, PutsBracketsWhereAWordNeedsThem) {
  TokenFactory factory(runner.NewRule("1"), *runner.processor, {});
  factory.SelectPage(0);
  Autocompleter words(parser, factory);
  // In the first case "once" needs the whole comparison, not just the 1 beside it, so a closed
  // pair goes around it. In the second the bracket stays open, because the right side of ">" is
  // still to come. In the third "*" may take the 1 alone, since it binds tighter than "+", and no
  // bracket is added.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"2 > 1", "once", "( 2 > 1 ) once "},
      {"not 2", ">", "not ( 2 > "},
      {"2 + 1", "*", "2 + 1 * "},
      {"set x true", "and", "set x True and "},
  };
  for (const auto& [line, word, expected] : cases) {
    std::string text;
    for (const auto& token :
         words.Append(runner.Line(line), Autocompleter::Goal::Line, runner.Line(word).front()))
      text += token->ValueString() + " ";
    EXPECT_EQ(text, expected);
  }
}

// Else a function would look right and give nothing back.
TEST_F(EditingTest, NothingGoesAroundReturn) {
  const auto rule = runner.NewRule("1");
  runner.AddCallable(*rule, "two", "return 2");
  TokenFactory factory(rule, *runner.processor, {});
  // The callable comes after the rule's first function, so page 1 and Functions()[1] both mean the
  // body of "two".
  factory.SelectPage(1);
  const Segment* last = rule->Functions()[1]->segments.list[0].get();
  const Tokens line = rule->Functions()[1]->GetAllTokens();
  EXPECT_TRUE(Offer(factory, "", last).contains("return"));
  for (const char* begun : {"(", "1 +", "not"}) ExpectNone(Offer(factory, begun, last), {"return"});
  Autocompleter words(parser, factory);
  const Tokens offered = words.GenerateAutocomplete(line, Autocompleter::Goal::Line, last);
  EXPECT_GT(offered.size(), 10u);
  // A bracket put around the line would become its first token, so the front has to remain the
  // "return" that was there before.
  for (const auto& word : offered)
    EXPECT_EQ(words.Append(line, Autocompleter::Goal::Line, word).front(), line.front()) << word->Name();
}

// Whatever is tapped, the line is finished or goes on; each that is finished compiles.
TEST_F(EditingTest, NoOfferedWordIsADeadEnd) {
  const auto rule = runner.NewRule("1");
  runner.library->AddCustomRuntime(rule);  // something to ask for: "this has ..."
  TokenFactory factory(rule, *runner.processor, {});
  factory.SelectPage(0);
  Autocompleter words(parser, factory);
  // The fixed seed makes the 300 walks the same each time, so a failure can be repeated.
  std::mt19937 random(1);
  int finished = 0;
  for (int i = 0; i < 300; ++i) {
    Tokens line;
    for (int length = 0; length < 12; ++length) {
      const Tokens offered = words.GenerateAutocomplete(line, Autocompleter::Goal::Line,
                                                        rule->Functions()[0]->segments.list[0].get());
      // A line that parses to anything but an error could stop here. One that does not must have
      // at least one word on offer, or the walk is stuck.
      const bool isFinished = !(OpenLine(*parser, line).Type() == RuleType::Error);
      if (isFinished) {
        ++finished;
        const auto tried = runner.library->rulePrototype->Clone();
        tried->AddFunction(std::make_shared<Function>(SegmentList({std::make_shared<LineSegment>(line)})));
        // The line is tried on its own, with no loop around it to leave, so this one may give
        // messages.
        const bool leavesLoop = TextOf(line) == "leave loop ";
        EXPECT_TRUE(leavesLoop || runner.processor->ProcessRule(*tried).pages.at(0).code->messages.empty())
            << TextOf(line);
      }
      if (offered.empty()) {
        EXPECT_TRUE(isFinished) << TextOf(line);
        break;
      }
      line = words.Append(line, Autocompleter::Goal::Line, offered[random() % offered.size()]);
    }
  }
  // A walk can count more than once, as "1" and later "1 + 2" are both finished lines.
  EXPECT_GT(finished, 300);
}

TEST_F(EditingTest, KnowsTheTypesOfVariablesAndLines) {
  const auto rule = runner.NewRule(
      "set x 1 \n"
      "if true \n"
      "  set x 'a' \n"
      "  x \n"
      "end \n"
      "x \n"
      "#2 \n"
      "#9");
  rule->UpdateReferencedTypes();
  std::vector<RuleType> types;
  for (const auto& token : rule->GetAllTokens())
    if (dynamic_cast<GetVariableToken*>(token.get()) || dynamic_cast<GetActionResultToken*>(token.get()))
      types.push_back(token->EvaluateType({}));
  // The x inside the "if" is a text, but after the "end" it is a number again, as set in the first
  // line. #9 points past the last line and has no type but Void.
  EXPECT_THAT(types,
              testing::ElementsAre(RuleType::String, RuleType::Number, RuleType::String, RuleType::Void));
}

TEST_F(EditingTest, KnowsWhatTheNextWordBelongsTo) {
  TokenFactory factory(runner.NewRule("1"), *runner.processor, {});
  const auto type = [&](const std::string& line) {
    factory.SetCurrentExpression(ExpressionGroup::Action, 0, *parser, runner.Line(line));
    return factory.currentExpressionType;
  };
  EXPECT_EQ(type("1 + 2"), RuleType::Number);
  EXPECT_EQ(type("1 +"), RuleType::Error);
  EXPECT_EQ(type("set x ( 1 + 'a'"), RuleType::String);
  // One open bracket is fine, as "( 1" shows above, but nesting 2000 deep has to end in an error
  // and an empty offer.
  std::string deep;
  for (int i = 0; i < 2000; ++i) deep += "( ";
  EXPECT_EQ(type(deep + "1"), RuleType::Error);
  EXPECT_TRUE(Offer(factory, deep + "1", nullptr).empty());
}

// ---- Words with a memory, and messages

TEST_F(EditingTest, OnceAndChangedRememberTheLastTime) {
  const auto rule = runner.NewRule(
      "set i 0 \n"
      "while i < 5 \n"
      "  set i i + 1 \n"
      "  if ( i = 2 or i = 3 or i = 5 ) once \n"
      "    report i \n"
      "  end \n"
      "  if ( i > 2 ) changed \n"
      "    report 'changed' \n"
      "  end \n"
      "end");
  runner.Place(rule);
  // In the first run "once" speaks at 2, stays quiet at 3 because its condition is still true, is
  // reset at 4 and speaks at 5. "changed" speaks at 3, when i > 2 turns true. The second run
  // begins with i at 1, where i > 2 is false again after ending true, hence the extra "changed" at
  // its start.
  EXPECT_EQ(runner.Run(2), "2 changed 5 | changed 2 changed 5 | ");
  // Another instance has a memory of its own.
  runner.placed.clear();
  runner.Place(rule, "Other");
  EXPECT_EQ(runner.Run(), "2 changed 5 ");
}

TEST_F(EditingTest, ATokenInTwoPlacesHasOneMemory) {
  const auto rule = runner.NewRule("report ( true once )");
  const auto other = runner.NewRule("report 5");
  // The second function is made from the segments of the first, so both use the same "once" token.
  // Whichever runs first gets True and the other False; separate memories would give True twice.
  // The 5 comes from the other rule.
  rule->AddFunction(std::make_shared<Function>(rule->Functions()[0]->segments));
  runner.library->AddCustomRuntime(other);
  runner.Place(rule);
  runner.Place(other);
  EXPECT_EQ(runner.Run(), "True False 5 ");
}

TEST_F(EditingTest, PrintsShowTheValueAndWhoseItIs) {
  const auto rule = runner.NewRule("print 1 + 2 \n report #0 * 2");
  rule->handlerName = "Mover";
  runner.Place(rule);
  // A print passes its value on: #0 is the result of the first line, 3, and doubled it gives 6.
  EXPECT_EQ(runner.Run(2), "6 | 6 | ");
  ASSERT_EQ(runner.log->Items().size(), 1u);
  const ILogItem& line = *runner.log->Items()[0];
  EXPECT_EQ(line.Text(), "3");
  EXPECT_EQ(line.Details(), "Crate > Mover");
  // Both runs print the same 3, which leaves one item in the log; duplicates counts only the
  // repeat, not the first print.
  EXPECT_EQ(line.duplicates, 1);
}

}  // namespace
}  // namespace Kelbo
