/*
 * Decides when waiting tasks and routines go on. Each wait is stored with its due time and the
 * frame in which it began, in one list for the end of the frame or another for the rest. RunDue
 * first calls the posted functions, then goes through its list. The mutex guards only the posted
 * functions and the count of unfinished work, so the lists must stay with one thread.
 */
#include "Engine/Core/Scheduler.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Clock.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Routine.h"
#include "Engine/Core/Task.h"

namespace Engine {

Scheduler::~Scheduler() { Shutdown(); }

void Scheduler::Shutdown() {
  // Comes first, so that locals cleaned up below cannot queue new waits or resume anything.
  _closed = true;
  _ready.clear();
  _waiting.clear();
  _endOfFrame.clear();
  // Freeing one coroutine may free others that it holds.
  while (_unfinished) _unfinished->_self.destroy();
}

void Scheduler::Resume(std::span<const std::coroutine_handle<>> waiters) {
  if (_closed) return;
  _ready.insert(_ready.end(), waiters.begin(), waiters.end());
  // A call from inside a resumed coroutine only adds to the list, and the outer loop gets to it.
  // Long chains of waiters therefore do not deepen the stack.
  if (_draining) return;
  _draining = true;
  // By index: those who go on may let others go on.
  for (size_t i = 0; i < _ready.size(); ++i) {
    // Copied out, since the list may grow and move while the coroutine runs.
    auto next = _ready[i];
    next.resume();
  }
  _ready.clear();
  _draining = false;
}

Scheduler::Waiting Scheduler::MakeWaiting(const Wait& wait) const {
  bool real = wait.kind == Wait::Kind::RealSeconds;
  double due = (real ? _clock.UnscaledTime() : _clock.Time()) + wait.seconds;
  return {wait, due, _clock.FrameCount(), nullptr, nullptr};
}

void Scheduler::Add(Waiting waiting) {
  if (_closed) return;
  auto& list = waiting.wait.kind == Wait::Kind::EndOfFrame ? _endOfFrame : _waiting;
  list.push_back(std::move(waiting));
}

void Scheduler::WaitFor(const Wait& wait, std::coroutine_handle<> task) {
  Waiting waiting = MakeWaiting(wait);
  waiting.task = task;
  Add(std::move(waiting));
}

void Scheduler::WaitFor(const Wait& wait, std::shared_ptr<RoutineState> routine) {
  Waiting waiting = MakeWaiting(wait);
  waiting.routine = std::move(routine);
  Add(std::move(waiting));
}

void Scheduler::Post(std::function<void()> function) {
  std::lock_guard lock(_mutex);
  _posted.push_back(std::move(function));
}

void Scheduler::BeginWork() {
  std::lock_guard lock(_mutex);
  ++_unfinishedWork;
}

void Scheduler::FinishWork() {
  std::lock_guard lock(_mutex);
  --_unfinishedWork;
  _workFinished.notify_one();
}

void Scheduler::RunPosted() {
  std::vector<std::function<void()>> posted;
  {
    std::unique_lock lock(_mutex);
    // Blocks until all begun work is finished. What was posted before its FinishWork is then in
    // the list taken below.
    if (waitsForResults) _workFinished.wait(lock, [this] { return _unfinishedWork == 0; });
    // The functions run without the lock, so they may post again; that waits for the next call.
    posted.swap(_posted);
  }
  for (auto& function : posted) {
    try {
      function();
    } catch (...) {
      Log::CurrentException();
    }
  }
}

bool Scheduler::IsDue(const Waiting& waiting) const {
  switch (waiting.wait.kind) {
    case Wait::Kind::Frame:
      return _clock.FrameCount() > waiting.frame;
    case Wait::Kind::Seconds:
      // The frame counts too: even a wait of 0 seconds lasts until a later frame.
      return _clock.Time() >= waiting.due && _clock.FrameCount() > waiting.frame;
    case Wait::Kind::RealSeconds:
      return _clock.UnscaledTime() >= waiting.due && _clock.FrameCount() > waiting.frame;
    case Wait::Kind::EndOfFrame:
      return true;
    case Wait::Kind::Until:
      try {
        return waiting.wait.condition();
      } catch (...) {
        // A condition that can no longer be asked would wait for ever.
        Log::CurrentException();
        return true;
      }
  }
  return true;
}

void Scheduler::Continue(Waiting& waiting) {
  if (waiting.routine)
    waiting.routine->Continue();
  else
    Resume({&waiting.task, 1});
}

// Those that are due go on in the order in which they began to wait; what they
// wait for next belongs to a later turn.
void Scheduler::RunTurn(std::vector<Waiting>& list) {
  // Reuses the memory of an earlier turn. The list is empty while the turn runs and gathers the
  // new waits.
  std::vector<Waiting> turn = std::move(_turn);
  turn.clear();
  turn.swap(list);
  auto isOver = [this](Waiting& waiting) {
    // Dropped without a turn, and before its condition could ask for things that may be gone.
    if (waiting.routine && waiting.routine->IsEnding()) return true;
    if (!IsDue(waiting)) return false;
    Continue(waiting);
    return true;
  };
  // Closes the gaps in place. If of A, B and C only B is due and waits again, C moves to the
  // second place and B's new wait comes last: A, C, B.
  size_t kept = 0;
  for (size_t i = 0; i < turn.size(); ++i) {
    if (isOver(turn[i])) continue;
    if (kept != i) turn[kept] = std::move(turn[i]);
    ++kept;
  }
  // Whoever waits longer stands before those who began in this turn.
  turn.erase(turn.begin() + ptrdiff_t(kept), turn.end());
  turn.insert(turn.end(), std::make_move_iterator(list.begin()), std::make_move_iterator(list.end()));
  list.swap(turn);
  turn.clear();
  _turn = std::move(turn);
}

void Scheduler::RunDue() {
  RunPosted();
  RunTurn(_waiting);
}

void Scheduler::RunEndOfFrame() { RunTurn(_endOfFrame); }

void Wait::Resume(std::coroutine_handle<> waiter) const { App::Current().scheduler.WaitFor(*this, waiter); }

}  // namespace Engine
