#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <ctime>

#include "Database/CurrentGame.h"
#include "Database/StartCloud.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/LaunchProfile.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"
#include "Scenes/Catch/Scenes.h"
#include "Widgets/RegisterWidgets.h"

namespace Kelbo {
namespace {

// Of all threads: the software renderer has one for each core. Unlike the time
// that passes, it hardly changes on a busy machine.
double ProcessorSeconds(clockid_t clock = CLOCK_PROCESS_CPUTIME_ID) {
  timespec time;
  clock_gettime(clock, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

struct Shown {
  const char* name;
  const char* profile;
  const char* scene;
  const char* game;  // "" where the scene needs none
};

// What drawing one frame of 1280 x 720 costs all processors together. 60 frames
// a second on 8 cores leave 133 ms, if all of them had nothing else to do. "main" is
// the main thread's part of it, and "update" what it does before it draws: nobody can
// share these, so together they have to stay well below 16 ms.
void DrawFrame(benchmark::State& state, const Shown& shown) {
  const Engine::TemporaryFolder folder;
  Engine::App app({.profile = shown.profile, .dataFolder = folder.path, .randomSeed = 1});
  app.scheduler.waitsForResults = true;
  app.scenes.SetBuildIndices(LaunchProfile::Named(shown.profile).scenes);
  AddPlatform(app, true);
  RegisterWidgets(app.assets);
  StartRuntime(app);
  StartCloud(app, (folder.path / "cloud").string(), shown.profile);
  Scenes::DeclareAll(app);
  Scenes::DeclareCatch(app);
  if (*shown.game) app.assets.Get<CurrentGame>()->Open({shown.game, "public"});
  app.scenes.Load(shown.scene).Detach();
  app.RunFrames(180);
  auto& renderer = app.System<Engine::Renderer>();
  if (!renderer.CanDraw()) return state.SkipWithError("OpenGL ES 3 is missing");
  // Sends textures and meshes, and compiles what the shaders need.
  for (int i = 0; i < 5; ++i) renderer.DrawFrame();
  double main = 0, update = 0;
  for (auto _ : state) {
    const double before = ProcessorSeconds(CLOCK_THREAD_CPUTIME_ID);
    app.RunFrame();
    glFinish();
    const double start = ProcessorSeconds(), mainStart = ProcessorSeconds(CLOCK_THREAD_CPUTIME_ID);
    renderer.DrawFrame();
    glFinish();
    state.SetIterationTime(ProcessorSeconds() - start);
    main += ProcessorSeconds(CLOCK_THREAD_CPUTIME_ID) - mainStart;
    update += mainStart - before;
  }
  using benchmark::Counter;
  state.counters["main"] = Counter(main * 1000, Counter::kAvgIterations);
  state.counters["update"] = Counter(update * 1000, Counter::kAvgIterations);
  if (const char* pictures = std::getenv("KELBO_SCREENSHOTS"))
    Engine::SaveScreenshot(std::string(pictures) + "/" + shown.name + ".png");
}

void Add(const Shown& shown) {
  benchmark::RegisterBenchmark(shown.name, DrawFrame, shown)
      ->Iterations(60)
      ->UseManualTime()
      ->Unit(benchmark::kMillisecond);
}

const int registered = [] {
  Add({"Home", "creator", Scenes::Title, ""});
  Add({"StarGarden", "creator", Scenes::PlayLevel, "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01"});
  Add({"CastleTown", "creator", Scenes::PlayLevel, "d2c70b5e-3a86-4f19-8e24-7b95c1f6e804"});
  Add({"LavaTower", "creator", Scenes::PlayLevel, "e8b1f4d7-6a3c-4d52-9e07-c2f5813a6b05"});
  Add({"GhostNight", "creator", Scenes::PlayLevel, "3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02"});
  Add({"SkyRoad", "creator", Scenes::PlayLevel, "a4f0c9f7-5f0f-4b56-8d0e-2f61a2b7c803"});
  Add({"Editor", "creator", Scenes::Edit, ""});
  Add({"Catch", "catching", Scenes::CatchLoader, ""});
  return 0;
}();

}  // namespace
}  // namespace Kelbo
