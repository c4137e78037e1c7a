/*
 * Starts the given check once, at the first scene change, and keeps its task; later scene changes
 * leave it alone.
 */
#include "Database/CloudInitializer.h"

#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"

namespace Kelbo {

CloudInitializer::CloudInitializer(Engine::App& app, std::function<Engine::Task<>()> checkAndFix) {
  app.scenes.onActiveSceneChanged.Add(*this, [this, checkAndFix](const auto&, const auto&) {
    if (checkAndFixTask.IsSet()) return;
    checkAndFixTask = checkAndFix();
  });
}

}  // namespace Kelbo
