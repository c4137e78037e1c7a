#include "Main/Program.h"

#include "App/Home/Home.h"
#include "Database/CloudInitializer.h"
#include "Database/CurrentGame.h"
#include "Database/StartCloud.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "Engine/Core/Paths.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/FrameLoop.h"
#include "Main/LaunchProfile.h"
#include "Main/Notice.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"
#include "Scenes/Catch/Scenes.h"
#include "Services/SecretFile.h"
#include "Services/ServiceHost.h"
#include "Widgets/RegisterWidgets.h"

namespace Kelbo {
namespace {

constexpr float frameSeconds = 1.0f / 60;

// What the player's device is called where several players share the services. Of copies that
// start together for the first time, only one gives the name.
std::string NameOfDevice(const std::string& player) {
  using Engine::Files;
  const std::string file = player + "/device", mine = file + "-" + Engine::NewGuid();
  const std::string known = Services::ReadSecret(file);
  if (!known.empty()) return known;
  if (Files::Exists(file)) Files::Delete(file);  // a damaged one
  Services::WriteSecret(mine, Engine::NewGuid());
  std::error_code fault;
  std::filesystem::create_hard_link(mine, file, fault);
  if (fault && !Files::Exists(file)) Files::Move(mine, file);  // not every disk knows links
  Files::Delete(mine);
  return Services::ReadSecret(file);
}

// What a crash or a bad disk left behind.
void TidyUp(Engine::App& app, const std::string& cloud, bool isHeadless) {
  // In a cloud folder that several share others may keep things of their own.
  Engine::Files::DeleteUnfinished(app.options.dataFolder.string());
  if (!Services::ServiceHost::RescueData(cloud)) return;
  const std::string text =
      "Some stored games or accounts were damaged. What could be read is still here; the damaged files are "
      "kept in " +
      cloud + ".";
  Engine::Log::Error(text);
  if (!isHeadless) ShowNotice(app, text);
}

void StartServices(Engine::App& app, const CommandLine& line) {
  const std::string player = app.options.dataFolder.string(), own = player + "/cloud";
  const std::string cloud = line.cloud.empty() ? own : line.cloud.string();
  Engine::Files::RequireWritableFolder(cloud);
  TidyUp(app, cloud, line.headless);
  std::error_code isMissing;
  const bool isOwn = std::filesystem::equivalent(own, cloud, isMissing);
  StartCloud(app, cloud, isOwn ? line.profile : line.profile + "-" + NameOfDevice(player));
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
  StartServices(app, line);
  Scenes::DeclareAll(app);
  // It brings its own look.
  if (line.profile == "catching") Scenes::DeclareCatch(app);
  OpenFirstScene(app, line);
  if (!line.shared.empty()) OpenSharedAtHome(line.shared).Detach();

  FrameLoop loop(app, line.fixedStep);
  for (int frame = 1; !app.IsQuitting() && (line.frames == 0 || frame <= line.frames); ++frame) {
    loop.RunFrame();
    if (profile.needsCloud) RequireCloud(app);
  }
  app.preferences.Flush();
  if (!line.screenshot.empty()) Engine::SaveScreenshot(line.screenshot.string());
}

}  // namespace Kelbo
