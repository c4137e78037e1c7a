#include "Database/StartCloud.h"

#include "Database/Analytics.h"
#include "Database/AppActivationTracker.h"
#include "Database/Auth.h"
#include "Database/CloudInitializer.h"
#include "Database/DeepLink.h"
#include "Database/FirstGames.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Services/DocumentStore.h"
#include "Services/ServiceHost.h"
#include "Storage/CloudCollections.h"

namespace Kelbo {

using Engine::Task;
using Services::ServiceHost;
using Services::StorePath;

namespace {

// New players get what is placed here, so they are signed in afterwards.
Task<> Connect(std::string folder) {
  auto& app = Engine::App::Current();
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

Task<> ConnectLater(std::string folder) {
  constexpr double retrySeconds = 3;
  for (bool isConnected = false; !isConnected;) {
    co_await Engine::Wait::RealSeconds(retrySeconds);
    const Task<> connecting = Connect(folder);
    const Engine::TaskEnd end{connecting.State()};
    co_await end;
    isConnected = !connecting.HasFailed();
  }
}

Task<> Prepare(std::string folder) {
  auto& app = Engine::App::Current();
  // Whichever scene comes first.
  Engine::SceneObject& analytics = app.scenes.Active().Create("Analytics");
  analytics.AddComponent<Analytics>();
  analytics.AddComponent<AppActivationTracker>();
  app.assets.Get<DeepLink>()->RegisterDeepLinkEventHandler();

  const Task<> connecting = Connect(folder);
  const Engine::TaskEnd end{connecting.State()};
  co_await end;
  if (!connecting.HasFailed() || !app.System<ServiceHost>().IsOffline()) {
    co_await connecting;
    co_return;
  }
  // The app opens all the same. Whoever was here before is known without a connection, too.
  if (app.System<Services::Accounts>().Current()) app.assets.Get<Auth>()->Initialize();
  ConnectLater(folder).Detach();
}

}  // namespace

void StartCloud(Engine::App& app, const std::string& folder, const std::string& device) {
  ServiceHost::AddTo(app, {folder, device});
  app.AddSystem<CloudInitializer>(app, [folder] { return Prepare(folder); });
}

}  // namespace Kelbo
