#include <gtest/gtest.h>

#include <chrono>

#include "Editor/JoinedLines.h"
#include "tests/RuleSystem/RuleRunner.h"

// Its own, since several tests may be compiled as one.
namespace Kelbo::JoinedLinesTests {
namespace {

using Lines = std::vector<ExpressionData>;

const PageWords words{{{}, "if"}, {{}, "while"}, {{}, "else"}, {{}, "end"}, "#"};

// "x:red" is line x; "red" has no id, and "" no words.
Lines Page(const std::vector<std::string>& texts) {
  Lines lines;
  for (const std::string& text : texts) {
    const size_t colon = text.find(':');
    ExpressionData& line = lines.emplace_back();
    if (colon != text.npos) line.id = text.substr(0, colon);
    if (!text.empty()) line.tokens.emplace_back().guid = text.substr(colon + 1);
  }
  return lines;
}
std::string Read(const Lines& lines) {
  std::string text;
  for (const ExpressionData& line : lines) text += (line.tokens.empty() ? "-" : line.tokens[0].guid) + "; ";
  return text;
}

// While a rule is open, the editor takes in nothing. x' was made of x when two had changed that.
TEST(JoinedLinesTest, NoTwoLinesAreCalledAlike) {
  LineNames names;
  Lines stored = JoinLines(Page({"x:a", "x':b"}), Page({"x:mine 1", "x':b"}), Page({"x:theirs 1", "x':b"}),
                           words, names);
  EXPECT_EQ(Read(stored), "theirs 1; mine 1; b; ");
  // The friend deletes what was mine. Both change b.
  stored = JoinLines(Page({"x:mine 1", "x':b"}), Page({"x:mine 1", "x':mine 2"}),
                     Page({"x:theirs 1", "x':theirs 2"}), words, names);
  EXPECT_EQ(Read(stored), "theirs 1; theirs 2; mine 2; ");
  stored = JoinLines(Page({"x:mine 1", "x':mine 2"}), Page({"x:mine 3", "x':mine 2"}), stored, words, names);
  EXPECT_EQ(Read(stored), "theirs 1; mine 3; theirs 2; mine 2; ");
}

// A program that knows no ids has taken away the block, and the empty line is now called as its condition
// was.
TEST(JoinedLinesTest, WhatStandsInABlockOutlivesAnOlderProgram) {
  LineNames names;
  const Lines joined = JoinLines(Page({"if", "", "a", "end", ""}), Page({"if", "", "a", "x:mine", "end", ""}),
                                 Page({"a", ""}), words, names);
  EXPECT_NE(Read(joined).find("mine"), std::string::npos) << Read(joined);
}

// Whoever may build in a draft may store anything there.
TEST(JoinedLinesTest, OddPagesKeepNobodyFromSaving) {
  LineNames names;
  const auto start = std::chrono::steady_clock::now();
  const Lines joined =
      JoinLines({}, Page({"a:mine"}), Page(std::vector<std::string>(8'000, "x:odd")), words, names);
  EXPECT_EQ(joined.size(), 8'001u);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));

  RuleRunner runner;
  const auto rule = runner.NewRule("set x 1");
  RuleData record;
  rule->WriteTo(record);
  record.functions[0].expressions[0].tokens[2].value = 1e300;  // infinite here
  rule->ReadFrom(record, *runner.library);
  EXPECT_NO_THROW(rule->WriteTo(record));
}

}  // namespace
}  // namespace Kelbo::JoinedLinesTests
