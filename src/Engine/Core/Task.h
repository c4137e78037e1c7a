#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Trackable.h"
#include "Engine/Core/Wait.h"

namespace Engine {

// What a task and all who hold or await it share.
class TaskState {
 public:
  virtual ~TaskState() = default;
  bool IsDone() const { return _done; }
  const std::exception_ptr& Failure() const { return _failure; }
  // Ends the task and resumes its waiters, in order, before the outermost such
  // call returns.
  void Finish(std::exception_ptr failure = nullptr);
  void AddWaiter(std::coroutine_handle<> waiter) { _waiters.push_back(waiter); }
  void ThrowIfFailed() const {
    if (_failure) std::rethrow_exception(_failure);
  }

 private:
  bool _done = false;
  std::exception_ptr _failure;
  std::vector<std::coroutine_handle<>> _waiters;
};

template <class T>
class TaskResult : public TaskState {
 public:
  std::optional<T> value;
};
template <>
class TaskResult<void> : public TaskState {};

struct TaskEnd {
  std::shared_ptr<TaskState> state;
};

template <class T = void>
class Task;

// What every task's coroutine has, whatever its result.
class TaskPromise {
 public:
  TaskPromise();
  // A member coroutine of a scene object, component or asset belongs to it: if
  // that is gone when the coroutine would go on, the `co_await` throws.
  template <class First, class... Rest>
  TaskPromise(const First& first, const Rest&...) : TaskPromise() {
    if constexpr (std::is_base_of_v<Trackable, First>) {
      _owner = first.GetLife();
    }
  }
  TaskPromise(const TaskPromise&) = delete;
  TaskPromise& operator=(const TaskPromise&) = delete;
  ~TaskPromise();

  std::suspend_never initial_suspend() noexcept { return {}; }
  void ThrowIfOwnerGone() const {
    if (_owner.IsSet() && !_owner.IsAlive()) throw CancelledError();
  }

  template <class T>
  auto await_transform(const Task<T>& task);
  // `co_await Save(game)` does not compile: `auto saving = Save(game); co_await saving;`.
  // GCC 12 frees some arguments of such a call twice once it stands in a condition
  // or holds a lambda or an aggregate.
  template <class T>
  void await_transform(Task<T>&& task) = delete;
  // Goes on when the other task has ended, however it ended.
  auto await_transform(const TaskEnd& end) {
    struct Awaiter {
      std::shared_ptr<TaskState> state;
      TaskPromise& promise;
      bool await_ready() const noexcept { return state->IsDone(); }
      void await_suspend(std::coroutine_handle<> self) { state->AddWaiter(self); }
      void await_resume() const { promise.ThrowIfOwnerGone(); }
    };
    return Awaiter{end.state, *this};
  }
  auto await_transform(Wait wait) {
    struct Awaiter {
      Wait wait;
      TaskPromise& promise;
      bool await_ready() const noexcept { return false; }
      void await_suspend(std::coroutine_handle<> self) { wait.Resume(self); }
      void await_resume() const { promise.ThrowIfOwnerGone(); }
    };
    return Awaiter{std::move(wait), *this};
  }

 protected:
  // Frees the coroutine before its waiters resume, so that what it held (a
  // loading overlay, say) is gone by then.
  template <class Promise>
  struct FinalAwaiter {
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<Promise> self) const noexcept {
      auto state = std::move(self.promise()._state);
      auto failure = std::move(self.promise()._failure);
      self.destroy();
      state->Finish(std::move(failure));
    }
    void await_resume() const noexcept {}
  };

  std::exception_ptr _failure;

 private:
  friend class Scheduler;
  Life _owner;
  // Unfinished coroutines form a list, freed when the run ends.
  TaskPromise* _previous = nullptr;
  TaskPromise* _next = nullptr;

 protected:
  std::coroutine_handle<> _self;
};

// A coroutine that starts at once, may be awaited by many, keeps its result or
// failure, and outlives its scene. Copies share one run.
template <class T>
class Task {
 public:
  class promise_type;

  Task() = default;
  explicit Task(std::shared_ptr<TaskResult<T>> state) : _state(std::move(state)) {}

  bool IsSet() const { return _state != nullptr; }
  bool IsDone() const { return _state->IsDone(); }
  bool HasFailed() const { return _state->Failure() != nullptr; }
  // Of a finished task; throws its failure.
  T Result() const {
    if (!IsDone()) throw Error("The task has not finished.");
    _state->ThrowIfFailed();
    if constexpr (!std::is_void_v<T>) return *_state->value;
  }
  const std::shared_ptr<TaskResult<T>>& State() const { return _state; }
  // Lets the task run by itself; its failure goes to the log.
  void Detach() const { DetachState(_state); }

