#include <benchmark/benchmark.h>

#include <atomic>

#include "Catch/GameEffects/GameEffectManager.h"
#include "Catch/Player/CatchGun.h"
#include "tests/Catch/WorldGame.h"

extern std::atomic<int64_t> allocations;

namespace Kelbo {
namespace {

// A full world around a player with six hooks out.
struct BusyWorld : WorldGame {
  explicit BusyWorld(int creatures) {
    auto& effects = *GameEffectManager::Instance();
    effects.AddEffect(GameEffect::NumHooks, "bench", 6, 0);
    effects.AddEffect(GameEffect::CapacityAdditive, "bench", 1000, 0);
    effects.AddEffect(GameEffect::DamageBoost, "bench", 0.001f, 0);
    effects.AddEffect(GameEffect::MaxHP, "bench", 1e6f, 0);
    Player().OnSpawn({});
    Engine::Random random(5);
    const char* kinds[] = {"slime", "bee", "bird", "ghost"};
    for (int i = 0; i < creatures; ++i)
      Spawn(kinds[i % 4], {random.Range(-9.0f, 9.0f), random.Range(-7.0f, 7.0f), 0});
    Pass(2);
  }
};

void FrameOfTheCatchWorld(benchmark::State& state) {
  BusyWorld game(int(state.range(0)));
  const int64_t before = allocations;
  size_t hooks = 0;
  for (auto _ : state) {
    game.app.RunFrame();
    hooks = std::max(hooks, game.Player().gun->activeHooks().size());
  }
  state.counters["allocations"] = double(allocations - before) / double(state.iterations());
  state.counters["hooks"] = double(hooks);
}
BENCHMARK(FrameOfTheCatchWorld)->Arg(0)->Arg(150)->Iterations(600)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kelbo
