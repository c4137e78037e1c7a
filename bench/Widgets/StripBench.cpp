#include <benchmark/benchmark.h>

#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneManager.h"
#include "Widgets/StripItems.h"
#include "Widgets/ToggleStrip.h"

namespace Kelbo {
namespace {

// A palette as large as they come.
struct Palette {
  Engine::App app;
  ToggleStrip* strip;
  std::vector<std::shared_ptr<ToggleData>> items;

  Palette() {
    Engine::RenderWorld::Get().screenSize = {390, 844};
    const Engine::Ui screen = Engine::Ui::Screen(app.scenes.Active(), "Screen");
    strip = &ToggleStrip::AddTo(screen.AddColumn(), StripItems::Tile({.longPress = true}));
    const auto picture = std::make_shared<Engine::Sprite>(std::make_shared<Engine::Texture>(64, 64));
    for (int i = 0; i < 200; ++i)
      items.push_back(std::make_shared<ToggleData>("Thing " + std::to_string(i), picture));
    strip->Init(items);
    app.RunFrames(3);
  }
};

void FillStrip(benchmark::State& state) {
  Palette palette;
  for (auto _ : state) {
    palette.strip->Init(palette.items);
    state.PauseTiming();
    palette.app.RunFrame();
    state.ResumeTiming();
  }
}
BENCHMARK(FillStrip)->Unit(benchmark::kMillisecond);

void RunUnchangedScreen(benchmark::State& state) {
  Palette palette;
  for (auto _ : state) palette.app.RunFrame();
}
BENCHMARK(RunUnchangedScreen)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Kelbo
