#include <benchmark/benchmark.h>

#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Rendering/QuadBatch.h"
#include "Engine/Scene/SceneManager.h"

namespace Engine {
namespace {

// 1,000 elements: a list of rows with a picture, two texts and a button.
void FillList(const Ui& list) {
  for (int i = 0; i < 166; ++i) {
    Ui row = list.AddRow();
    row.AddIcon("user");
    row.AddText("Player " + std::to_string(i));
    row.AddSmallText("Plays since last summer");
    row.AddButton("Follow");
  }
}

void LayOutFromNothing(benchmark::State& state) {
  App app;
  for (auto _ : state) {
    state.PauseTiming();
    Ui screen = Ui::Screen(app.scenes.Active(), "Screen");
    Ui list = screen.AddScrollColumn();
    FillList(list);
    state.ResumeTiming();
    app.frame.Run(FramePhase::Layout);
    state.PauseTiming();
    screen.Object().Destroy();
    app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(LayOutFromNothing)->Unit(benchmark::kMillisecond);

void BuildFromNothing(benchmark::State& state) {
  App app;
  for (auto _ : state) {
    Ui screen = Ui::Screen(app.scenes.Active(), "Screen");
    FillList(screen.AddScrollColumn());
    state.PauseTiming();
    screen.Object().Destroy();
    app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(BuildFromNothing)->Unit(benchmark::kMillisecond);

void FrameWithoutChange(benchmark::State& state) {
  App app;
  FillList(Ui::Screen(app.scenes.Active(), "Screen").AddScrollColumn());
  app.RunFrames(3);
  for (auto _ : state) app.RunFrame();
}
BENCHMARK(FrameWithoutChange)->Unit(benchmark::kMillisecond);

// What shows of the list, or all of it at once.
void Draw(benchmark::State& state) {
  App app;
  Ui screen = Ui::Screen(app.scenes.Active(), "Screen");
  FillList(state.range(0) ? screen.AddColumn() : screen.AddScrollColumn());
  app.RunFrames(3);
  QuadBatch batch;
  for (auto _ : state) {
    batch.Begin({});
    screen.Get<Canvas>().Draw(batch);
  }
}
BENCHMARK(Draw)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
