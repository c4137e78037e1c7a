#pragma once

#include "Engine/Core/App.h"

namespace Kelbo {

// The game stands still for as long as there is one. As a local of a routine it ends
// with that, whatever ends it.
class TimeStop {
 public:
  TimeStop() { Engine::App::Current().clock.timeScale = 0; }
  ~TimeStop() { Engine::App::Current().clock.timeScale = 1; }
  TimeStop(const TimeStop&) = delete;
  TimeStop& operator=(const TimeStop&) = delete;
};

}  // namespace Kelbo
