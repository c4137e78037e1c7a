#pragma once

#include <coroutine>
#include <memory>

#include "Engine/Core/Task.h"
#include "Engine/Core/Wait.h"

namespace Engine {

class Component;

// A routine's run: what its owner and all who wait for it hold.
class RoutineState : public std::enable_shared_from_this<RoutineState> {
 public:
  explicit RoutineState(std::coroutine_handle<> frame) : _frame(frame) {}
  RoutineState(const RoutineState&) = delete;
  ~RoutineState() { Free(); }

  bool IsDone() const { return !_frame; }
  // It gets no more turns: it ended, was stopped, or its owner is being destroyed.
  bool IsEnding() const;
  // Runs on to the next wait.
  void Continue();
  // Ends the routine; its locals clean up. One that ends itself this way still
  // runs on to its next wait.
  void Stop();

 private:
  friend class Component;
  void Free();

  std::coroutine_handle<> _frame;
  const Component* _owner = nullptr;  // which stops its routines before it goes
  bool _running = false;
  bool _stopped = false;
};

// A per-frame coroutine that a component owns; started by
// `Component::StartRoutine`, which runs it to its first wait.
class Routine {
 public:
  class promise_type {
   public:
    Routine get_return_object() {
      auto state = std::make_shared<RoutineState>(std::coroutine_handle<promise_type>::from_promise(*this));
      _state = state;
      return Routine(std::move(state));
    }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();

    auto await_transform(Wait wait) { return Awaiter{std::move(wait), _state.lock()}; }
    auto await_transform(const Routine& other) {
      auto state = other._state;
      return await_transform(Wait::Until([state] { return state->IsDone(); }));
    }
    template <class T>
    void await_transform(Task<T>&& task) = delete;  // see TaskPromise
    template <class T>
    auto await_transform(const Task<T>& task) {
      struct TaskAwaiter : Awaiter {
        std::shared_ptr<TaskResult<T>> task;
        bool await_ready() const noexcept { return task->IsDone() && !this->routine->IsEnding(); }
        T await_resume() const {
          task->ThrowIfFailed();
          if constexpr (!std::is_void_v<T>) return *task->value;
        }
      };
      auto state = task.State();
      return TaskAwaiter{{Wait::Until([state] { return state->IsDone(); }), _state.lock()}, state};
    }

   private:
    struct Awaiter {
      Wait wait;
      std::shared_ptr<RoutineState> routine;
      bool await_ready() const noexcept { return false; }
      void await_suspend(std::coroutine_handle<>);
      void await_resume() const noexcept {}
    };

    std::weak_ptr<RoutineState> _state;
  };

  Routine() = default;
  bool IsDone() const { return !_state || _state->IsDone(); }
  void Stop() const {
    if (_state) _state->Stop();
  }
  const std::shared_ptr<RoutineState>& State() const { return _state; }

 private:
  explicit Routine(std::shared_ptr<RoutineState> state) : _state(std::move(state)) {}
  std::shared_ptr<RoutineState> _state;
};

}  // namespace Engine
