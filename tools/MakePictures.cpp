#include <cstdio>
#include <set>
#include <thread>

#include "Database/CurrentGame.h"
#include "Database/StartCloud.h"
#include "Editor/Kits/KitManager.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Files.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Paths.h"
#include "Engine/Core/TemporaryFolder.h"
#include "Engine/Interface/Canvas.h"
#include "Engine/Rendering/ImageFile.h"
#include "Engine/Rendering/RenderWorld.h"
#include "Engine/Rendering/Renderer.h"
#include "Engine/Rendering/Sprite.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Main/Platform.h"
#include "Main/StartRuntime.h"
#include "Runtime/Entity.h"
#include "Runtime/GameLibrary.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Scenes/Catalogue.h"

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

// As the editor shows it in its lists, once it is unpacked.
void TakePictureOfKit(const std::string& folder, const std::string& guid) {
  const Engine::TemporaryFolder cloud;
  Engine::App app({.profile = "pictures", .dataFolder = cloud.path, .randomSeed = 1});
  app.scheduler.waitsForResults = true;
  Kelbo::AddPlatform(app, true);
  Kelbo::StartRuntime(app);
  Kelbo::StartCloud(app, (cloud.path / "cloud").string(), "pictures");
  Kelbo::Scenes::DeclareAll(app);
  app.scenes.Load(Kelbo::Scenes::Edit).Detach();
  app.RunFrames(120);
  auto& kits = *app.scenes.FindFirst<Kelbo::KitManager>();
  const auto unpacking = kits.ApplyKit(guid);
  app.RunFrames(60);
  const auto thing = app.assets.Get<Kelbo::RuntimeLibrary>()->entities.GetByGuid(unpacking.Result().guid);
  // What belongs to the screen has a sign.
  if (!thing->HasProperty<Kelbo::PropertyTagUI>())
    Engine::ImageFile::SavePng(*thing->GetIcon()->texture, folder + "/Pictures/" + guid + ".png");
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

using TakePictureOf = void (*)(const std::string& folder, const std::string& guid);

// Photographs the games, templates and kits that come with the app, or only those that are
// named by their GUIDs.
int main(int count, char** arguments) {
  const std::set<std::string> chosen(arguments + 1, arguments + count);
  try {
    DrawAuthor();
    const std::pair<const char*, TakePictureOf> libraries[] = {
        {"/GameLibrary", TakePicture}, {"/TemplateLibrary", TakePicture}, {"/KitLibrary", TakePictureOfKit}};
    for (const auto& [library, take] : libraries) {
      const std::string folder = Engine::Paths::DataFolder() + library;
      for (const std::string& path : Files::List(folder + "/GameData", ".txt")) {
        const size_t start = path.rfind('/') + 1;
        const std::string guid = path.substr(start, path.rfind('.') - start);
        if (chosen.empty() || chosen.contains(guid)) take(folder, guid);
      }
    }
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "kelbo-make-pictures: %s\n", error.what());
    return 1;
  }
}
