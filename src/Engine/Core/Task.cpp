/*
 * Passes the end of a task on to whoever awaits it, and keeps unfinished coroutines in the
 * scheduler's list. The helper coroutines await a `TaskEnd`, which goes on however the task ended,
 * and only then rethrow its failure or report its index.
 */
#include "Engine/Core/Task.h"

#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Scheduler.h"

namespace Engine {

void TaskState::Finish(std::exception_ptr failure) {
  _failure = std::move(failure);
  _done = true;
  // The list is emptied before the waiters run; the temporary that holds them lives until `Resume`
  // returns.
  if (!_waiters.empty()) App::Current().scheduler.Resume(std::exchange(_waiters, {}));
}

TaskPromise::TaskPromise() {
  Scheduler& scheduler = App::Current().scheduler;
  _next = scheduler._unfinished;
  if (_next) _next->_previous = this;
  scheduler._unfinished = this;
}

// Without a predecessor this was the head, so the scheduler's own pointer moves on.
TaskPromise::~TaskPromise() {
  if (_next) _next->_previous = _previous;
  (_previous ? _previous->_next : App::Current().scheduler._unfinished) = _next;
}

namespace {

Task<> LogFailure(std::shared_ptr<TaskState> state) {
  TaskEnd end{state};
  co_await end;
  try {
    state->ThrowIfFailed();
  } catch (const CancelledError&) {
    // Somebody asked for it, or the work outlived its owner.
  } catch (...) {
    Log::CurrentException();
  }
}

Task<> ReportEnd(std::shared_ptr<TaskState> state, int index, CompletionSource<int> first) {
  TaskEnd end{state};
  co_await end;
  first.Set(index);
}

}  // namespace

void DetachState(std::shared_ptr<TaskState> state) { LogFailure(std::move(state)); }

Task<> WhenAllDone(std::vector<std::shared_ptr<TaskState>> tasks) {
  for (const auto& task : tasks) {
    TaskEnd end{task};
    co_await end;
  }
  // List order decides, not time: if task 2 fails before task 0, the failure of 0 is thrown.
  for (const auto& task : tasks) task->ThrowIfFailed();
}

Task<int> WhenAnyDone(std::vector<std::shared_ptr<TaskState>> tasks) {
  CompletionSource<int> first;
  // Tasks that are done already report within this loop, so the lowest index among them wins.
  for (size_t i = 0; i < tasks.size(); ++i) ReportEnd(tasks[i], int(i), first);
  return first.GetTask();
}

}  // namespace Engine
