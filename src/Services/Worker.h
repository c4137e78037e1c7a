#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "Engine/Core/Scheduler.h"
#include "Engine/Core/Task.h"

namespace Services {

// Does work away from the main thread and brings the results back to it. One
// thread keeps the order in which the work was asked for.
class Worker {
 public:
  using Function = std::function<void()>;

  explicit Worker(Engine::Scheduler& scheduler, int threads = 1);
  // Does first what was asked for before: a save must outlive the program.
  ~Worker();

  // Called on the worker after each piece of work, and every so often without one.
  void SetTick(Function tick, std::chrono::milliseconds interval);

  void Add(Function work);
  void ToMain(Function function) { _scheduler.Post(std::move(function)); }

  template <class F>
  auto Run(F work) {
    using T = std::invoke_result_t<F&>;
    struct Job {
      F work;
      Engine::CompletionSource<T> source;
    };
    auto job = std::make_shared<Job>(Job{std::move(work), {}});
    auto task = job->source.GetTask();
    // The main thread lets go of the job last, so that whatever it holds ends there.
    Add([this, job = std::move(job)]() mutable {
      Function finish;
      try {
        if constexpr (std::is_void_v<T>) {
          job->work();
          finish = [job] { job->source.Set(); };
        } else {
          auto result = std::make_shared<T>(job->work());
          finish = [job, result] { job->source.Set(std::move(*result)); };
        }
      } catch (...) {
        finish = [job, failure = std::current_exception()] { job->source.Fail(failure); };
      }
      job = nullptr;
      ToMain(std::move(finish));
    });
    return task;
  }

 private:
  void Loop();

  Engine::Scheduler& _scheduler;
  std::mutex _mutex;
  std::condition_variable _wake;
  std::deque<Function> _work;
  Function _tick;
  std::chrono::milliseconds _interval{0};
  bool _closing = false;
  std::vector<std::thread> _threads;
};

}  // namespace Services
