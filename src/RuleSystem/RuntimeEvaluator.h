#pragma once

#include <chrono>
#include <memory>
#include <vector>

#include "RuleSystem/RuleCode.h"

namespace Kelbo {

class RuleSystemLog;

// Runs compiled pages. One serves a whole run of a game; what a page keeps between
// frames lies in its context.
class RuntimeEvaluator {
 public:
  RuntimeEvaluator();

  // Runs the page from an instruction to its end or its next wait, and gives the
  // instruction to go on with in a later frame: 0 if it is to start again. Errors end
  // the page or the callable in which they happen; they go to the log, if there is one.
  int Evaluate(EvaluationContext& context, const RuleInstructions& rule, int page, int instruction,
               RuleSystemLog* log = nullptr, Game* game = nullptr);

 private:
  using Duration = std::chrono::nanoseconds;
  struct Frame {
    const RuleCode* code;
    const RuleOperation* next;
    RuleValue* registers;
    RuleValue* result;  // in the caller's frame
  };

  void Run(EvaluationContext& context, const RuleInstructions& rule, RuleSystemLog* log);
  void Call(const RuleCode& code, const RuleOperation& call);
  // Whether the page ended with it.
  bool EndFrame(const RuleValue& result);
  // Whether the page waits.
  bool EvaluateToken(EvaluationContext& context, const RuleOperation& operation);
  void LogError(const EvaluationContext& context, const RuleOperation& operation, const std::exception& error,
                RuleSystemLog* log) const;
  void BeginFrame(const Game* game);
  bool HasTurn();
  int TakeBudget() const;
  void TakeSlice();
  void LookAtClock();
  void UpdateOvertime();
  // Few games have any.
  bool HasLongValues() const { return _hasCrowd || BoxedTexts::size > 10'000; }
  // Before each call of an entry, which takes as long as many instructions.
  void CountCall() {
    _slice -= RuleLimits::callInstructions;
    if (_slice < 0) TakeSlice();
    if (--_callsToLook < 0) LookAtClock();
  }

  std::vector<Frame> _frames;               // of the running page and what it calls
  std::unique_ptr<RuleValue[]> _registers;  // of callables, which never wait
  int _budget = 0;                          // what the page may still run
  int _slice = 0;                           // taken from it; counted at jumps back and at calls
  int _callsToLook = 0;                     // until the clock is asked again
  int _frameBudget = 0;                     // the same for all pages of a frame
  int64_t _budgetFrame = -1;
  int _budgetAtLook = 0;  // when the frame asked the clock
  bool _hasCrowd = false;
  int _pageNumber = 0;  // in this frame
  int _firstPage = 0;   // that has its turn in it
  bool _isFull = false;
  // Of the processor's time, so that a busy machine runs the same rules.
  Duration _frameStart{};
  std::chrono::steady_clock::time_point _usualEnd;  // of the frame's rules; before it, time is no matter
  Duration _overtime{};                             // of this frame, beyond the usual time
  Duration _saved;                                  // that frames may take beyond it
  Duration _pageEnd{};                              // in overtime; 0: not yet known
};

}  // namespace Kelbo
