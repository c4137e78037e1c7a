/*
 * Runs queued work on threads that share one mutex-guarded queue, with an optional tick between
 * pieces. Closing lets the threads empty the queue before they are joined.
 */
#include "Services/Worker.h"

namespace Services {

Worker::Worker(Engine::Scheduler& scheduler, int threads) : _scheduler(scheduler) {
  for (int i = 0; i < threads; ++i) _threads.emplace_back([this] { Loop(); });
}

Worker::~Worker() {
  {
    std::lock_guard lock(_mutex);
    _closing = true;
  }
  _wake.notify_all();
  for (std::thread& thread : _threads) thread.join();
}

void Worker::SetTick(Function tick, std::chrono::milliseconds interval) {
  std::lock_guard lock(_mutex);
  _tick = std::move(tick);
  _interval = interval;
  _wake.notify_all();
}

void Worker::Add(Function work) {
  _scheduler.BeginWork();
  {
    std::lock_guard lock(_mutex);
    _work.push_back(std::move(work));
  }
  _wake.notify_one();
}

void Worker::Loop() {
  std::unique_lock lock(_mutex);
  while (true) {
    auto hasWork = [this] { return _closing || !_work.empty(); };
    if (_tick)
      _wake.wait_for(lock, _interval, hasWork);
    else
      _wake.wait(lock, [&] { return hasWork() || _tick; });
    if (_closing && _work.empty()) return;

    Function work;
    if (!_work.empty()) {
      work = std::move(_work.front());
      _work.pop_front();
    }
    // Copied under the lock, since SetTick may replace it while this thread runs it.
    Function tick = _closing ? nullptr : _tick;
    lock.unlock();
    bool worked = work != nullptr;
    if (worked) work();
    // Frees what the work captured while the mutex is not held, and before the scheduler hears
    // that the work is finished.
    work = nullptr;
    if (tick) tick();
    if (worked) _scheduler.FinishWork();
    lock.lock();
  }
}

}  // namespace Services
