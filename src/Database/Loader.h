#pragma once

#include <memory>

#include "Database/LoaderStrategy.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Core/Task.h"
#include "Engine/Scene/Component.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

enum class KelboBuildTarget { Unknown = -1, Player, Editor, Playtest, Single, Currency };

// Which kind of app this is.
class SelectedBuildTarget : public StatefulObject {
 public:
  static void Describe(Engine::Fields<SelectedBuildTarget>& f);
  KelboBuildTarget target = KelboBuildTarget::Player;
};

// Waits in the boot scene for the cloud, then opens the app's first scene.
class Loader : public Engine::Component {
 public:
  std::shared_ptr<SelectedBuildTarget> selectedTarget;
  Engine::OrderedMap<KelboBuildTarget, std::shared_ptr<LoaderStrategyBase>> loaders;
  int sceneIndex = 0;

  void OnStart() override { Boot().Detach(); }

  // For whatever else begins in that scene. An app without hosted services has nothing to wait for.
  static Engine::Task<> CloudReady();

 private:
  Engine::Task<> Boot();
};

}  // namespace Kelbo
