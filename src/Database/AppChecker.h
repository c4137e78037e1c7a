#pragma once

#include <memory>

#include "Engine/Core/Ref.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class CurrentApp;

// Covers the app while it is blocked, and asks for an update when there is one.
class AppChecker : public Engine::Component {
 public:
  std::shared_ptr<CurrentApp> app;
  Engine::Ref<Engine::SceneObject> blockCanvas;
  Engine::Ref<Engine::SceneObject> updateCanvas;

  void OnEnabled() override;
  void OnStart() override;
  void OnDisabled() override;
};

}  // namespace Kelbo
