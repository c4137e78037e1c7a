#include "Engine/Core/Clock.h"

#include <algorithm>
#include <cmath>
#include <ctime>

namespace Engine {
namespace {

// After a long pause the game slows down for a frame instead of falling ever
// further behind in steps that take longer than the time they cover.
constexpr float longestFrame = 1.0f / 3;
// Physics catches up less: its steps are what makes slow games slow.
constexpr float longestCatchUp = 0.1f;
constexpr float shortestFrame = 1e-5f;
// Games set the scale: whatever they ask for, the clock keeps its sense.
constexpr float largestScale = 100;

}  // namespace

double Clock::WorkedSeconds() const {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9 - _workedBefore;
}

void Clock::Advance(float seconds) {
  _workedBefore += WorkedSeconds();
  _unscaledDelta = std::max(seconds, shortestFrame);
  const float scale = std::fmin(std::fmax(timeScale, 0.0f), largestScale);
  _delta = std::min(_unscaledDelta, longestFrame) * scale;
  _unscaledTime += _unscaledDelta;
  _time += _delta;
  _physicsDebt += std::min(_delta, longestCatchUp * scale);
  ++_frame;
}

int Clock::TakePhysicsSteps() {
  // The tolerance keeps frames of exactly one step from alternating 0 and 2.
  int steps = int(_physicsDebt / physicsStep + 1e-4);
  _physicsDebt -= double(steps) * physicsStep;
  return steps;
}

}  // namespace Engine
