#pragma once

#include <gtest/gtest.h>

#include <filesystem>

#include "App/Home/Home.h"
#include "Database/StartCloud.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Input/ScriptedInput.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/LaunchProfile.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"
#include "Services/ServiceHost.h"

namespace Kelbo {

// The whole program with a player's first or next start, and a finger.
class HomeApp {
 public:
  explicit HomeApp(const std::string& dataFolder) : HomeApp(dataFolder, dataFolder + "/cloud", "creator") {}
  // Another device of the same cloud.
  HomeApp(const std::string& dataFolder, const std::string& cloud, const std::string& device,
          bool isOffline = false, bool showsIntro = false)
      : app({.dataFolder = dataFolder, .randomSeed = 1}) {
    app.scheduler.waitsForResults = true;
    app.scenes.SetBuildIndices(LaunchProfile::Named("creator").scenes);
    AddPlatform(app, true);
    Engine::RenderWorld::Get().screenSize = {390, 844};
    StartRuntime(app);
    StartCloud(app, cloud, device);
    Cloud().SetOffline(isOffline);
    Scenes::DeclareAll(app);
    // Stands in until there is one.
    if (!app.scenes.IsDeclared(Scenes::Edit)) app.scenes.Declare(Scenes::Edit, [](Engine::Scene&) {});
    // Its own test looks at it.
    if (!showsIntro) app.preferences.SetInt("intro_seen", 1);
    app.scenes.Load(0).Detach();
    player = std::make_unique<Engine::ScriptedInput>(app.System<Engine::Input>());
    Run(0.6f);
  }

  void Run(float seconds) { app.RunFrames(int(seconds * 60)); }
  bool IsAt(const char* scene) { return app.scenes.Active().Path() == scene; }

  // What can be tapped now and bears this text.
  Engine::SceneObject* Find(const std::string& text) {
    for (Engine::Label* label : app.scenes.FindAll<Engine::Label>()) {
      if (label->Text() != text) continue;
      const Engine::Vector2 point = Engine::RectTransform::Of(label->Object())->ScreenCenter();
      const Engine::Graphic* hit = Engine::InterfaceSystem::Get().FindAt(point);
      if (!hit) continue;
      for (Engine::SceneObject* object = &hit->Object(); object; object = object->Parent())
        if (object->GetComponent<Engine::ClickHandler>() && label->Object().IsUnder(*object)) return object;
    }
    return nullptr;
  }
  void Tap(const std::string& text, float wait = 0.5f) {
    Engine::SceneObject* object = Find(text);
    if (!object) return void(ADD_FAILURE() << "Nothing to tap says \"" << text << "\".");
    player->Tap(Engine::RectTransform::Of(*object)->ScreenCenter()).Finish();
    Run(wait);
  }
  // Where a label stands, whether or not that does anything.
  void TapAt(const std::string& text) {
    for (Engine::Label* label : app.scenes.FindAll<Engine::Label>())
      if (label->Text() == text && label->IsLive()) {
        player->Tap(Engine::RectTransform::Of(label->Object())->ScreenCenter()).Finish();
        return Run(0.5f);
      }
    ADD_FAILURE() << "Nothing says \"" << text << "\".";
  }
  bool Shows(const std::string& text) {
    for (Engine::Label* label : app.scenes.FindAll<Engine::Label>())
      if (label->Text() == text && label->IsLive()) return true;
    return false;
  }
  // In its list, not below the edge.
  bool IsInSight(const std::string& text) {
    for (Engine::Label* label : app.scenes.FindAll<Engine::Label>())
      if (label->Text() == text)
        return Engine::RectTransform::Of(label->Object().GetInParents<Engine::ScrollView>()->Object())
            ->ContainsScreenPoint(Engine::RectTransform::Of(label->Object())->ScreenCenter());
    return false;
  }
  Services::ServiceHost& Cloud() { return app.System<Services::ServiceHost>(); }

  Engine::App app;
  std::unique_ptr<Engine::ScriptedInput> player;
};

class HomeTest : public testing::Test {
 protected:
  const Engine::TemporaryFolder temporary;
  const std::filesystem::path folder = temporary.path;
};

}  // namespace Kelbo
