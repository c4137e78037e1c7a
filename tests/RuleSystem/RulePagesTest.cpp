/*
 * Checks how rule pages are read from stored data, edited and written back. Pages are given as
 * short words, which Line turns into stored tokens and Words turns back, so most tests read a
 * rule, change it and compare the written words. Blocks are stored flat, with marker lines around
 * their content, and become nested segments when read. References such as "line0" count the lines
 * that yield a result, without the conditions, and have to follow their lines through edits,
 * copies and the change from old statements to pages.
 */
#include "RuleSystem/FunctionParser.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleProcessor.h"
#include "tests/RuleSystem/RuleTest.h"

namespace Kelbo {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class RulePagesTest : public RuleTest {
 protected:
  // A page of stored lines, each given as words: "12" is a number, "line0" a line's value,
  // any other the asset name of its entry, without "TokenDefinition".
  FunctionData Page(std::initializer_list<const char*> lines) {
    FunctionData page;
    for (const char* line : lines) page.expressions.push_back(Line(line));
    return page;
  }
  ExpressionData Line(const std::string& words) {
    ExpressionData line;
    std::istringstream stream(words);
    // Splitting at spaces means that an empty text makes a line without tokens, which the cases
    // use for an empty line or condition.
    for (std::string word; stream >> word;) {
      TokenData& token = line.tokens.emplace_back();
      // Only the first character decides, so this has to come before the search by name.
      if (std::isdigit(word[0]))
        token = {{}, Guid("Number"), std::stoi(word)};
      else if (word.starts_with("line"))
        token = {{},
                 Guid("GetActionResult"),
                 Engine::Value::Map{{"_actionIndex", std::stoi(word.substr(4))}, {"_expressionType", 2}}};
      else if (word == "true")
        token = {{}, Guid("Boolean"), true};
      else
        token = {{}, Guid(word), nullptr};
    }
    return line;
  }
  // The same words, for comparison.
  std::vector<std::string> Words(const FunctionData& page) {
    // Undoes what Line does. It works on the stored data and not on the live tokens, so it also
    // shows words that the library does not know.
    std::vector<std::string> lines;
    for (const ExpressionData& line : page.expressions) {
      std::string& words = lines.emplace_back();
      for (const TokenData& token : line.tokens) {
        if (!words.empty()) words += ' ';
        if (token.guid == Guid("Number"))
          words += Number(float(token.value.AsDouble())).ToText();
        else if (token.guid == Guid("Boolean"))
          words += "true";
        else if (token.guid == Guid("GetActionResult"))
          words += "line" + std::to_string(token.value.Find("_actionIndex")->AsInt());
        else if (auto entry = library.GetRuntimeWithoutException<TokenDefinition>(token.guid))
          words += ShortName(entry->name);
        else
          words += token.guid;
      }
    }
    return lines;
  }
  // Looks for the word with the prefix first, then without it, each time bare and then with the
  // ending: "End" is found as "ConsumableTokenDefinition.End". A word that is found nowhere
  // becomes its own guid, which gives the tests a token from outside the library.
  std::string Guid(const std::string& word) {
    for (const char* name : {"ConsumableTokenDefinition.", ""})
      for (const char* end : {"", "TokenDefinition"})
        if (auto entry = app.assets.Find<TokenDefinition>(name + word + end)) return entry->guid;
    return word;  // unknown to the library
  }
  static std::string ShortName(std::string name) {
    // 26 is the length of the prefix including its dot.
    if (name.starts_with("ConsumableTokenDefinition.")) return name.substr(26);
    // Without the ending, find gives npos and the name stays whole.
    return name.substr(0, name.find("TokenDefinition"));
  }

