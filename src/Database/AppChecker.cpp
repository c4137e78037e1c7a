/*
 * Shows and hides two canvases on signals from `CurrentApp`, which it initialises once the cloud
 * is ready, provided there is a document store.
 */
#include "Database/AppChecker.h"

#include "Database/CurrentApp.h"
#include "Database/Loader.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"
#include "Services/DocumentStore.h"

namespace Kelbo {

void AppChecker::OnEnabled() {
  app->onBlockApp.Add(*this, [this](bool isBlocked) { blockCanvas->SetActive(isBlocked); });
  // An update stays due.
  app->onVersionMismatch.Add(*this, [this] { updateCanvas->SetActive(true); });
}

void AppChecker::OnStart() { Listen().Detach(); }

Engine::Task<> AppChecker::Listen() {
  const Engine::Task<> ready = Loader::CloudReady();
  co_await ready;
  if (Engine::App::Current().FindSystem<Services::DocumentStore>()) app->Initialize();
}

// The handlers capture `this`, so they must not stay registered after the component is disabled.
void AppChecker::OnDisabled() {
  app->onBlockApp.Remove(*this);
  app->onVersionMismatch.Remove(*this);
}

}  // namespace Kelbo
