#include <cstdio>
#include <set>
#include <thread>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Paths.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/CurrentGame.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Scenes/Catalogue.h"
#include "Storage/GameLibrary.h"

using Engine::Files;

namespace {

// Feeds show the middle of it, upright or wide.
constexpr int side = 1024;

// A moment after the start, without the controls.
void TakePicture(const std::string& folder, const std::string& guid) {
  Engine::App app({.profile = "pictures", .randomSeed = 1});
  app.scheduler.waitsForResults = true;
  Kelbo::AddPlatform(app, true);
  Kelbo::StartRuntime(app);
  Kelbo::Scenes::DeclareAll(app);
  Engine::RenderWorld::Get().screenSize = {side, side};
  app.assets.Get<Kelbo::GameLibrary>()->folder = folder;
  app.assets.Get<Kelbo::CurrentGame>()->Open({guid, "public"});
  app.scenes.Load(Kelbo::Scenes::PlayLevel).Detach();
  app.RunFrames(150);
  for (auto* canvas : app.scenes.FindAll<Engine::Canvas>()) canvas->SetEnabled(false);
  app.RunFrame();
  const auto picture = app.System<Engine::Renderer>().Capture();
  Files::WriteBytes(folder + "/Pictures/" + guid + ".jpg", Engine::ImageFile::EncodeJpeg(*picture, 82));
}

// The face of those who made them.
void DrawAuthor() {
  Engine::App app;
  Kelbo::StartRuntime(app);
  const auto sign = app.assets.Get<Engine::Sprite>("icon/star");
  Engine::ImageFile::SavePng(*sign->texture,
                             Engine::Paths::DataFolder() + "/GameLibrary/Pictures/author.png");
}

}  // namespace

// Photographs the games and templates that come with the app, or only those that are
// named by their GUIDs.
int main(int count, char** arguments) {
  const std::set<std::string> chosen(arguments + 1, arguments + count);
  try {
    DrawAuthor();
    for (const char* library : {"/GameLibrary", "/TemplateLibrary"}) {
      const std::string folder = Engine::Paths::DataFolder() + library;
      for (const std::string& path : Files::List(folder + "/GameData", ".txt")) {
        const size_t start = path.rfind('/') + 1;
        const std::string guid = path.substr(start, path.rfind('.') - start);
        if (chosen.empty() || chosen.contains(guid)) TakePicture(folder, guid);
      }
    }
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-make-pictures: %s\n", error.what());
    return 1;
  }
}
