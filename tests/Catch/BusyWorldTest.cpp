#include <gtest/gtest.h>

#include "tests/Catch/BusyWorld.h"

// Only a build with sanitizers has it.
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*allocated)(const volatile void*,
                                                                                         size_t),
                                                                       void (*freed)(const volatile void*));

namespace Kelbo {
namespace {

int64_t allocations = 0;

TEST(BusyWorldTest, NeedsFreshMemoryOnlyWhenSomethingHappens) {
  if (!__sanitizer_install_malloc_and_free_hooks) GTEST_SKIP();
  BusyWorld world(150, 40);
  __sanitizer_install_malloc_and_free_hooks([](const volatile void*, size_t) { ++allocations; },
                                            [](const volatile void*) {});
  constexpr int frames = 300;
  int quiet = 0;
  for (int i = 0; i < frames; ++i) {
    const int64_t before = allocations;
    world.app.RunFrame();
    if (allocations == before) ++quiet;
  }
  EXPECT_GT(quiet, frames / 2);
  EXPECT_LT(allocations, frames * 2);
}

}  // namespace
}  // namespace Kelbo
