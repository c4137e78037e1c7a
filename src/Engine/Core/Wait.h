#pragma once

#include <coroutine>
#include <functional>

namespace Engine {

// What a task or routine may wait for in the frame: `co_await Wait::Seconds(2)`.
class Wait {
 public:
  enum class Kind { Frame, Seconds, RealSeconds, EndOfFrame, Until };

  // Until the routines' turn in the next frame.
  static Wait Frame() { return Wait(Kind::Frame); }
  // Scaled seconds: stands still while the time scale is 0.
  static Wait Seconds(double seconds) { return Wait(Kind::Seconds, seconds); }
  static Wait RealSeconds(double seconds) { return Wait(Kind::RealSeconds, seconds); }
  // After drawing, in this same frame.
  static Wait EndOfFrame() { return Wait(Kind::EndOfFrame); }
  // Asked once a frame. Name the wait before awaiting it, as GCC 12 frees a lambda
  // within `co_await` twice: `auto loaded = Wait::Until(...); co_await loaded;`
  static Wait Until(std::function<bool()> condition) {
    Wait wait(Kind::Until);
    wait.condition = std::move(condition);
    return wait;
  }

  // Lets the scheduler call `resume` when the wait is over.
  void Resume(std::coroutine_handle<> waiter) const;

  Kind kind;
  double seconds;
  std::function<bool()> condition;

 private:
  explicit Wait(Kind waitKind, double waitSeconds = 0) : kind(waitKind), seconds(waitSeconds) {}
};

}  // namespace Engine
