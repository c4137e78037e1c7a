/*
 * Runs a world of 150 creatures and 40 buildings frame by frame and measures what it costs and how
 * it sounds. One test counts allocations through sanitizer hooks, the other adds up the samples
 * that the audio renders.
 */
#include <gtest/gtest.h>

#include "Engine/Audio/Audio.h"
#include "tests/Catch/BusyWorld.h"

// Only a build with sanitizers has it.
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*allocated)(const volatile void*,
                                                                                         size_t),
                                                                       void (*freed)(const volatile void*));

namespace Kelbo {
namespace {

int64_t allocations = 0;

TEST(BusyWorldTest, NeedsFreshMemoryOnlyWhenSomethingHappens) {
  // The weak symbol is null where no sanitizer is linked in, so it has to be tested before it is
  // called.
  if (!__sanitizer_install_malloc_and_free_hooks) GTEST_SKIP();
  BusyWorld world(150, 40);
  // Installed after the world is built, so that building it does not count.
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocations; },
                                            [](const volatile void*) {});
  constexpr int frames = 300;
  int quiet = 0;
  for (int i = 0; i < frames; ++i) {
    const int64_t before = allocations;
    world.app.RunFrame();
    if (allocations == before) ++quiet;
  }
  // More than 150 of the 300 frames must allocate nothing, and all together may allocate fewer
  // than 600 times.
  EXPECT_GT(quiet, frames / 2);
  EXPECT_LT(allocations, frames * 2);
}

TEST(BusyWorldTest, IsHeardWithoutBending) {
  BusyWorld world(150, 40);
  auto& audio = Engine::Audio::Current();
  // What began before anybody listened would now begin all at once.
  for (int i = 0; i < 120; ++i) {
    world.app.RunFrame();
    audio.Render(1 / 60.0f);
  }
  float peak = 0;
  double power = 0;
  int bent = 0;  // samples that are too loud to stay as they are
  constexpr int frames = 600;
  for (int i = 0; i < frames; ++i) {
    world.app.RunFrame();
    for (float sample : audio.Render(1 / 60.0f)) {
      peak = std::max(peak, std::abs(sample));
      bent += std::abs(sample) > 0.9f;
      // A mean square, with 1600 samples counted for each render; the floor of 1e-6 below is -60
      // decibels.
      power += double(sample) * sample / (frames * 1600);
    }
  }
  RecordProperty("peak", std::to_string(peak));
  RecordProperty("decibels", std::to_string(10 * std::log10(power)));
  EXPECT_LT(bent, frames / 10) << "more than one in ten thousand is heard";
  EXPECT_GT(power, 1e-6) << "it is silent";
}

}  // namespace
}  // namespace Kelbo
