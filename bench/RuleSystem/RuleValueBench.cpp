#include <benchmark/benchmark.h>

#include "RuleSystem/RuleValue.h"

namespace Kelbo {
namespace {

class Thing : public Engine::Asset {};

// What a stack machine does all the time: push copies, pop them.
void CopyAndDrop(benchmark::State& state, const RuleValue& literal) {
  std::vector<RuleValue> stack;
  stack.reserve(1000);
  for (auto _ : state) {
    for (int i = 0; i < 1000; ++i) stack.push_back(literal);
    benchmark::DoNotOptimize(stack.data());
    stack.clear();
  }
  state.SetItemsProcessed(state.iterations() * 1000);
}

void CopyNumbers(benchmark::State& state) { CopyAndDrop(state, 3); }
void CopyTexts(benchmark::State& state) { CopyAndDrop(state, RuleValue::Create(std::string("a text"))); }
void CopyReferences(benchmark::State& state) {
  const auto thing = std::make_shared<Thing>();
  CopyAndDrop(state, Engine::Ref<Thing>(thing.get()));
}
BENCHMARK(CopyNumbers);
BENCHMARK(CopyTexts);
BENCHMARK(CopyReferences);

}  // namespace
}  // namespace Kelbo
