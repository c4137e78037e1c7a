#pragma once

#include "Engine/Core/App.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

// The game stands still for as long as anybody has one. As a local of a routine it ends
// with that, whatever ends it.
class TimeStop {
 public:
  TimeStop() { Count(1); }
  ~TimeStop() { Count(-1); }
  TimeStop(const TimeStop&) = delete;
  TimeStop& operator=(const TimeStop&) = delete;

 private:
  struct Holders : StatefulObject {
    int count = 0;
  };
  static void Count(int change) {
    const int holders = StateOf<Holders>()->count += change;
    Engine::App::Current().clock.timeScale = holders > 0 ? 0 : 1;
  }
};

}  // namespace Kelbo