 private:
  std::shared_ptr<TaskResult<T>> _state;
};

void DetachState(std::shared_ptr<TaskState> state);

template <class T>
auto TaskPromise::await_transform(const Task<T>& task) {
  struct Awaiter {
    std::shared_ptr<TaskResult<T>> state;
    TaskPromise& promise;
    bool await_ready() const noexcept { return state->IsDone(); }
    void await_suspend(std::coroutine_handle<> self) { state->AddWaiter(self); }
    T await_resume() const {
      promise.ThrowIfOwnerGone();
      state->ThrowIfFailed();
      if constexpr (!std::is_void_v<T>) return *state->value;
    }
  };
  if (!task.IsSet()) throw MissingObjectError("An empty task was awaited.");
  return Awaiter{task.State(), *this};
}

template <class T>
class TaskPromiseWithResult : public TaskPromise {
 public:
  using TaskPromise::TaskPromise;
  template <class U>
  void return_value(U&& value) {
    _state->value.emplace(std::forward<U>(value));
  }

 protected:
  std::shared_ptr<TaskResult<T>> _state = std::make_shared<TaskResult<T>>();
};

template <>
class TaskPromiseWithResult<void> : public TaskPromise {
 public:
  using TaskPromise::TaskPromise;
  void return_void() {}

 protected:
  std::shared_ptr<TaskResult<void>> _state = std::make_shared<TaskResult<void>>();
};

template <class T>
class Task<T>::promise_type : public TaskPromiseWithResult<T> {
 public:
  using TaskPromiseWithResult<T>::TaskPromiseWithResult;
  Task get_return_object() {
    this->_self = std::coroutine_handle<promise_type>::from_promise(*this);
    return Task(this->_state);
  }
  TaskPromise::FinalAwaiter<promise_type> final_suspend() noexcept { return {}; }
  void unhandled_exception() { this->_failure = std::current_exception(); }

 private:
  friend TaskPromise::FinalAwaiter<promise_type>;
};

// Finishes a task by hand, once; later calls change nothing.
template <class T = void>
class CompletionSource {
 public:
  Task<T> GetTask() const { return Task<T>(_state); }
  bool IsDone() const { return _state->IsDone(); }
  template <class... U>
  void Set(U&&... value) const {
    if (IsDone()) return;
    if constexpr (!std::is_void_v<T>) _state->value.emplace(std::forward<U>(value)...);
    _state->Finish();
  }
  void Fail(std::exception_ptr failure) const {
    if (!IsDone()) _state->Finish(std::move(failure));
  }
  template <class E>
  requires std::is_base_of_v<std::exception, E>
  void Fail(const E& error) const { Fail(std::make_exception_ptr(error)); }

 private:
  std::shared_ptr<TaskResult<T>> _state = std::make_shared<TaskResult<T>>();
};

template <class T>
Task<T> FinishedTask(T value) {
  CompletionSource<T> source;
  source.Set(std::move(value));
  return source.GetTask();
}
inline Task<> FinishedTask() {
  CompletionSource<> source;
  source.Set();
  return source.GetTask();
}

// Ends when all have ended, and fails with the first failure in the list.
Task<> WhenAllDone(std::vector<std::shared_ptr<TaskState>> tasks);
// Ends with the index of the first that ends.
Task<int> WhenAnyDone(std::vector<std::shared_ptr<TaskState>> tasks);

template <class T>
std::vector<std::shared_ptr<TaskState>> StatesOf(const std::vector<Task<T>>& tasks) {
  std::vector<std::shared_ptr<TaskState>> states;
  for (const auto& task : tasks) states.push_back(task.State());
  return states;
}
template <class T>
Task<> WhenAll(const std::vector<Task<T>>& tasks) {
  return WhenAllDone(StatesOf(tasks));
}
template <class... T>
Task<> WhenAll(const Task<T>&... tasks) {
  return WhenAllDone({tasks.State()...});
}
template <class T>
Task<int> WhenAny(const std::vector<Task<T>>& tasks) {
  return WhenAnyDone(StatesOf(tasks));
}
template <class... T>
Task<int> WhenAny(const Task<T>&... tasks) {
  return WhenAnyDone({tasks.State()...});
}

}  // namespace Engine
