#pragma once

#include <condition_variable>
#include <coroutine>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "Engine/Core/Wait.h"

namespace Engine {

class Clock;
class RoutineState;
class TaskPromise;

// Resumes tasks and routines on the main thread, and owns the tasks that have
// not finished: they are freed when the run ends.
class Scheduler {
 public:
  explicit Scheduler(const Clock& clock) : _clock(clock) {}
  Scheduler(const Scheduler&) = delete;
  ~Scheduler();

  // Resumes now, or, within such a call, right after what runs already.
  void Resume(std::span<const std::coroutine_handle<>> waiters);
  void WaitFor(const Wait& wait, std::coroutine_handle<> task);
  void WaitFor(const Wait& wait, std::shared_ptr<RoutineState> routine);

  // Runs a function on the main thread, in the next frame's turn of results.
  // Other threads may call this and `FinishWork`, and nothing else.
  void Post(std::function<void()> function);

  // Around work on other threads that posts its results. Where runs have to
  // repeat exactly, each frame waits until all of it is finished.
  void BeginWork();
  void FinishWork();
  bool waitsForResults = false;

  // The frame's two turns.
  void RunDue();
  void RunEndOfFrame();

  // Frees all unfinished tasks; nothing resumes from here on.
  void Shutdown();

 private:
  friend class TaskPromise;
  struct Waiting {
    Wait wait;
    double due;
    int64_t frame;
    std::coroutine_handle<> task;
    std::shared_ptr<RoutineState> routine;
  };

  Waiting MakeWaiting(const Wait& wait) const;
  void Add(Waiting waiting);
  bool IsDue(const Waiting& waiting) const;
  void RunPosted();
  void RunTurn(std::vector<Waiting>& list);
  void Continue(Waiting& waiting);

  const Clock& _clock;
  std::vector<Waiting> _waiting;
  std::vector<Waiting> _endOfFrame;
  std::vector<Waiting> _turn;
  std::vector<std::coroutine_handle<>> _ready;
  bool _draining = false;
  bool _closed = false;
  TaskPromise* _unfinished = nullptr;

  std::mutex _mutex;
  std::condition_variable _workFinished;
  int _unfinishedWork = 0;
  std::vector<std::function<void()>> _posted;
};

}  // namespace Engine
