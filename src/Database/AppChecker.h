#pragma once

#include <memory>

#include "Engine/Core/Ref.h"
#include "Engine/Core/Task.h"
#include "Foundation/Singleton.h"

namespace Kelbo {

class CurrentApp;

// Covers the app while it is blocked, and asks for an update when there is one, in all scenes.
class AppChecker : public Singleton<AppChecker> {
 public:
  std::shared_ptr<CurrentApp> app;
  Engine::Ref<Engine::SceneObject> blockCanvas;
  Engine::Ref<Engine::SceneObject> updateCanvas;

  void OnEnabled() override;
  void OnStart() override;
  void OnDisabled() override;

 protected:
  void Initialize() override {}

 private:
  Engine::Task<> Listen();
};

}  // namespace Kelbo