  std::shared_ptr<Rule> ReadPages(std::vector<FunctionData> pages,
                                  std::vector<StatementData> statements = {}) {
    RuleData data;
    data.guid = "rule";
    data.functions = std::move(pages);
    data.statements = std::move(statements);
    return Read(data);
  }
  std::shared_ptr<Rule> Read(const RuleData& data) {
    // Rules are made as copies of the library's prototype, which gives them its default names and
    // types before the data is read.
    auto rule = library.rulePrototype->Clone();
    rule->Initialize(data);
    rule->ReadFrom(data, library);
    return rule;
  }
  FunctionData Write(const Function& page) {
    FunctionData data;
    page.WriteTo(data);
    return data;
  }
};

TEST_F(RulePagesTest, BlocksAreStoredAsMarkedLines) {
  // The line after "If" or "While" is its condition. In the third case the first empty text is
  // therefore an empty condition and the second an empty line inside the block; both have to
  // survive.
  const std::vector<std::vector<const char*>> cases = {
      {"1", "If", "true", "2", "End", "While", "true", "3", "End"},
      {"If", "true", "Else", "2", "End"},
      {"If", "", "", "If", "true", "1", "Else", "2", "End", "Else", "While", "", "End", "", "End", ""},
      {}};
  for (const auto& lines : cases) {
    FunctionData page;
    for (const char* line : lines) page.expressions.push_back(Line(line));
    auto rule = ReadPages({page});
    EXPECT_EQ(Words(Write(*rule->Functions()[0])), std::vector<std::string>(lines.begin(), lines.end()));
  }
  EXPECT_THAT(TakeLog(), IsEmpty());
}

TEST_F(RulePagesTest, NumbersLinesAndResults) {
  auto rule =
      ReadPages({Page({"10", "If", "true", "12", "13", "Else", "14", "End", "While", "true", "16", "End"})});
  Function& page = *rule->Functions()[0];
  page.AssignIndices();
  std::vector<int> blocks, results;
  for (const auto& segment : page.segments.list) blocks.push_back(segment->index);
  for (const LineSegment* line : page.GetResults()) results.push_back(line->index);
  EXPECT_THAT(blocks, ElementsAre(0, 1, 5));
  // The conditions 1 and 5 are missing, as they give no result that another line could use.
  EXPECT_THAT(results, ElementsAre(0, 2, 3, 4, 6));
  EXPECT_EQ(page.GetLines().size(), 7u);
  // Five numbers, two conditions and five markers: If, Else, End, While and End.
  EXPECT_EQ(page.GetAllTokens().size(), 5u + 2u + 5u);
}

TEST_F(RulePagesTest, PagesWithFaultsKeepAllThatTheyHold) {
  struct Case {
    std::vector<const char*> stored, written;
    const char* complaint;
  };
  // A block left open is closed when written, and an "If" at the end of the page gets an empty
  // condition. An "End" without a block stays as a line and is not complained about. A surplus
  // word behind "If" is dropped with a message, while an unknown word is kept in its place.
  const std::vector<Case> cases = {
      {{"If", "true", "While", "true", "1"},
       {"If", "true", "While", "true", "1", "End", "End"},
       "ConsumableTokenDefinition.End expected."},
      {{"If"}, {"If", "", "End"}, "expected."},
      {{"End", "1"}, {"End", "1"}, nullptr},
      {{"If 1", "true", "End"}, {"If", "true", "End"}, "contains unexpected tokens."},
      // From another version of the program.
      {{"1", "2 Add newWord", "3"}, {"1", "2 Add newWord", "3"}, "newWord"}};
  for (const Case& each : cases) {
    FunctionData page;
    for (const char* line : each.stored) page.expressions.push_back(Line(line));
    auto rule = ReadPages({page});
    EXPECT_EQ(Words(Write(*rule->Functions()[0])),
              std::vector<std::string>(each.written.begin(), each.written.end()));
    const auto log = TakeLog();
    if (each.complaint)
      EXPECT_THAT(log, testing::Contains(HasSubstr(each.complaint)));
    else
      EXPECT_THAT(log, IsEmpty());
  }
}

TEST_F(RulePagesTest, WhatCannotBeReadGoesWhenTheLineIsEdited) {
  ExpressionData data = Line("2 Add 3");
  // A number token with a text as its value cannot be read.
  data.tokens[0].value = "no number";
  Expression line;
  line.ReadFrom(data, library);
  // The line works with the two tokens it could read, but still writes the third back unchanged at
  // its old position.
  EXPECT_EQ(line.tokens.size(), 2u);
  ExpressionData written;
  line.WriteTo(written);
  ASSERT_EQ(written.tokens.size(), 3u);
  EXPECT_EQ(written.tokens[0].value, Engine::Value("no number"));
  // This edit leaves one of the two readable tokens, and from now on the unreadable one is no
  // longer written.
  line.Slice(1);
  line.WriteTo(written);
  EXPECT_EQ(written.tokens.size(), 1u);
}

TEST_F(RulePagesTest, HostileDepthIsReadFlat) {
  FunctionData page;
  // Each condition is followed by the next "If", so the blocks lie 2,000 deep. Code that called
  // itself for each block would need as many nested calls to read or write them.
  for (int i = 0; i < 2'000; ++i) {
    page.expressions.push_back(Line("If"));
    page.expressions.push_back(Line("true"));
  }
  for (int i = 0; i < 2'000; ++i) page.expressions.push_back(Line("End"));
  auto rule = ReadPages({page});
  EXPECT_EQ(Words(Write(*rule->Functions()[0])), Words(page));
}

TEST_F(RulePagesTest, CallablesStayCallables) {
  auto rule = ReadPages({Page({"1"})});
  rule->AddCallable();
  const std::string guid = rule->GetCallables().at(0)->guid;
  FunctionData caller;
  // The call refers to its callable by guid, so the position of either page does not matter.
  caller.expressions.push_back({{}, {{{}, Guid("Call"), guid}}});
  RuleData data;
  rule->WriteTo(data);
  data.functions.push_back(caller);
  // The stored pages are now a plain page, the callable, the caller and a second callable with its
  // own guid and an unknown return type.
  data.functions.push_back(data.functions[1]);
  data.functions[3].guid = "other";
  data.functions[3].returnType = "a type of tomorrow";

  rule = Read(data);
  ASSERT_EQ(rule->Functions().size(), 4u);
  const Callables callables = rule->GetCallables();
  ASSERT_EQ(callables.size(), 2u);
  EXPECT_THAT(Words(Write(*callables[0])), ElementsAre("Return 0"));
  EXPECT_EQ(callables[0]->returnType, rule->defaultCallableReturnType);
  // A type that the library does not know is written back as it was read.
  EXPECT_EQ(Write(*callables[1]).returnType, "a type of tomorrow");
  // Name and type of the call come from the callable it refers to, which shows that the guid was
  // resolved after reading.
  auto call = std::dynamic_pointer_cast<CallToken>(rule->Functions()[2]->GetAllTokens().at(0));
  EXPECT_EQ(call->Name(), rule->defaultCallableName);
  EXPECT_EQ(call->type, RuleType::Number);

  // A copy of a callable is a plain page with tokens of its own, at the end.
  rule->DuplicatePage(1);
  EXPECT_EQ(rule->GetCallables().size(), 2u);
  EXPECT_THAT(Words(Write(*rule->Functions()[4])), ElementsAre("Return 0"));
  // Shared tokens would let an edit of the copy change the callable as well.
  EXPECT_NE(rule->Functions()[4]->GetAllTokens()[0], callables[0]->GetAllTokens()[0]);

  auto copy = rule->Clone();
  EXPECT_NE(copy->guid, rule->guid);
  EXPECT_EQ(copy->GetCallables().size(), 2u);
  EXPECT_NE(copy->Functions()[0], rule->Functions()[0]);
}

TEST_F(RulePagesTest, ReordersPages) {
  auto rule = ReadPages({Page({"1"}), Page({"2"}), Page({"3"})});
  // The page is taken out and put in at its new index, so 1 2 3 becomes 2 3 1. Indices that do not
  // exist are ignored by RemovePage.
  rule->ReorderPage(0, 2);
  rule->RemovePage(7);
  rule->RemovePage(-1);
  std::vector<std::string> first;
  for (const auto& page : rule->Functions()) first.push_back(Words(Write(*page)).at(0));
  EXPECT_THAT(first, ElementsAre("2", "3", "1"));
}

TEST_F(RulePagesTest, KeepsParametersThatItDoesNotKnow) {
  const std::string custom = app.assets.Get<ParameterType>("Bool")->guid;
  RuleData data;
  // Holds an unknown type, a custom one twice and one that the rule already has by itself.
  data.parameterTypes = {"unknown", custom, library.rulePrototype->statementIndex->guid, custom};
  auto rule = Read(data);
  EXPECT_THAT(TakeLog(), ElementsAre("Custom parameter type not found: unknown"));
  // The custom type is counted once, and the rule's own type is not a public one.
  ASSERT_EQ(rule->PublicParameterTypes().size(), 1u);
  EXPECT_TRUE(rule->HasPublicParameterType(custom));
  EXPECT_FALSE(rule->HasPublicParameterType(rule->statementIndex->guid));
  rule->WriteTo(data);
  // The unknown type stays in front, the rule's own types follow even if the data did not name
  // them, and the custom type comes last and once.
  EXPECT_THAT(data.parameterTypes,
              ElementsAre("unknown", rule->statementIndex->guid, rule->instructionIndexes->guid, custom));
}

TEST_F(RulePagesTest, OldStatementsBecomePages) {
  struct Case {
    std::vector<const char*> when, actions, page;
  };
  // The last condition becomes an "If" whose "Else" ends the page, and the actions follow. Their
  // references move behind the results made before them: in the first case these are "1" and "true
  // Break", so line0 becomes line2. Without conditions nothing moves. A line that ends with a
  // result becomes a check of its own, but as the last condition only its second operand is left.
  const std::vector<Case> cases = {
      {{"1", "line0"}, {"2", "line0"}, {"1", "If", "line0", "Else", "true Break", "End", "2", "line2"}},
      {{}, {"2", "line0"}, {"2", "line0"}},
      {{"true"}, {}, {"If", "true", "Else", "true Break", "End"}},
      // A line that ends the page with a result.
      {{"1 BreakWithResult 2", "3"},
       {"line0"},
       {"If", "1 And Not 2", "true Break", "End", "If", "3", "Else", "true Break", "End", "line2"}},
      {{"1 BreakWithResult 2"}, {"3"}, {"If", "2", "Else", "true Break", "End", "3"}}};
  for (const Case& each : cases) {
    StatementData statement;
    for (const char* line : each.when) statement.when.push_back(Line(line));
    for (const char* line : each.actions) statement.actions.push_back(Line(line));
    auto rule = ReadPages({}, {statement});
    ASSERT_EQ(rule->Functions().size(), 1u);
    EXPECT_EQ(Words(Write(*rule->Functions()[0])),
              std::vector<std::string>(each.page.begin(), each.page.end()));
    // Once pages are stored, they count.
    RuleData data;
    rule->WriteTo(data);
    // The old statement is still written next to the page made from it, so reading must not turn
    // it into a second page.
    EXPECT_EQ(data.statements.size(), 1u);
    EXPECT_EQ(Read(data)->Functions().size(), 1u);
    // What a player deletes does not come back.
    rule->RemovePage(0);
    data = {};
    rule->WriteTo(data);
    EXPECT_EQ(Read(data)->Functions().size(), 0u);
  }
}

TEST_F(RulePagesTest, WhatIsReadCompiles) {
  StatementData statement;
  statement.when = {Line("true BreakWithResult true"), Line("1 Equals 1")};
  statement.actions = {Line("OpenParenthesisDefinition 2 Add 3 CloseParenthesis Multiply 4"),
                       Line("line0 Add 1")};
  auto rule = Read({{}, "", "old", "", {}, {statement}, {}});
  rule->AddCallable();
  auto code = rule->ruleProcessor->ProcessRule(*rule);
  ASSERT_EQ(code.pages.size(), 1u);
  // The two conditions leave one "true Break" each, and the two actions follow.
  EXPECT_EQ(code.pages[0].resultCount, 4);
  // The callable is compiled apart and is not among the pages.
  EXPECT_EQ(code.callables.size(), 1u);
  auto& line = *rule->Functions()[0]->GetResults()[3];
  // The line adds 1 to the result of the line before it, so its type is known only if the moved
  // reference finds that line.
  EXPECT_EQ(rule->ruleProcessor->GetExpressionType(line.expression.tokens), RuleType::Number);
}

TEST_F(RulePagesTest, ReferencesFollowTheirLines) {
  auto rule = ReadPages({Page({"1", "2", "line0 Add line1", "If", "line1", "line2", "End"})});
  Function& page = *rule->Functions()[0];
  auto change = [&](const std::function<void()>& operation) {
    // Both lists are handed over as functions, because they have to be taken anew once the
    // operation has changed the page.
    ExpressionUtils::ChangeExpressionsOrder([&] { return page.GetResults(); },
                                            [&] { return page.GetLines(); }, operation);
    return Words(Write(page));
  };
  // The values 1 and 2 change places, so line0 and line1 are swapped in each reference while line2
  // keeps its number.
  EXPECT_THAT(change([&] { page.segments.Reorder(0, 1); }),
              ElementsAre("2", "1", "line1 Add line0", "If", "line0", "line2", "End"));
  // The removed line was line0 at this point. An empty line takes its index, but references to the
  // old one are deleted and not passed on to it.
  EXPECT_THAT(change([&] {
                page.segments.RemoveAt(0);
                page.segments.InsertAt(0, std::make_shared<LineSegment>());
              }),
              ElementsAre("", "1", "line1 Add", "If", "", "line2", "End"));

  // In a copy they follow the copied lines only.
  rule = ReadPages({Page({"1", "If", "line0", "2", "line1", "End"})});
  auto copy = library.functionParser->CloneSegment(*rule->Functions()[0]->segments.list[1], library);
  // Results 1 and 2 of the original become 3 and 4 in the copy. The reference to line1 lies within
  // the copied block and turns into line3; line0 is outside of it and stays.
  SegmentUtils::ReassignClonedResults(*copy, {1, 2}, 3);
  Function copied(SegmentList(std::vector<SegmentPtr>{copy}));
  EXPECT_THAT(Words(Write(copied)), ElementsAre("If", "line0", "2", "line3", "End"));
}

}  // namespace
}  // namespace Kelbo
