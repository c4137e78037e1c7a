#include <benchmark/benchmark.h>

#include <atomic>

#include "bench/Runtime/Movers.h"
#include "tests/Runtime/PlayGame.h"

// Counted in a file of its own, so that no call to it is inlined.
extern std::atomic<int64_t> allocations;

namespace Kelbo {
namespace {

// So many instances with four properties and a rule, and nothing else.
struct Crowd : PlayGame {
  explicit Crowd(int size) {
    auto entity = AddEntity<>("Mover");
    entity->RemoveProperty(*script);
    AddMovers<0, 1, 2, 3>(app.assets, *entity);
    AddRule(*entity, R"(
      set i 0
      while i < 3
        set i i + 1
      end
      if i > 5
        report i
      end
    )");
    World& world = *play.rooms->CurrentWorld();
    world.RemoveInstances(*coin);
    for (int i = 0; i < size; ++i)
      world.AddOrUpdateInfo(GetStage().CreateInstance(entity, Engine::Vector3(float(i), 0, 0)));
    GetStage().Clear();
    app.RunFrame();
  }
};

void FrameOf2000RunningInstances(benchmark::State& state) {
  Crowd crowd(2000);
  crowd.Start();
  crowd.app.RunFrames(3);
  const int64_t before = allocations;
  for (auto _ : state) crowd.app.RunFrame();
  state.counters["allocations per frame"] =
      benchmark::Counter(double(allocations - before), benchmark::Counter::kAvgIterations);
}
BENCHMARK(FrameOf2000RunningInstances)->Unit(benchmark::kMillisecond);

void ChainOf1000Spawns(benchmark::State& state) {
  PlayGame play;
  play.play.rooms->CurrentWorld()->RemoveInstances(*play.coin);
  int left = 0;
  const Behaviour spawn = [&](Instance&, Game& run) {
    if (left-- > 0) run.Spawn(play.coin, {});
  };
  behaviours.onUpdate = {{"Hero", spawn}, {"Coin", spawn}};
  play.Start();
  for (auto _ : state) {
    left = 999;
    play.app.RunFrame();
    state.PauseTiming();
    left = 0;
    for (const auto& instance : Stage::InstanceList(play.GetStage().GetInstances(*play.coin)))
      play.GetStage().Destroy(*instance);
    play.app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(ChainOf1000Spawns)->Unit(benchmark::kMillisecond);

void StartWith1000Instances(benchmark::State& state) {
  Crowd crowd(1000);
  for (auto _ : state) {
    crowd.Start();
    state.PauseTiming();
    crowd.Controller().Stop();
    crowd.app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(StartWith1000Instances)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo
