#include "Database/AppChecker.h"

#include "Database/CurrentApp.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void AppChecker::OnEnabled() {
  app->onBlockApp.Add(*this, [this](bool isBlocked) { blockCanvas->SetActive(isBlocked); });
  // An update stays due.
  app->onVersionMismatch.Add(*this, [this] { updateCanvas->SetActive(true); });
}

void AppChecker::OnStart() { app->Initialize(); }

void AppChecker::OnDisabled() {
  app->onBlockApp.Remove(*this);
  app->onVersionMismatch.Remove(*this);
}

}  // namespace Kelbo
