#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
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
  // Runs code of the rule from an operation on, in a new context that starts with these registers.
  void EvaluateFrom(EvaluationContext& context, const RuleInstructions& rule, const RuleCode& code,
                    int operation, std::span<const RuleValue> registers, RuleSystemLog* log, Game* game);

 private:
  struct Frame {
    const RuleCode* code;
    const RuleOperation* next;
    RuleValue* registers;
    RuleValue* result;  // in the caller's frame
  };

  // False if the frame has no time left for it.
  bool BeginPage(EvaluationContext& context, const RuleCode& code, Game* game);
  void RunPage(EvaluationContext& context, const RuleInstructions& rule, const RuleCode& code, int operation,
               RuleSystemLog* log);
  // All rules of a game pass through it; elsewhere in memory it is slower by a twentieth.
  [[gnu::aligned(64)]] void Run(EvaluationContext& context, const RuleInstructions& rule, RuleSystemLog* log);
  void Call(const RuleCode& code, const RuleOperation& call);
  // Whether the page ended with it.
  bool EndFrame(const RuleValue& result);
  // Whether the page waits.
  bool EvaluateToken(EvaluationContext& context, const RuleOperation& operation);
  void LogError(const EvaluationContext& context, const RuleOperation& operation, const std::exception& error,
                RuleSystemLog* log) const;
  void BeginFrame();
  void NextSlice();
  // Ends the page if it has had its share.
  void TakeSlice();
  void LookAtClock();
  int64_t Counted() const { return _sliceEnd - _slice; }
  // Before each call of an entry, which takes as long as many instructions.
  void CountCall() {
    _slice -= RuleLimits::callInstructions;
    if (_slice < 0) TakeSlice();
  }

  std::vector<Frame> _frames;               // of the running page and what it calls
  std::unique_ptr<RuleValue[]> _registers;  // of callables, which never wait
  // The instructions of a frame are counted in slices, at jumps back and at calls.
  int64_t _countedFrame = -1;
  int _slice = 0;  // what is left of it
  int64_t _sliceEnd = 0;
  int64_t _frameShare = 0;
  int64_t _pageStart = 0, _pageShare = 0;
  double _frameEnd = 0;                             // in the processor's seconds
  std::chrono::steady_clock::time_point _nextLook;  // before it, a second cannot be over
  bool _isGivenUp = false;                          // the rest of this frame
};

}  // namespace Kelbo
