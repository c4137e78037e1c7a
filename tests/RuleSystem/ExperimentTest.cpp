/*
 * Drives an experiment bench that reads a program from a text field and shows its tokens, its
 * outcome and possible next words in labels. The fixture builds the bench in the active scene of
 * an App; Run sets the text, evaluates it and returns the error label, which carries results as
 * well as errors. The test of messages goes past the bench and hands the Interpreter expressions
 * it has built itself.
 */
#include <gmock/gmock.h>

#include <map>
#include <sstream>

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "RuleSystem/Test/RuleSystemExperiment.h"

namespace Kelbo::RuleSystem::Test {
namespace {

class ExperimentTest : public testing::Test {
 protected:
  ExperimentTest() {
    auto& object = app.scenes.Active().Create("Bench");
    const auto label = [&](const char* name) { return &object.AddChild(name).AddComponent<Engine::Label>(); };
    input = &object.AddChild("Input").AddComponent<Engine::TextField>();
    bench = &object.AddComponent<RuleSystemExperiment>();
    bench->input = input;
    bench->tokensText = tokens = label("Tokens");
    bench->errorText = result = label("Error");
    bench->autoCompleteText = completions = label("Completions");
    // The references are all set before this, so no frame meets the bench with some of them empty.
    app.RunFrame();
  }
  std::string Run(const std::string& program) {
    input->SetText(program);
    bench->Evaluate();
    return result->Text();
  }

  // Declared first and therefore destroyed last, after the references into its scene.
  Engine::App app;
  Engine::Ref<RuleSystemExperiment> bench;
  Engine::Ref<Engine::TextField> input;
  Engine::Ref<Engine::Label> tokens, result, completions;
};

TEST_F(ExperimentTest, ProgramsRun) {
  // Powers group from the right, so 2 ^ 3 ^ 2 is 2 ^ 9 = 512, while 8 - 3 - 2 groups from the left
  // and gives 3, not 7. "++" binds before "*": 3 * 4 = 12. Without a "return" the label stays
  // empty.
  const std::pair<const char*, const char*> cases[] = {
      {"", ""},
      {"1 + 2", ""},
      {"return 1 + 2", "RESULT: 3"},
      {"return 2 ^ 3 ^ 2", "RESULT: 512"},
      {"return 8 - 3 - 2", "RESULT: 3"},
      {"return ( 1 + 2 ) * 3 ++", "RESULT: 12"},
      {"return true ? 1 : 2", "RESULT: 1"},
      {"true ? 1 : false", "ERROR: Type Error"},
      {"return 3 <= 4 && ! ( 4 <= 3 ) && 4 >= 3", "RESULT: True"},
      {"if 2 > 1 return 1 else return 2 end", "RESULT: 1"},
      {"If 1 > 2 return 1 else RETURN 2 end", "RESULT: 2"},
      {"if 1 > 2 return 1 end return iffy", "RESULT: iffy"},
      {"1 #", "ERROR: Unknown token \"#\""},
      {"if true 1", "ERROR: “else” is missing."},
      // The semicolon takes the 2 away.
      {"return 1 + 2 ;", ""},
  };
  int errors = 0;
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine&) { ++errors; });
  for (const auto& [program, expected] : cases) EXPECT_EQ(Run(program), expected) << program;
  // Three of the programs show an ERROR, yet all of them together may write just one line to the
  // log.
  EXPECT_EQ(errors, 1);
}

TEST_F(ExperimentTest, TreesArePrinted) {
  // Nothing separates the two statements; the first ends where "if" cannot continue it. The
  // printed numbers run on through the block inside statement 1.
  Run("1 ++ + 2 * 3 if true 1 end");
  EXPECT_EQ(tokens->Text(),
            "0: 1 ++ + 2 * 3   ;\n"
            "1: IF true THEN\n2: BlockStart\n3: 1 ;\n4: BlockStart\nELSE\nENDIF\n\n");
}

// No word of the bench sends these, so the programs are written in the order in which they run.
TEST_F(ExperimentTest, MessagesKeepNamesInScopesAndCallFunctions) {
  const std::map<std::string, Message> messages = {{"RET", Message::RET},       {"SET", Message::SET},
                                                   {"GET", Message::GET},       {"NEW", Message::NEW},
                                                   {"{", Message::BLOCK_START}, {"}", Message::BLOCK_END},
                                                   {"CALL", Message::CALL},     {"WHAT", Message::UNKNOWN}};
  const TokenDefinition sender(
      {.evaluate = [&](const Token& token, Stack& stack) { stack.Push(messages.at(token.Name())); }});
  const auto read = [&](const std::string& text) {
    ExpressionList statements;
    std::istringstream words(text);
    // Words are split at white space alone, so braces and messages need spaces around them. What
    // is not in the map goes to the Lexer.
    for (std::string word; words >> word;)
      statements.push_back(std::make_unique<SimpleExpression>(
          messages.contains(word) ? std::make_shared<Token>(sender, word) : Lexer::GetToken(word)));
    return statements;
  };
  const auto run = [&](const std::string& text) {
    ExpressionList program = read(text);
    const TokenPtr name = Lexer::GetToken("seven");
    program.insert(program.begin(),
                   std::make_unique<FunctionExpression>(name, name, read("7 x SET x GET RET")));
    const auto result = Interpreter::Interpret(Interpreter::Process(program));
    return !result ? "no result" : result->Equals(RuleValue()) ? "nothing" : result->ToText();
  };
  // SET in a block changes the outer x, while NEW hides it until the block ends. An x first SET in
  // a block is gone after it. In the last case "seven" gives 7 and x is still 1, so 8; had the
  // function changed the caller's x, it would be 14.
  const std::pair<const char*, const char*> cases[] = {
      {"1 x NEW", "no result"},
      {"1 x NEW { 2 x SET } x GET RET", "2"},
      {"1 x NEW { 2 x NEW x GET RET }", "2"},
      {"1 x NEW { 2 x NEW } x GET RET", "1"},
      {"{ 2 x SET } x GET RET", "nothing"},
      {"1 x NEW seven CALL x GET + RET", "8"},
  };
  for (const auto& [program, expected] : cases) EXPECT_EQ(run(program), expected) << program;
  for (const char* program : {"WHAT", "}", "eight CALL", "RET", "if", "end"})
    EXPECT_THROW(run(program), Engine::Error) << program;

  Environment inner(std::make_shared<Environment>());
  inner.GetRoot().Add("a", 1);
  inner.GetRoot().Add("b", 1);
  inner.Add("b", 2);
  // The inner b hides the outer one, so it is listed once, and the names of the nearest scope come
  // first.
  EXPECT_THAT(inner.Names(), testing::ElementsAre("b", "a"));
}

TEST_F(ExperimentTest, ShowsWhatCanFollowTheCaret) {
  input->SetText("1 + 2");
  // Caret 2 stands after "1 " and before the "+", so the list holds what can follow a number.
  input->SetCaret(2);
  app.RunFrame();
  EXPECT_EQ(completions->Text(), ">, <, >=, <=, +, -, *, /, ^, ++, ;");
}

}  // namespace
}  // namespace Kelbo::RuleSystem::Test
