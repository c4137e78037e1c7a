#include <benchmark/benchmark.h>
#include <sched.h>

#include <chrono>
#include <cstdlib>
#include <ctime>

#include "Database/CurrentGame.h"
#include "Database/StartCloud.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Build.h"
#include "Engine/Interface/Icon.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/TextField.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Scenes.h"
#include "Main/FrameLoop.h"
#include "Main/LaunchProfile.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"
#include "Widgets/RegisterWidgets.h"
#include "Widgets/UIAnimator.h"

namespace Kelbo {
namespace {

constexpr auto StarGarden = "6f1d2c1e-7f1b-4f7e-9a53-0d6f6b1c9a01";
constexpr auto GhostNight = "3b8e7a52-94d1-4c0d-bf1a-7d5e90c46a02";
constexpr auto HedgeMaze = "d3c5a0e6-2b7f-4f19-8c64-1a9e57d0b804";

struct Screen {
  const char* name;
  const char* scene;  // "": as the program starts
  const char* game = "";
  // The buttons that lead there, by text or icon.
  std::vector<const char*> way = {};
  bool types = false;       // into a field above it
  const char* pulses = "";  // the button with this text
  bool isNewPlayer = false;
  int cores = 0;  // as on a smaller machine; 0: all
};

// While it lives, what is started has so many cores, and so has the software renderer.
class FewerCores {
 public:
  explicit FewerCores(int count) {
    sched_getaffinity(0, sizeof _all, &_all);
    if (count == 0) return;
    cpu_set_t few;
    CPU_ZERO(&few);
    for (int core = 0; CPU_COUNT(&few) < count && core < CPU_SETSIZE; ++core)
      if (CPU_ISSET(core, &_all)) CPU_SET(core, &few);
    sched_setaffinity(0, sizeof few, &few);
    setenv("LP_NUM_THREADS", std::to_string(count).c_str(), 1);
  }
  FewerCores(const FewerCores&) = delete;
  ~FewerCores() {
    sched_setaffinity(0, sizeof _all, &_all);
    unsetenv("LP_NUM_THREADS");
  }

 private:
  cpu_set_t _all;
};

// What bears this text or is this icon.
Engine::SceneObject& Find(Engine::App& app, std::string_view name) {
  Engine::SceneObject* found = nullptr;
  for (auto* label : app.scenes.FindAll<Engine::Label>())
    if (label->Text() == name) found = &label->Object();
  for (auto* icon : app.scenes.FindAll<Engine::Icon>())
    if (!found && icon->Name() == name) found = &icon->Object();
  if (!found) throw Engine::MissingObjectError("There is nothing to tap named " + std::string(name));
  return *found;
}

void Tap(Engine::App& app, std::string_view name) {
  const Engine::Vector2 place = Engine::RectTransform::Of(Find(app, name))->ScreenCenter();
  Engine::ScriptedInput(app.System<Engine::Input>()).Tap(place).Finish();
  app.RunFrames(90);
}

void Pulse(Engine::SceneObject& button) {
  button.AddComponentWith<UIAnimator>([&](UIAnimator& animator) {
    const auto pulse = std::make_shared<UIAnimations::Pulse>();
    pulse->loopCount = -1;
    pulse->loopType = Engine::LoopMode::PingPong;
    animator.element = Engine::RectTransform::Of(button);
    animator.animation = pulse;
    animator.playWhenEnabled = true;
  });
}

double ProcessorSeconds() {
  timespec time;
  clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

// What all threads together take while nobody touches a window of 1280 x 720: "core" is
// the share of one processor core, "drawn" how many frames a second had something new. Of
// games that run, that is how smooth they are.
void RestOn(benchmark::State& state, const Screen& screen) try {
  const FewerCores cores(screen.cores);
  const Engine::TemporaryFolder folder;
  Engine::App app({.dataFolder = folder.path, .randomSeed = 1});
  // Until the screen is there.
  app.scheduler.waitsForResults = true;
  app.scenes.SetBuildIndices(LaunchProfile::Named("creator").scenes);
  AddPlatform(app, false);
  RegisterWidgets(app.assets);
  StartRuntime(app);
  StartCloud(app, (folder.path / "cloud").string(), "creator");
  Scenes::DeclareAll(app);
  if (!screen.isNewPlayer) app.preferences.SetInt("intro_seen", 1);
  if (*screen.game) app.assets.Get<CurrentGame>()->Open({screen.game, "public"});
  (*screen.scene ? app.scenes.Load(screen.scene) : app.scenes.Load(0)).Detach();
  app.RunFrames(240);
  for (const char* button : screen.way) Tap(app, button);
  if (screen.types) {
    const Engine::Ui over = Engine::Ui::Screen(app.scenes.Active(), "Typing", 9);
    Engine::TextField& field = over.AddInput("Your name");
    Engine::Ui(field).Size(300, 48).At({0.5f, 0.9f});
    app.RunFrame();
    field.Focus();
  }
  if (*screen.pulses) Pulse(*Find(app, screen.pulses).Parent());
  if (const char* pictures = std::getenv("KELBO_SCREENSHOTS"))
    Engine::SaveScreenshot(std::string(pictures) + "/still-" + screen.name + ".png");

  app.scheduler.waitsForResults = false;
  FrameLoop loop(app, false);
  const auto run = [&](float seconds) {
    int drawn = 0;
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<float>(seconds);
    while (std::chrono::steady_clock::now() < end) {
      loop.RunFrame();
      drawn += app.System<Engine::Renderer>().StillFrames() == 0;
    }
    return float(drawn) / seconds;
  };
  constexpr float Settling = 4, Seconds = 10;
  run(Settling);
  for (auto _ : state) {
    const double start = ProcessorSeconds();
    const auto frames = app.clock.FrameCount();
    state.counters["drawn"] = run(Seconds);
    state.counters["frames"] = double(app.clock.FrameCount() - frames) / Seconds;
    state.counters["core"] = (ProcessorSeconds() - start) / Seconds;
    state.SetIterationTime(ProcessorSeconds() - start);
  }
} catch (const std::exception& error) {
  state.SkipWithError(error.what());
}

const int registered = [] {
  for (const Screen& screen : std::vector<Screen>{
           {.name = "Greeting", .scene = "", .isNewPlayer = true},
           {.name = "Home", .scene = ""},
           {.name = "Profile", .scene = "", .way = {"Me"}},
           {.name = "Map", .scene = "", .way = {"Map"}},
           {.name = "Editor", .scene = Scenes::Edit, .game = StarGarden},
           {.name = "RuleEditor",
           .scene = Scenes::Edit,
           .game = StarGarden,
           .way = {"Things", "trophy", "Add", "My own rules", "New rule", "Write the rule"}},
           {.name = "Workshop", .scene = Scenes::BlockCreator},
           {.name = "PausedGame", .scene = Scenes::PlayLevel, .game = StarGarden, .way = {"pause"}},
           {.name = "GhostNightOnFourCores", .scene = Scenes::PlayLevel, .game = GhostNight, .cores = 4},
           {.name = "StarGardenOnFourCores", .scene = Scenes::PlayLevel, .game = StarGarden, .cores = 4},
           {.name = "HedgeMazeOnFourCores", .scene = Scenes::PlayLevel, .game = HedgeMaze, .cores = 4},
           {.name = "GhostNightOnTwoCores", .scene = Scenes::PlayLevel, .game = GhostNight, .cores = 2},
           {.name = "StarGardenOnTwoCores", .scene = Scenes::PlayLevel, .game = StarGarden, .cores = 2},
           {.name = "HedgeMazeOnTwoCores", .scene = Scenes::PlayLevel, .game = HedgeMaze, .cores = 2},
           {.name = "Gallery", .scene = Scenes::Gallery},
           {.name = "PulsingButton", .scene = "", .pulses = "Next", .isNewPlayer = true},
           {.name = "TextCursor", .scene = "", .types = true, .isNewPlayer = true}})
    benchmark::RegisterBenchmark(screen.name, RestOn, screen)
        ->Iterations(1)
        ->UseManualTime()
        ->Unit(benchmark::kMillisecond);
  return 0;
}();

}  // namespace
}  // namespace Kelbo
