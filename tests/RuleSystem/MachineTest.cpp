/*
 * Runs rule pages written as short texts and compares what they report, what they log and how they
 * are refused with expected texts. The fixture's Run drops the rules placed before, empties the
 * log, places one rule and runs it, so a call to Error afterwards speaks of that run. Reported
 * values come back each followed by a space, and a run over several frames closes each frame with
 * a bar. Tests about saved, disabled or competing rules place them on the runner directly, and
 * some stop at the processor to look at its instructions or its exception.
 */
#include <gtest/gtest.h>

#include "Engine/Navigation/NavigationWorld.h"
#include "RuleSystem/RuleEventBus.h"
#include "tests/RuleSystem/RuleRunner.h"

namespace Kelbo {
namespace {

struct MachineTest : testing::Test {
  RuleRunner runner;

  std::string Run(const std::shared_ptr<Rule>& rule, int frames = 1) {
    // Several calls in one test share the runner, so rules and errors left from the call before
    // have to go first.
    runner.placed.clear();
    runner.log->Clear();
    runner.Place(rule);
    return runner.Run(frames);
  }
  std::string Run(const std::string& page, int frames = 1) { return Run(runner.NewRule(page), frames); }
  // An empty log gives an empty text, which is how a test states that a run logged nothing.
  std::string Error() { return runner.log->Items().empty() ? "" : runner.log->Items().back()->Details(); }
};

TEST_F(MachineTest, RunsLinesBlocksAndLoops) {
  struct Case {
    const char *page, *reported;
  };
  // "#0" is the value of the page's first line: 2 + 3 gives 5, #0 * 2 gives 10, and #1 + #0 gives
  // 15.
  for (auto [page, reported] : {
           Case{"report 1 + 2 * 3", "7 "},
           Case{"report 1 - 2 - 3", "-4 "},
           Case{"report 'a' + 1.5", "a1.5 "},
           Case{"set x 5 \n report x + x", "10 "},
           // After a name a word stands before its operand.
           Case{"set x abs -5 \n set y not true \n report x \n report y", "5 False "},
           // What was never set is not true.
           Case{"report not x", "True "},
           // Lines give values to later ones.
           Case{"2 + 3 \n #0 * 2 \n report #1 + #0", "15 "},
           Case{"if 1 < 2 \n report 1 \n else \n report 2 \n end \n report 3", "1 3 "},
           Case{"if 1 > 2 \n report 1 \n else \n report 2 \n end \n report 3", "2 3 "},
           Case{"if false \n end \n report 3", "3 "},
           Case{"set i 0 \n while i < 3 \n set i i + 1 \n report i \n end", "1 2 3 "},
           Case{"set i 0 \n while true \n set i i + 1 \n if i = 3 \n leave_loop \n end \n end \n report i",
                "3 "},
           // A loop inside is left alone.
           Case{"set i 0 \n while i < 2 \n set i i + 1 \n while true \n leave_loop \n end \n report i \n end",
                "1 2 "},
       })
    EXPECT_EQ(Run(page), reported) << page;
  EXPECT_EQ(Error(), "");
}

TEST_F(MachineTest, VariablesBelongToTheirBlock) {
  struct Case {
    const char *page, *reported;
  };
  // A variable lives in the block that first set it. A set in an inner block changes that same
  // variable, so x is 2 after the inner block, and 0 once the outer one has ended. Operands are
  // taken from left to right and a set yields its value: with x at 1, x + ( set x 5 ) + x is 1 + 5
  // + 5.
  for (auto [page, reported] : {
           Case{"report x", "0 "},
           Case{"if true \n set x 1 \n report x \n end \n report x", "1 0 "},
           Case{"set x 1 \n if true \n set x 2 \n end \n report x", "2 "},
           // Each round starts without it.
           Case{"set i 0 \n while i < 2 \n set i i + 1 \n report x \n set x i \n end \n report x", "0 0 0 "},
           // A block inside the one that set it.
           Case{"if true \n set x 1 \n if true \n set x 2 \n end \n report x \n end \n report x", "2 0 "},
           // Leaving a loop keeps what its blocks set, up to the end of the block around it.
           Case{"if true \n while true \n if true \n set x 7 \n leave_loop \n end \n end \n report x \n end "
                "\n report x",
                "7 0 "},
           // Set in the midst of an expression.
           Case{"set x 1 \n report x + ( set x 5 ) + x", "11 "},
           Case{"report ( set x 1 ) + ( set x 2 )", "3 "},
       })
    EXPECT_EQ(Run(page), reported) << page;
  // A page that starts again has forgotten them.
  EXPECT_EQ(Run("report x \n set x 1", 2), "0 | 0 | ");
}

TEST_F(MachineTest, CallsPages) {
  // "three" has an x of its own and returns 3, so the first report is 3 + 3 * 2 = 9 and the
  // caller's x is still 1. "bad" divides by zero and counts as 0, which makes the last report 0 +
  // 1.
  auto rule =
      runner.NewRule("set x 1 \n report call:three + call:three * 2 \n report x \n report call:bad + 1");
  runner.AddCallable(*rule, "three", "set x 2 \n 10 \n return x + 1");
  runner.AddCallable(*rule, "bad", "1 / 0 \n return 5");
  // One that fails gives 0, and the caller goes on.
  EXPECT_EQ(Run(rule), "9 1 1 ");
  EXPECT_EQ(Error(), "Divide by zero!");
}

// Functions stand among the pages there, and have names.
TEST_F(MachineTest, FaultsNameThePageAsTheEditorDoes) {
  struct Case {
    const char *page, *callable, *place;
  };
  // A place reads instance, rule, page, line, with pages and lines counted from 1. A fault found
  // while the rule is being prepared has no instance yet, so its place starts with an empty name.
  // An error inside a callable names the callable and its line, not the page that called it.
  for (auto [page, callable, place] : {
           Case{"1 \n 1 / 0", "return 5", "Crate > Shop > Page 2 > 2"},
           Case{"call:price", "2 \n 1 / 0 \n return 5", "Crate > Shop > price > 2"},
           // Before anything runs.
           Case{"1 +", "return 5", " > Shop > Page 2 > 1"},
           Case{"1", "wait 1 \n return 5", " > Shop > price > 2"},
       }) {
    auto rule = runner.NewRule(page);
    rule->handlerName = "Shop";
    runner.AddCallable(*rule, "price", callable);
    // Moves the callable in front of the page. The page becomes "Page 2", which shows that
    // callables are counted too although they appear by name.
    rule->ReorderPage(1, 0);
    Run(rule);
    ASSERT_FALSE(runner.log->Items().empty()) << page;
    EXPECT_EQ(runner.log->Items().back()->Text(), place);
  }
}

TEST_F(MachineTest, OnlyTheLineThatCallsADeletedPageFails) {
  auto rule = runner.NewRule("report 1 \n if call:gone \n report 2 \n end \n report 3");
  runner.AddCallable(*rule, "gone", "return 1");
  rule->AddFunction(std::make_shared<Function>(runner.Segments("report 4")));
  // The pages are now the first page, the callable and "report 4", so index 1 is the callable.
  rule->RemovePage(1);
  rule->UpdateReferencedTypes();
  // The missing page is no reason to refuse the rule. The first page reports 1 and ends at the
  // line with the call, so 3 is never reported, while the other page still runs.
  EXPECT_EQ(Run(rule), "1 4 ");
  EXPECT_EQ(Error(), "The called page is gone.");
}

TEST_F(MachineTest, ErrorsEndThePageOnly) {
  // The page starts again in the second frame and reports 1 once more before it fails at the same
  // line.
  EXPECT_EQ(Run("report 1 \n 1 / 0 \n report 2", 2), "1 | 1 | ");
  EXPECT_EQ(Error(), "Divide by zero!");
  // The same error in the second frame raises the count on the existing entry instead of adding
  // another.
  EXPECT_EQ(runner.log->Items().back()->duplicates, 1);
  EXPECT_EQ(Run("set x true \n report x * 2"), "");
  EXPECT_EQ(Error(), "\"*\" does not take these values.");
  // Ten values at once are allowed.
  std::string nine = "1 + ( 2 * ( 1 + ( 2 * ( 1 + ( 2 * ( 1 + ( 2 * ";
  // No operator can be applied before the innermost 2 * 1 has been read, so the operands to its
  // left are all held until then. The result then grows outwards: 2, 3, 6, 7, 14, 15, 30, 31.
  EXPECT_EQ(Run("report " + nine + "1 ) ) ) ) ) ) )"), "31 ");
}

TEST_F(MachineTest, HostileRulesEnd) {
  auto loop = runner.NewRule("while true \n end \n report 1");
  // The endless loop is cut off within the frame, so the run comes to an end, and the line after
  // the loop is never reached.
  EXPECT_EQ(Run(loop, 2), "| | ");
  EXPECT_EQ(Error(), "The page runs too long.");

  auto recursion = runner.NewRule("report call:self \n report 1");
  runner.AddCallable(*recursion, "self", "return call:self + call:self");
  // Unlike a callable that divides by zero, one that nests too deeply does not hand 0 to its
  // caller: the second report is missing as well. The body calls itself twice, so going on with 0
  // at each level would double the calls per level.
  EXPECT_EQ(Run(recursion), "");
  EXPECT_EQ(Error(), "Too many pages call each other.");

  // The text doubles each round, so its length reaches any limit after a few dozen rounds, long
  // before a count of instructions would end the loop.
  EXPECT_EQ(Run("set t 'x' \n while true \n set t t + t \n end \n report 1"), "");
  EXPECT_EQ(Error(), "The text is too long.");

  // Few instructions, but each takes long, and counts as many.
  const std::string turns =
      Run("set t 'x' \n while t length < 500000 \n set t t + t \n end \n "
          "while true \n t replace 'y' 'z' \n report 1 \n end");
  // The text doubles from 1 until it has 524288 characters, the first power of two that is not
  // below 500000. From then on each replace has to walk through that whole text.
  EXPECT_EQ(Error(), "The page runs too long.");
  EXPECT_FALSE(turns.empty());
  // Each round adds the two characters "1 ", so this allows fewer than 350 rounds. If a replace
  // counted as one plain instruction, far more rounds would fit before the limit.
  EXPECT_LT(turns.size(), 700u);
  // The limit belongs to one run: a page that is run afterwards is not cut short.
  EXPECT_EQ(Run("report 1"), "1 ");
}

TEST_F(MachineTest, APageCallsItselfForEachCellOfABoard) {
  auto rule = runner.NewRule("call:next");
  runner.AddCallable(*rule, "next", "report 1 \n return call:next + 1");
  // The callable reports 1 before it calls itself, so the number of ones is the depth that was
  // reached. The recursion has no end of its own and is stopped by the limit on nested calls,
  // which therefore has to leave room for 2500.
  EXPECT_GE(std::ranges::count(Run(rule), '1'), 50 * 50);
}

// The processor's time passes between the pages here, as it would in slow words.
TEST_F(MachineTest, OnlyAFrameOfMoreThanASecondEndsPages) {
#ifdef __SANITIZE_ADDRESS__
  // Stretches the times waited for below, as the same code runs several times slower under the
  // address sanitizer.
  constexpr double second = 4;
#else
  constexpr double second = 1;
#endif
  const auto loop = [](int rounds) {
    return "set i 0 \n while i < " + std::to_string(rounds) + " \n set i i + 1 \n end \n report i";
  };
  runner.Place(runner.NewRule(loop(10'000)));
  runner.Place(runner.NewRule(loop(1000)));
  // Spins until the current frame has worked the given time, then runs the placed pages once. The
  // clock is not advanced in between, so successive calls belong to the same frame and their times
  // have to rise.
  const auto runAt = [&](double seconds) {
    while (runner.app.clock.WorkedSeconds() < seconds * second) {
    }
    runner.reported.clear();
    for (const auto& each : runner.placed) each->RunPages(runner.evaluator, nullptr);
    return runner.reported;
  };
  runner.app.RunFrame();
  runner.app.clock.Advance(0.01f);
  EXPECT_EQ(runAt(0), "10000 1000 ");
  EXPECT_EQ(runAt(0.9), "10000 1000 ");
  // The time spent on building ways is taken off the frame's time. At 1.1 this leaves 0.9 and both
  // loops finish; at 1.3 it leaves 1.1, where the long loop is ended and the short one still gets
  // through.
  runner.app.AddSystem<Engine::NavigationWorld>().secondsBuilding = 0.2 * second;
  EXPECT_EQ(runAt(1.1), "10000 1000 ") << "the ways do not count";
  EXPECT_EQ(runAt(1.3), "1000 ");
  runAt(1.6);
  EXPECT_EQ(runAt(1.6), "") << "the frame must end";
  // A new frame starts with no time worked, so both loops finish again.
  runner.app.clock.Advance(0.01f);
  EXPECT_EQ(runAt(0), "10000 1000 ");
}

TEST_F(MachineTest, AWordThatWaitsIsAskedAgainWithWhatItHad) {
  int asked = 0;
  Vocabulary(runner.app.assets)
      .Function({"cf7a3f2e-33a8-4a1a-9f5e-8b7a1f3f9d14", "TenTimesLater", "ten times after"},
                [&asked](EvaluationContext& context, Number number, Number frames) {
                  // With 3 frames the word is asked three times: it yields at 1 and 2, and at 3
                  // the condition fails and 2 * 10 is reported. What it returns while yielding is
                  // not used, and it receives the same 2 and 3 each time.
                  if (++asked < frames) context.flowControlCommand = FlowControlCommand::YieldStatement;
                  return Number(number * 10);
                })
      .Waits();
  // The new word is known to the assets only. Linking them and initializing the library again
  // comes before the page is read, so that its text can be parsed with the word.
  runner.app.assets.Link();
  runner.library->Initialize();
  EXPECT_EQ(Run("report 2 ten_times_after 3", 3), "| | 20 | ");
}

TEST_F(MachineTest, RefusesWhatCannotRun) {
  struct Case {
    const char *page, *callable, *message;
  };
  // These faults refuse the rule as a whole. The callable is checked even where the page never
  // calls it, and it has to end with a return at its outermost level: one inside an if is not
  // enough, as the condition may be false.
  for (auto [page, callable, message] : {
           Case{"1 +", "return 1", "The line is not done yet."},
           Case{"( 1 2 )", "return 1", "“)” is missing."},
           // No line runs in part.
           Case{"report 1 changed abs 5", "return 1", "“abs” does not fit here."},
           Case{"report 1 2", "return 1", "“2” does not fit here."},
           Case{"if true 2 \n end", "return 1", "“2” does not fit here."},
           Case{"if 1 \n end", "return 1", "A condition has to be true or false."},
           Case{"leave_loop", "return 1", "There is no loop to leave."},
           Case{"1", "1", "The function “c” has to return something in the end."},
           Case{"1", "if true \n return 1 \n end", "The function “c” has to return something in the end."},
           Case{"1", "", "The function “c” has to return something in the end."},
           Case{"1", "wait 1 \n return 1", "The function “c” waits. Only pages can."},
       }) {
    auto rule = runner.NewRule(page);
    runner.AddCallable(*rule, "c", callable);
    try {
      runner.processor->ProcessRule(*rule);
      // Reached only when nothing was thrown, which is the failure this test looks for.
      ADD_FAILURE() << page;
    } catch (const std::exception& error) {
      EXPECT_STREQ(error.what(), message) << page;
    }
  }
}

// Only the line with the wrong word fails; on a page "return" ends it.
TEST_F(MachineTest, AWrongWordStopsOnlyItsLine) {
  // Here the rule is still made, and the fault is stored with an instruction. The word named is
  // the one that does not suit what was read before it: in 'x' * 2 that is the operator after the
  // text, in 2 * 'x' the text after the operator.
  for (const auto& [line, wrong] : std::map<std::string, std::string>{
           {"1 + abs true", "True"}, {"1 + 'x' * 2", "*"}, {"2 * 'x'", "x"}, {"'x' * 2", "*"}}) {
    const auto rule = runner.NewRule("report 1 \n " + line + " \n report 2");
    std::string faults;
    const RuleInstructions made = runner.processor->ProcessRule(*rule);
    // Joins the faults of the whole page, so the comparison also fails if a second instruction
    // carries one.
    for (const auto& instruction : made.pages.at(0).instructions) faults += instruction.fault;
    EXPECT_EQ(faults, "“" + wrong + "” does not fit here.") << line;
  }
  // A plain page may return from inside a block and needs no return at its end, unlike a callable.
  EXPECT_NO_THROW(runner.processor->ProcessRule(*runner.NewRule("if true \n return 1 \n end \n report 2")));
}

TEST_F(MachineTest, LaysOutBlocks) {
  // Writes each instruction as its name, the offset if it is a jump, a bar and its result index.
  // That index grows by one after each ";", so a condition does not raise it.
  auto layout = [&](const char* page) {
    std::string text;
    RuleInstructions code = runner.processor->ProcessRule(*runner.NewRule(page));
    for (const Instruction& i : code.pages[0].instructions) {
      auto* jump = dynamic_cast<const JumpToken*>(i.token.get());
      text += i.token->Name() + (jump ? std::to_string(jump->offset) : "") + "|" +
              std::to_string(i.position.resultIndex) + " ";
    }
    return text;
  };
  // Offsets count from the instruction after the jump. The jump if false stands at 1, and 1 + 1 +
  // 5 = 7 is the start of the else block; the jump at 6 leads to 6 + 1 + 4 = 11, the end.
  EXPECT_EQ(layout("if true \n 1 \n else \n 2 \n end"),
            "true or false|0 jump if false5|0 block start|0 number|0 ;|0 block end|1 jump4|1 block start|1 "
            "number|1 ;|1 "
            "block end|2 ");
  EXPECT_EQ(layout("if true \n end"), "true or false|0 jump if false1|0 jump0|0 ");
  auto loop = "while true \n leave_loop \n end";
  // The jump at 6 goes back to the condition, 6 + 1 - 7 = 0. Leaving the loop is a jump as well,
  // from 3 to 3 + 1 + 3 = 7, just behind the loop.
  EXPECT_EQ(layout(loop),
            "true or false|0 jump if false5|0 block start|0 leave loop3|0 ;|0 block end|1 jump-7|1 ");
}

// ---- Over frames, with an instance

TEST_F(MachineTest, PagesWaitAndGoOn) {
  struct Case {
    const char *page, *reported;
  };
  // A page that has ended starts again in the next frame, never in the same one. "wait 0" goes
  // straight on, while "wait_a_frame" always gives up the rest of the frame. In the block case x +
  // y is 4 + 5 after the wait, and y is 0 again behind the block.
  for (auto [page, reported] : {
           Case{"report 1 \n wait 1 \n report 2", "1 | | | 2 | 1 | "},
           Case{"wait 0 \n report 1", "1 | 1 | 1 | 1 | 1 | "},
           Case{"wait_a_frame \n report 1", "| 1 | | 1 | | "},
           // What was set before the wait is still there, also in a block.
           Case{"set x 4 \n if true \n set y 5 \n wait_a_frame \n report x + y \n end \n report y",
                "| 9 0 | | 9 0 | | "},
           Case{"report 1 \n true stop_page \n report 2", "1 | 1 | 1 | 1 | 1 | "},
       })
    EXPECT_EQ(Run(page, 5), reported) << page;
  EXPECT_EQ(Error(), "");
}

TEST_F(MachineTest, APageCanHoldTheOthers) {
  auto rule = runner.NewRule("report 0");
  rule->AddFunction(
      std::make_shared<Function>(runner.Segments("report 1 \n hold_all_pages 0.5 \n report 2")));
  rule->AddFunction(std::make_shared<Function>(runner.Segments("report 3")));
  // The hold stops the frame in the middle of the second page, so 3 is not reported yet. The next
  // frame goes on from there with 2 and 3 and does not run the first page again.
  EXPECT_EQ(Run(rule, 4), "0 1 | 2 3 | 0 1 | 2 3 | ");
}

TEST_F(MachineTest, EachInstanceHasItsOwnState) {
  auto rule = runner.NewRule("report 1 \n wait 0.5 \n report 2");
  InstanceRule& first = runner.Place(rule);
  EXPECT_EQ(runner.Run(), "1 ");
  runner.Place(rule, "Other");
  first.isEnabled = false;
  // Both values come from "Other", since the first instance is disabled and keeps its place behind
  // the wait.
  EXPECT_EQ(runner.Run(2), "1 | 2 | ");
  first.isEnabled = true;
  // The first instance goes on with 2 where it stood, while "Other" has finished its page and
  // starts again with 1.
  EXPECT_EQ(runner.Run(), "2 1 ");
}

TEST_F(MachineTest, AStoredRuleRuns) {
  auto written = runner.NewRule(
      "set n n + 1 \n if true once \n report 'first' \n end \n wait 0.5 \n report call:two + #0 \n set n 7");
  runner.AddCallable(*written, "two", "return 2");
  RuleData data;
  written->WriteTo(data);
  auto read = runner.NewRule("");
  // Takes the same two steps as loading: the rule is initialized with the data first, and its
  // pages are then read with the help of the library.
  read->Initialize(data);
  read->ReadFrom(data, *runner.library);
  EXPECT_EQ(Run(read, 4), "first | 3 | | 3 | ");
  EXPECT_EQ(Error(), "");
}

// A world change or a checkpoint keeps only where the pages stand.
TEST_F(MachineTest, ASavedPlaceGoesOnInsideABlock) {
  auto rule = runner.NewRule("if true \n set x 1 \n wait 0.5 \n report x \n end \n set x 5 \n report x");
  Instance& saved = runner.Place(rule).GetInstance();
  EXPECT_EQ(runner.Run(), "");
  // Taken while the page stands at the wait inside the block, and before the placed rules are
  // cleared.
  auto overrides = saved.GetOverrides();
  runner.placed.clear();
  InstanceRule& restored = runner.Place(rule);
  restored.GetInstance().SetOverrides(overrides);
  restored.GetInstance().ReloadInstance();
  // The page goes on behind the wait, but x is gone and reads 0; the block then ends as usual and
  // 5 follows. In the second frame the page starts anew and stops at the wait.
  EXPECT_EQ(runner.Run(2), "0 5 | | ");
  EXPECT_EQ(Error(), "");
}

TEST_F(MachineTest, WhatWasSavedDoesNotChangeWhenAnInstanceRunsOn) {
  InstanceRule& placed =
      runner.Place(runner.NewRule("report 1 \n wait_a_frame \n report 2 \n wait_a_frame \n report 3"));
  EXPECT_EQ(runner.Run(), "1 ");
  const auto saved = placed.GetInstance().GetOverrides();
  for (int i = 0; i < 2; ++i) {
    placed.GetInstance().SetOverrides(saved);
    // A text starting with 1 would mean that the page began at its top instead of behind the first
    // wait. The second round repeats the check after the instance has run on from the same saved
    // state.
    EXPECT_THAT(runner.Run(3), testing::Not(testing::StartsWith("1"))) << i;
  }
}

TEST_F(MachineTest, EventsAreSeenOneFrameLater) {
  auto& bus = runner.app.scenes.Active().Create("Bus").AddComponent<RuleEventBus>();
  std::string seen;
  for (int frame = 0; frame < 4; ++frame) {
    // Added in the first frame only: the event is not seen in that frame, is seen in the second
    // and is gone in the third.
    if (frame == 0) bus.AddEvent("a");
    seen += bus.HasEvent("a") ? "1" : "0";
    runner.app.RunFrame();
  }
  EXPECT_EQ(seen, "0100");
}

}  // namespace
}  // namespace Kelbo
