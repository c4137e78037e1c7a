#include "Engine/Core/Clock.h"

#include <algorithm>

namespace Engine {
namespace {

// After a long pause the game slows down for a frame instead of falling ever
// further behind in steps that take longer than the time they cover.
constexpr float longestFrame = 1.0f / 3;
constexpr float shortestFrame = 1e-5f;

}  // namespace

void Clock::Advance(float seconds) {
  _unscaledDelta = std::max(seconds, shortestFrame);
  _delta = std::min(_unscaledDelta, longestFrame) * std::max(timeScale, 0.0f);
  _unscaledTime += _unscaledDelta;
  _time += _delta;
  _physicsDebt += _delta;
  ++_frame;
}

int Clock::TakePhysicsSteps() {
  // The tolerance keeps frames of exactly one step from alternating 0 and 2.
  int steps = int(_physicsDebt / physicsStep + 1e-4);
  _physicsDebt -= double(steps) * physicsStep;
  return steps;
}

}  // namespace Engine
