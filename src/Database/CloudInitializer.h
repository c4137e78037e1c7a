#pragma once

#include <functional>

#include "Engine/Core/Task.h"
#include "Engine/Core/Trackable.h"

namespace Engine {
class App;
}

namespace Kelbo {

// Makes the hosted services ready as soon as the first scene is there. An app
// system; loaders wait for its task before they use the cloud.
class CloudInitializer : public Engine::Trackable {
 public:
  CloudInitializer(Engine::App& app, std::function<Engine::Task<>()> checkAndFix);

  // Not set before the first scene.
  Engine::Task<> checkAndFixTask;
};

}  // namespace Kelbo
