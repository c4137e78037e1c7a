#pragma once

#include <deque>
#include <vector>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Task.h"

// Waiting and calling beyond Engine/Core/Task.h, which awaits, shares, detaches
// and cancels work.
namespace Kelbo {

// Calls a function or raises an event. What goes wrong is logged, and the caller
// goes on.
template <class Callback, class... Args>
void SafeInvoke(const Callback& callback, const Args&... args) {
  try {
    callback(args...);
  } catch (...) {
    Engine::Log::CurrentException();
  }
}

// What a routine hands to those who wait for it; set once.
template <class T>
class CoroutineResult {
 public:
  void Set(T result) {
    if (IsCompleted())
      Engine::Log::Error("Coroutine result already set. Do not set twice!");
    else
      _source.Set(std::move(result));
  }
  bool IsCompleted() const { return _source.IsDone(); }
  // A default value before it is set.
  T GetResult() const { return IsCompleted() ? _source.GetTask().Result() : T(); }
  Engine::Task<T> GetTask() const { return _source.GetTask(); }

 private:
  Engine::CompletionSource<T> _source;
};

// Serves level 0 first, and within a level what came first.
template <class T>
class LimitedPriorityQueue {
 public:
  explicit LimitedPriorityQueue(int numPriorities) : _queues(size_t(numPriorities)) {}

  void Enqueue(T item, int priority) {
    if (priority < 0 || size_t(priority) >= _queues.size())
      throw Engine::IndexError("The queue has no such priority.");
    _queues[size_t(priority)].push_back(std::move(item));
  }
  // From an empty queue the priority is the number of levels.
  bool TryDequeue(T& item, int& priority) {
    for (priority = 0; priority < int(_queues.size()); ++priority) {
      std::deque<T>& queue = _queues[size_t(priority)];
      if (queue.empty()) continue;
      item = std::move(queue.front());
      queue.pop_front();
      return true;
    }
    item = T();
    return false;
  }
  void Clear() {
    for (std::deque<T>& queue : _queues) queue.clear();
  }

 private:
  std::vector<std::deque<T>> _queues;
};

}  // namespace Kelbo
