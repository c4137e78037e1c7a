#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "tests/RuleSystem/RuleRunner.h"

// A steady frame allocates nothing; the benchmarks show whether that is so.
static size_t allocations = 0;
[[gnu::noinline]] void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace Kelbo {
namespace {

// Tokens that one run of the page evaluates, as players wrote them.
void RunPage(benchmark::State& state, RuleRunner& runner, const std::shared_ptr<Rule>& rule, double tokens) {
  InstanceRule& instance = runner.Place(rule);
  for (auto _ : state) {
    runner.app.clock.Advance(0.01f);
    instance.RunPages(runner.evaluator, runner.log.get());
  }
  if (!runner.log->Items().empty()) state.SkipWithError(runner.log->Items()[0]->Details().c_str());
  state.counters["tokens"] = benchmark::Counter(tokens, benchmark::Counter::kIsIterationInvariantRate);
}

// The three programs that bench/RuleSystem/interpreter.py runs too.
void CountingLoop(benchmark::State& state) {
  RuleRunner runner;
  RunPage(state, runner, runner.NewRule("set i 0 \n while i < 100000 \n set i i + 1 \n end"), 100000 * 13);
}

void NestedLoop(benchmark::State& state) {
  RuleRunner runner;
  auto rule = runner.NewRule(
      "set sum 0 \n set i 0 \n while i < 300 \n set j 0 \n while j < 300 \n if i < j \n set sum sum + i * 2 "
      "\n"
      "else \n set sum sum - 1 \n end \n set j j + 1 \n end \n set i i + 1 \n end");
  RunPage(state, runner, rule, 300 * 300 * 25);
}

void Calls(benchmark::State& state) {
  RuleRunner runner;
  auto rule = runner.NewRule("set i 0 \n while i < 30000 \n set i i + call:one \n end");
  runner.AddCallable(*rule, "one", "set x 3 \n return x - 2");
  RunPage(state, runner, rule, 30000 * 23);
}

void FiveThousandInstances(benchmark::State& state) {
  RuleRunner runner;
  auto rule = runner.NewRule(
      "set speed 3 \n set angle 45 \n set x speed * 2 + 1 \n set y speed * 3 - 1 \n if x < y and true \n"
      "set speed speed + 1 \n end \n set z x + y * speed \n if z > 1000 \n set z 0 \n end \n z * 2 \n set w "
      "#7 + 1 \n true once");
  InstanceRule& first = runner.Place(rule);
  auto entity = first.GetInstance().GetEntity().shared_from_this();
  const auto& propertyState = *first.GetInstance().GetEntity().Properties()[0];
  for (int i = 1; i < 5000; ++i) {
    auto& instance = runner.app.scenes.Active().Create("Crate").AddComponent<Instance>();
    instance.Initialize({"crate", "", "Crate", {}, {}, Engine::Vector3::One, true},
                        std::static_pointer_cast<Entity>(entity));
    rule->Apply(instance, propertyState);
    runner.placed.push_back(instance.GetProperty<InstanceRule>());
  }
  auto frame = [&] {
    runner.app.clock.Advance(0.01f);
    for (const auto& placed : runner.placed) placed->RunPages(runner.evaluator, runner.log.get());
  };
  frame();
  const size_t before = allocations;
  for (auto _ : state) frame();
  state.counters["allocations"] = double(allocations - before);
}

BENCHMARK(CountingLoop)->Unit(benchmark::kMicrosecond);
BENCHMARK(NestedLoop)->Unit(benchmark::kMicrosecond);
BENCHMARK(Calls)->Unit(benchmark::kMicrosecond);
BENCHMARK(FiveThousandInstances)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo
