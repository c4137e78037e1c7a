#include "Main/Program.h"

#include <chrono>
#include <thread>

#include "App/Home/Home.h"
#include "Database/CloudInitializer.h"
#include "Database/StartCloud.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Paths.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Input/SdlInput.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Window.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/Device.h"
#include "Foundation/Scenes.h"
#include "Main/LaunchProfile.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"
#include "Scenes/CatchScenes.h"
#include "Services/ServiceHost.h"
#include "Widgets/RegisterWidgets.h"

namespace Kelbo {
namespace {

using std::chrono::steady_clock;
constexpr float frameSeconds = 1.0f / 60;

class FramePace {
 public:
  // Sleeps until the next frame is due and returns how long the last one took.
  float Await() {
    const int rate = Device::Get().targetFrameRate;
    const std::chrono::duration<float> length(rate > 0 ? 1.0f / float(rate) : frameSeconds);
    // Counted from when the last one was due, so that waking up late does not add up.
    _due = std::max(_due + std::chrono::duration_cast<steady_clock::duration>(length), steady_clock::now());
    std::this_thread::sleep_until(_due);
    const auto now = steady_clock::now();
    return std::chrono::duration<float>(now - std::exchange(_last, now)).count();
  }

 private:
  steady_clock::time_point _last = steady_clock::now();
  steady_clock::time_point _due = _last;
};

// What a crash or a bad disk left behind.
void TidyUp(const Engine::AppOptions& options, const std::string& cloud, bool isHeadless) {
  Engine::Files::DeleteUnfinished(options.dataFolder.string());
  if (!Services::ServiceHost::RescueData(cloud)) return;
  const std::string text =
      "Some stored games or accounts were damaged. What could be read is still here; the damaged files are "
      "kept in " +
      cloud + ".";
  Engine::Log::Error(text);
  if (!isHeadless) Engine::Window::ShowMessage(text);
}

// Says whether the start led on to the game.
bool Boot(Engine::App& app, const std::string& firstScene) {
  app.scenes.Load(0);
  constexpr int aMinute = 3600;
  for (int frame = 0; frame < aMinute; ++frame) {
    app.RunFrame(frameSeconds);
    if (app.scenes.Active().Path() != firstScene) return true;
  }
  return false;
}

void OpenFirstScene(Engine::App& app, const CommandLine& line) {
  std::string scene = line.scene;
  if (!line.game.empty()) {
    app.assets.Get<CurrentGame>()->Open({line.game, "public"});
    if (scene.empty()) scene = Scenes::PlayLevel;
  }
  const LaunchProfile& profile = LaunchProfile::Named(line.profile);
  if (!scene.empty() && profile.NeedsStart(scene) && !Boot(app, profile.scenes[0])) return;
  auto load = scene.empty() ? app.scenes.Load(0) : app.scenes.Load(scene);
  app.RunFrame(frameSeconds);
  load.Result();
}

// Without its documents such an app would stay in its boot scene for ever.
void RequireCloud(Engine::App& app) {
  const Engine::Task<>& check = app.System<CloudInitializer>().checkAndFixTask;
  if (check.IsSet() && check.IsDone()) check.Result();
}

}  // namespace

void RunProgram(const CommandLine& line) {
  Engine::AppOptions options;
  options.profile = line.profile;
  options.dataFolder = Engine::Paths::PlayerFolder(line.data.string());
  Engine::Files::RequireWritableFolder(options.dataFolder.string());
  if (line.fixedStep) options.randomSeed = 1;
  Engine::App app(options);
  app.scheduler.waitsForResults = line.fixedStep;
  const LaunchProfile& profile = LaunchProfile::Named(line.profile);
  app.scenes.SetBuildIndices(profile.scenes);
  AddPlatform(app, line.headless);
  RegisterWidgets(app.assets);
  StartRuntime(app);
  const std::string cloud = (app.options.dataFolder / "cloud").string();
  TidyUp(app.options, cloud, line.headless);
  StartCloud(app, cloud, line.profile);
  Scenes::DeclareAll(app);
  // It brings its own look.
  if (line.profile == "catching") Scenes::DeclareCatch(app);
  OpenFirstScene(app, line);
  if (!line.shared.empty()) OpenSharedAtHome(line.shared).Detach();

  auto& renderer = app.System<Engine::Renderer>();
  auto* window = app.FindSystem<Engine::SdlInput>();
  FramePace pace;
  for (int frame = 1; !app.IsQuitting() && (line.frames == 0 || frame <= line.frames); ++frame) {
    if (window && !window->Poll()) app.Quit();
    renderer.drawEvery = Device::Get().renderFrameInterval;
    app.RunFrame(line.fixedStep ? frameSeconds : pace.Await());
    if (profile.needsCloud) RequireCloud(app);
  }
  app.preferences.Flush();
  if (!line.screenshot.empty()) Engine::SaveScreenshot(line.screenshot.string());
}

}  // namespace Kelbo
