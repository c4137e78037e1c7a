/*
 * Checks how a rule failure is put into words and how the log gathers failures while a game is
 * tested. Failure builds entries that share one rule and position, so that two of them differ just
 * by instance and exception type. The log is then given the same failure repeatedly, and its
 * entries, its callbacks and the engine's log lines are counted.
 */
#include <gmock/gmock.h>

#include "Engine/Core/Log.h"
#include "RuleSystem/EvaluationContext.h"
#include "RuleSystem/Rule.h"
#include "RuleSystem/RuleLog.h"

namespace Kelbo {
namespace {

using testing::ElementsAre;

std::shared_ptr<ErrorData> Failure(const std::exception& error, std::string instance = "Crate") {
  // Shared by all calls, so that repeated failures name the very same rule.
  static const auto rule = [] {
    auto mover = std::make_shared<Rule>();
    mover->handlerName = "Mover";
    mover->AddFunction();
    mover->AddFunction();
    return mover;
  }();
  auto entry = std::make_shared<ErrorData>();
  entry->rule = rule;
  entry->instructionPosition.pageIndex = 1;
  entry->instructionPosition.expressionIndex = 2;
  entry->instanceName = std::move(instance);
  entry->exceptionType = ErrorData::GetExceptionType(&error);
  return entry;
}

TEST(RuleLog, SaysWhatFailedAndWhere) {
  EXPECT_EQ(Failure(DivideByZeroError())->Text(), "Crate > Mover > Page 2 > 3");
  EXPECT_EQ(Failure(DivideByZeroError())->Details(), "Divide by zero!");
  EXPECT_EQ(Failure(NotFiniteError("Scale"))->Details(), "Not a number!");
  EXPECT_EQ(Failure(Engine::MissingObjectError("Gone"))->Details(), "Missing object!");
  // An exception type without words of its own falls back to the general text.
  EXPECT_EQ(Failure(Engine::IndexError("4"))->Details(), "Error!");
  auto entry = Failure(Engine::Error(""), "");
  entry->exceptionType = ErrorData::ExceptionType::ParsingError;
  entry->message = "Unexpected +";
  EXPECT_EQ(entry->Text(), " > Mover > Page 2 > 3");
  EXPECT_EQ(entry->Details(), "Unexpected +");
}

TEST(RuleLog, CountsWhatRepeatsWhileAGameIsTested) {
  RuleSystemLog log;
  log.errorChannel = std::make_shared<LogChannelData>();
  int added = 0, repeated = 0, written = 0;
  log.onLogItem.Add([&](const auto&) { ++added; });
  log.onLogItemDuplicate.Add([&](const auto&) { ++repeated; });
  const auto listener = Engine::Log::Listen([&](const Engine::LogLine&) { ++written; });
  const DivideByZeroError error;

  log.LogError(Failure(error), error);
  // Outside a playtest the failure is not kept.
  EXPECT_TRUE(log.Items().empty());

  log.OnPlaytest(true);
  for (int i = 0; i < 3; ++i) log.LogError(Failure(error), error);
  log.LogError(Failure(error, "Barrel"), error);
  ASSERT_EQ(log.Items().size(), 2u);
  EXPECT_EQ(log.Items()[0]->duplicates, 2);
  EXPECT_EQ(log.Items()[0]->channel, log.errorChannel);
  // Crate fails three times, which is one entry and two repeats; Barrel differs by its instance
  // and adds the second entry. Repeats still reach the engine's log, hence four lines.
  EXPECT_THAT((std::vector{added, repeated, written}), ElementsAre(2, 2, 4));

  // Only the newest stay.
  for (int i = 0; i < 1500; ++i)
    log.LogItem(std::make_shared<PrintData>(std::to_string(i), "", nullptr, nullptr));
  EXPECT_LE(log.Items().size(), 1000u);
  EXPECT_EQ(log.Items().back()->Text(), "1499");
}

}  // namespace
}  // namespace Kelbo
