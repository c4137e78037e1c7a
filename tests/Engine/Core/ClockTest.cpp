/*
 * Feeds the clock extreme time scales and long frames, and checks that time recovers and physics
 * steps stay bounded.
 */
#include <gtest/gtest.h>

#include <limits>

#include "Engine/Core/Clock.h"

namespace Engine {
namespace {

TEST(Clock, NoTimeScaleBreaksIt) {
  using Limits = std::numeric_limits<float>;
  for (float scale : {Limits::quiet_NaN(), Limits::infinity(), Limits::max(), -1.0f}) {
    Clock clock;
    clock.timeScale = scale;
    clock.Advance(0.1f);
    EXPECT_LE(clock.TakePhysicsSteps(), 1000) << scale;
    const double time = clock.Time();
    clock.timeScale = 1;
    clock.Advance(0.1f);
    EXPECT_NEAR(clock.Time() - time, 0.1, 1e-6) << scale;
  }
}

TEST(Clock, PhysicsCatchesUpOnlyALittle) {
  Clock clock;
  clock.Advance(2);
  // The rest of the 2 seconds is dropped, so the next 0.06 yield just their own 3 steps.
  EXPECT_EQ(clock.TakePhysicsSteps(), 5);
  clock.Advance(0.06f);
  EXPECT_EQ(clock.TakePhysicsSteps(), 3);
}

}  // namespace
}  // namespace Engine
