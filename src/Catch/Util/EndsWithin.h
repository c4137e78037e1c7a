#pragma once

#include "Engine/Core/App.h"
#include "Engine/Core/Task.h"

namespace Kelbo {

// Says whether the task ends, well or not, in so many real seconds. For services
// that the game can do without.
template <class T>
Engine::Task<bool> EndsWithin(Engine::Task<T> task, double seconds) {
  const Engine::Clock& clock = Engine::App::Current().clock;
  const double end = clock.UnscaledTime() + seconds;
  while (!task.IsDone() && clock.UnscaledTime() < end) {
    const auto frame = Engine::Wait::Frame();
    co_await frame;
  }
  co_return task.IsDone();
}

}  // namespace Kelbo
