#pragma once

#include <memory>
#include <string>
#include <utility>

#include "RuleSystem/RuleValue.h"

namespace Kelbo {

class Game;
class Instance;
class InstanceRule;

// What a token asks of the machine. It lasts for the one instruction.
enum class FlowControlCommand {
  Unknown,
  YieldStatement,  // the page waits here for the next frame
  YieldRule,       // and so do the pages after it
  Break,           // the page ends for this frame
  Continue
};

// The most that a rule may take. Whatever goes beyond ends its page with an error, which the maker
// reads in the test. What else a running game may make: Runtime/PlayLimits.h.
namespace RuleLimits {
inline constexpr int instructions = 10'000'000;        // of a page in a frame: endless loops end
inline constexpr int frameInstructions = 100'000'000;  // of all pages: so do thousands of them,
inline constexpr int shortPage = 10'000;               // while each further page still has these
inline constexpr int callInstructions = 30;            // that a word counts as
inline constexpr size_t stepsAnInstruction = 16;       // through the bytes or entries of a long value
inline constexpr int callDepth = 5'000;                // a page that calls itself for each cell of a board
inline constexpr int nesting = 100;                    // of blocks and brackets: the parser's stack
inline constexpr size_t lineTokens = 1'000;            // for the same reason
inline constexpr size_t textSize = 1'000'000;          // bytes
inline constexpr size_t allTextsSize = 200'000'000;    // of all texts that rules and their lists hold
inline constexpr size_t listSize = 100'000;            // elements
inline constexpr int savedValues = 10'000;  // of a game: a board of 100 x 100. They stay on this device
}  // namespace RuleLimits

class RuleLimitError : public Engine::Error {
 public:
  using Error::Error;
};
// Every entry that makes texts or lists longer asks these first.
namespace RuleLimits {
inline void CheckAllTexts(size_t added) {
  if (BoxedTexts::size + added > allTextsSize) throw RuleLimitError("The rules hold too many texts.");
}
inline void CheckText(size_t size) {
  if (size > textSize) throw RuleLimitError("The text is too long.");
  CheckAllTexts(size);
}
inline void CheckList(size_t size) {
  if (size > listSize) throw RuleLimitError("The list is too long.");
}
}  // namespace RuleLimits

class DivideByZeroError : public Engine::Error {
 public:
  DivideByZeroError() : Error("Divide by zero") {}
};
class NotFiniteError : public Engine::Error {
 public:
  using Error::Error;
};

// The state of one page of one instance, and what entries see of the machine.
class EvaluationContext {
 public:
  static constexpr int stackSize = 10;  // values that a line can have at once

  explicit EvaluationContext(InstanceRule* instanceRule = nullptr) : _instanceRule(instanceRule) {}
  EvaluationContext(EvaluationContext&&) noexcept = default;
  EvaluationContext& operator=(EvaluationContext&&) noexcept = default;

  // Set it to `Break` or to make the page wait.
  FlowControlCommand flowControlCommand = FlowControlCommand::Continue;

  InstanceRule& GetInstanceRule() const;
  Instance& GetInstance() const;
  // The run that goes on; throws where there is none.
  Game& GetGame() const;
  // Whether this very token made the page wait and is evaluated again. Its operands
  // are still there.
  bool IsResumed() const { return _isResumed; }
  // For words that walk or copy a long value: they count as more than others.
  void CountSteps(size_t steps) {
    if (_slice) *_slice -= int(steps / RuleLimits::stepsAnInstruction);
  }

  // ---- The operands of a token; the last one is on top
  const RuleValue& Top() const { return _top == _bottom ? ThrowEmpty() : _top[-1]; }
  template <class T>
  T Pop() {
    if (_top == _bottom) ThrowEmpty();
    return (--_top)->GetValue<T>();
  }
  template <class T>
  void Push(T value) {
    if (_top == _limit) ThrowFull();
    *_top++ = RuleValue::Create(std::move(value));
  }

 private:
  friend class RuntimeEvaluator;
  [[noreturn]] static const RuleValue& ThrowEmpty();
  [[noreturn]] static void ThrowFull();

  InstanceRule* _instanceRule;
  Game* _game = nullptr;
  int* _slice = nullptr;  // of the machine that runs the page
  RuleValue* _bottom = nullptr;
  RuleValue* _top = nullptr;
  RuleValue* _limit = nullptr;
  bool _isResumed = false;
  int _suspendedAt = -1;  // the instruction at which the page waits
  // Of the page: stack, results and variables. They live on while it waits.
  std::unique_ptr<RuleValue[]> _registers;
};

}  // namespace Kelbo
