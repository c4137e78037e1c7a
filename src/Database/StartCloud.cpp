#include "Database/StartCloud.h"

#include "Database/Analytics.h"
#include "Database/Auth.h"
#include "Database/CloudCollections.h"
#include "Database/CloudInitializer.h"
#include "Database/DeepLink.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Scene/SceneManager.h"
#include "Services/DocumentStore.h"
#include "Services/ServiceHost.h"

namespace Kelbo {

using Engine::Task;
using Services::ServiceHost;
using Services::StorePath;

// What every app reads from the start; only the service itself may write it.
static Task<> WriteFirstDocuments(std::string folder) {
  const auto server = std::make_shared<ServiceHost>(Engine::App::Current().scheduler,
                                                    Services::ServiceOptions{folder, "server", true});
  const Task<bool> writing = server->documents.Transact([](Services::DocumentTransaction& transaction) {
    auto add = [&](std::string_view id, Engine::Value data) {
      const StorePath path{CloudCollections::AppCollection, id};
      if (!transaction.Get(path).Exists()) transaction.Set(path, std::move(data));
    };
    add("app", Engine::ToValue(AppData()));
    add("gameQueue", Engine::ToValue(GameQueue()));
    return true;
  });
  co_await writing;
}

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
  if (known.size() < 2) {
    const Task<> writing = WriteFirstDocuments(folder);
    co_await writing;
  }
  app.assets.Get<Auth>()->Initialize();
}

void StartCloud(Engine::App& app, const std::string& folder, const std::string& device) {
  ServiceHost::AddTo(app, {folder, device});
  app.AddSystem<CloudInitializer>(app, [folder] { return Prepare(folder); });
}

}  // namespace Kelbo
