#include <benchmark/benchmark.h>

#include "Content/CustomSprite.h"
#include "EditorUI/Creators/GridPainter.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Rendering/Texture.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"

namespace Kelbo {
namespace {

void CutSheet(benchmark::State& state) {
  CustomSpriteData data;
  data.frameCount = 64;
  const CustomSprite sprite(data, std::make_shared<Engine::Texture>(512, 512));
  for (auto _ : state)
    for (int frame = 0; frame < data.frameCount; ++frame) benchmark::DoNotOptimize(sprite.GetFrame(frame));
}
BENCHMARK(CutSheet)->Unit(benchmark::kMillisecond);

// All of the canvas, with the step for going back.
void FillCanvas(benchmark::State& state) {
  Engine::App app;
  AddPlatform(app, true);
  StartRuntime(app);
  Scenes::DeclareAll(app);
  app.scenes.Load(Scenes::SpriteCreator).Detach();
  app.RunFrames(5);
  auto& painter = *app.scenes.FindFirst<GridPainter>();
  painter.SelectMode(PaintMode::Fill);
  Engine::Pointer finger;
  finger.position = Engine::RectTransform::Of(painter.Object())->ScreenCenter();
  for (auto _ : state) {
    state.PauseTiming();
    painter.ClearAndSetSize(256);
    state.ResumeTiming();
    painter.OnPointerDown(finger);
  }
  if (painter.GetColorAt({0, 0}).a == 0) state.SkipWithError("Nothing was filled.");
}
BENCHMARK(FillCanvas)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Kelbo
