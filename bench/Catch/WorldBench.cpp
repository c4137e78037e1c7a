#include <benchmark/benchmark.h>

#include <atomic>

#include "tests/Catch/BusyWorld.h"

extern std::atomic<int64_t> allocations;

namespace Kelbo {
namespace {

void FrameOfTheCatchWorld(benchmark::State& state) {
  BusyWorld game(int(state.range(0)), int(state.range(1)));
  const CatchGun& gun = *game.Player().gun;
  const int64_t before = allocations;
  size_t hooks = 0;
  for (auto _ : state) {
    game.app.RunFrame();
    hooks = std::max(hooks, gun.activeHooks().size());
  }
  state.counters["allocations"] = double(allocations - before) / double(state.iterations());
  state.counters["hooks"] = double(hooks);
}
BENCHMARK(FrameOfTheCatchWorld)
    ->Args({0, 0})
    ->Args({0, 40})
    ->Args({150, 40})
    ->Iterations(600)
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kelbo
