#include "Database/Loader.h"

#include "Database/CloudInitializer.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"

namespace Kelbo {

void SelectedBuildTarget::Describe(Engine::Fields<SelectedBuildTarget>& f) {
  f.Enum("target", &SelectedBuildTarget::target,
         {{"Player", KelboBuildTarget::Player},
          {"Editor", KelboBuildTarget::Editor},
          {"Playtest", KelboBuildTarget::Playtest},
          {"Single", KelboBuildTarget::Single},
          {"Currency", KelboBuildTarget::Currency}});
}

Engine::Task<> Loader::Boot() {
  // An app without hosted services has nothing to wait for.
  if (auto* cloud = Engine::App::Current().FindSystem<CloudInitializer>()) {
    const Engine::Task<> ready = cloud->checkAndFixTask;
    co_await ready;
  }
  // The scene load ends this component, so nothing here may wait for it.
  loaders.At(selectedTarget->target)->Load(sceneIndex).Detach();
}

}  // namespace Kelbo
