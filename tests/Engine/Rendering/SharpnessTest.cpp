/*
 * Feeds Sharpness with made-up frame times and checks the scale it settles on, with no real
 * drawing or clock. A simulated frame asks for the scale, reports that things move, then hands its
 * cost to Judge, which may change the scale for the next frame. The tests cover steady machines,
 * single long frames, changing loads and pictures that stop moving.
 */
#include <gtest/gtest.h>

#include "Engine/Rendering/Sharpness.h"

namespace Engine {
namespace {

// A machine on which a frame takes some milliseconds, and some for all pixels.
struct Machine {
  Sharpness sharpness;
  float fixed, pixels;
  int frame = 0, changes = 0;

  float Draw(float extra = 0) {
    const float scale = sharpness.Scale();
    sharpness.ComesToRest(true);
    // No two frames are alike.
    const float noise = float(++frame * 7919 % 100) * 0.02f;
    // Milliseconds become seconds here. The pixel cost goes with the square of the scale, so 40 ms
    // at scale 1 are 10 ms at 0.5; the noise adds 0 to 1.98 ms.
    sharpness.Judge((fixed + pixels * scale * scale + noise + extra) / 1000);
    changes += sharpness.Scale() != scale;
    return scale;
  }
  float Run(int frames) {
    for (int i = 0; i < frames; ++i) Draw();
    return sharpness.Scale();
  }
};

TEST(SharpnessTest, DrawsAsManyPixelsAsTheTimeAllows) {
  struct Case {
    const char* machine;
    float fixed, pixels, low, high;
  };
  for (const auto& [name, fixed, pixels, low, high] :
       std::vector<Case>{{"eight cores", 3, 8, 1, 1},
                         {"a small world", 1, 5, 1, 1},
                         {"four cores", 4, 22, 0.55f, 0.75f},
                         {"two cores", 5, 40, 0, 0.5f},
                         {"heavy rules", 20, 5, 0, 0.5f},
                         {"slow memory", 0, 19, 0.55f, 0.75f}}) {
    Machine machine{{}, fixed, pixels};
    const float scale = machine.Run(60);
    EXPECT_GE(scale, low) << name;
    EXPECT_LE(scale, high) << name;
    // The first 60 frames may look for the right scale, so their changes don't count as flicker.
    machine.changes = 0;
    machine.Run(3600);
    EXPECT_LE(machine.changes, 6) << name << " flickers";
    machine.changes = 0;
    machine.Run(3600);
    EXPECT_LE(machine.changes, 4) << name << " flickers";
  }
}

TEST(SharpnessTest, OneLongFrameCostsNoPixels) {
  Machine machine{{}, 3, 8};
  for (int second = 0; second < 20; ++second) {
    machine.Draw(800);
    EXPECT_EQ(machine.Run(30), 1);
  }
}

TEST(SharpnessTest, GoesDownQuicklyAndUpSlowly) {
  Machine machine{{}, 3, 8};
  machine.Run(60);
  machine.pixels = 30;  // many things come
  EXPECT_LT(machine.Run(30), 0.75f);
  machine.pixels = 8;  // and go
  EXPECT_LT(machine.Run(60), 0.75f);
  EXPECT_EQ(machine.Run(900), 1);
}

TEST(SharpnessTest, WhatRestsIsDrawnOnceMoreWithAllPixels) {
  Machine machine{{}, 5, 40};
  ASSERT_LE(machine.Run(60), 0.5f);
  Sharpness& sharpness = machine.sharpness;
  int redrawn = 0;
  // The bool adds 1, so the sum shows that 60 still frames ask for one redraw.
  for (int i = 0; i < 60; ++i) redrawn += sharpness.ComesToRest(false);
  EXPECT_EQ(redrawn, 1);
  EXPECT_EQ(sharpness.Scale(), 1);
  // Things that move now and then don't flicker.
  for (int i = 0; i < 60; ++i) {
    // Two moving frames in 20 are too few to leave the full scale.
    EXPECT_FALSE(sharpness.ComesToRest(i % 20 < 2));
    EXPECT_EQ(sharpness.Scale(), 1);
  }
  // What goes on moving has its pace at once.
  machine.Run(4);
  EXPECT_LE(sharpness.Scale(), 0.5f);
}

}  // namespace
}  // namespace Engine
