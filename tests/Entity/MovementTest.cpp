/*
 * Drives a character over a floor and against a wall with stick and jump input, and prints how its
 * position and speed develop. The output is meant to be read: nothing is expected, so the figures
 * decide no result. Both tests lay blocks, begin the game, set the stick and then advance frame by
 * frame.
 */
#include <gmock/gmock.h>

#include "tests/Entity/MovementGame.h"

namespace Kelbo {
namespace {

using Engine::Vector3;

class MovementTest : public MovementGame, public testing::Test {};

TEST_F(MovementTest, Measure) {
  // Seventy blocks side by side, so a run along x meets a seam at each whole number.
  for (int x = -10; x < 60; ++x) AddBlocks({float(x), -1, -8}, {float(x + 1), 0, 8});
  Begin({0, 0.2f, 0});
  printf("rest %g %g %g grounded %d\n", Place().x, Place().y, Place().z, IsGrounded());
  stick.position = {1, 0};
  int air = 0, frames = 0;
  float low = 9, high = -9, z = 0, minv = 99, last = Place().x, mind = 9, maxd = 0;
  for (int i = 0; i < 360; ++i) {
    Frame();
    // The first 20 frames, while speed builds up, are printed one by one and kept out of the
    // extremes.
    if (i < 20) { printf("%d x %.4f v %.3f\n", i, Place().x, BodyVelocity().x); last = Place().x; continue; }
    ++frames; air += !IsGrounded();
    low = std::min(low, Place().y); high = std::max(high, Place().y); z = std::max(z, std::abs(Place().z));
    minv = std::min(minv, BodyVelocity().x);
    float d = Place().x - last; last = Place().x; mind = std::min(mind, d); maxd = std::max(maxd, d);
  }
  printf("air %d/%d y %g..%g z %g minv %g step %g..%g\n", air, frames, low, high, z, minv, mind, maxd);
  stick.position = {};
  for (int i = 0; i < 15; ++i) { Frame(); printf("stop %.3f\n", BodyVelocity().x); }
  Jump();
  float top = 0; int n = 0, up = 0;
  // The character may still count as grounded just after the jump, so landing is looked for from
  // frame 5 on; 200 frames end the loop in any case.
  do { Frame(); ++n; if (Place().y > top) { top = Place().y; up = n; } } while ((!IsGrounded() || n < 5) && n < 200);
  printf("jump top %g up %d frames %d\n", top, up, n);
}

TEST_F(MovementTest, Walls) {
  AddBlocks({-10, -1, -10}, {10, 0, 10});
  for (int y = 0; y < 6; ++y) for (int z = -10; z < 10; ++z) AddBlocks({3, float(y), float(z)}, {4, float(y + 1), float(z + 1)});
  Begin({0, 0, -5});
  // Normalized, the push is about 0.707 into the wall and 0.707 along it.
  stick.position = Engine::Vector2(1, 1).Normalized();
  for (int i = 0; i < 120; ++i) { Frame(); if (i % 5 == 0) printf("%d p %.3f %.3f %.3f v %.3f %.3f %.3f g %d\n", i, Place().x, Place().y, Place().z, BodyVelocity().x, BodyVelocity().y, BodyVelocity().z, IsGrounded()); }
  stick.position = {1, 0};
  Play(0.5f);
  Jump();
  float top = 0; int n = 0;
  do { Frame(); ++n; top = std::max(top, Place().y); } while ((!IsGrounded() || n < 5) && n < 200);
  printf("jump at wall top %g frames %d\n", top, n);
}

}  // namespace
}  // namespace Kelbo
