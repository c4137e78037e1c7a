#include "Database/StartCloud.h"

#include "Database/Analytics.h"
#include "Database/Auth.h"
#include "Database/CloudInitializer.h"
#include "Database/DeepLink.h"
#include "Database/FirstGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Services/DocumentStore.h"
#include "Services/ServiceHost.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;
using Services::ServiceHost;
using Services::StorePath;

static Task<> Prepare(std::string folder) {
  auto& app = Engine::App::Current();
  // Whichever scene comes first.
  app.scenes.Active().Create("Analytics").AddComponent<Analytics>();
  app.assets.Get<DeepLink>()->RegisterDeepLinkEventHandler();

  const Task<> check = app.System<ServiceHost>().CheckAndFix();
  co_await check;
  const auto search =
      app.System<Services::DocumentStore>().Get(Services::Query(StorePath{CloudCollections::AppCollection}));
  const auto known = co_await search;
  if (FirstGames::AreMissing(known)) {
    const Task<> placing = FirstGames::Place(
        std::make_shared<ServiceHost>(app.scheduler, Services::ServiceOptions{folder, "server", true}));
    co_await placing;
  }
  app.assets.Get<Auth>()->Initialize();
}

void StartCloud(Engine::App& app, const std::string& folder, const std::string& device) {
  ServiceHost::AddTo(app, {folder, device});
  app.AddSystem<CloudInitializer>(app, [folder] { return Prepare(folder); });
}

}  // namespace Kelbo
