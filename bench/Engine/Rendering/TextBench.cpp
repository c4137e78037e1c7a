#include <benchmark/benchmark.h>

#include "Engine/Core/App.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Rendering/TextLayout.h"

namespace Engine {
namespace {

constexpr std::string_view Latin =
    "Stay away from the ghosts until the sun comes up. Größere Geister schlafen länger; 12 magic "
    "lights blow them away!\n";

std::string Paragraphs() {
  std::string text;
  for (int i = 0; i < 10; ++i) text += Latin;
  return text;
}

// Plain letters must not pay for the scripts that have to be shaped.
void LayOutLatin(benchmark::State& state) {
  App app;
  const std::string text = Paragraphs();
  for (auto _ : state) benchmark::DoNotOptimize(TextLayout(text, 16, {.width = 300}));
}
BENCHMARK(LayOutLatin)->Unit(benchmark::kMicrosecond);

// Names over players' heads are laid out anew in each frame.
void LayOutStillArabic(benchmark::State& state) {
  App app;
  for (auto _ : state) benchmark::DoNotOptimize(TextLayout("القائد سمير", 16));
}
BENCHMARK(LayOutStillArabic)->Unit(benchmark::kMicrosecond);

void DrawLatin(benchmark::State& state) {
  App app;
  const TextLayout layout(Paragraphs(), 16, {.width = 300});
  QuadBatch batch;
  for (auto _ : state) {
    batch.Begin({});
    batch.AddText(layout, {0, 700}, Color::Black);
  }
}
BENCHMARK(DrawLatin)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
