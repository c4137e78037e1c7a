/*
 * Holds the boot scene until the cloud's check is done, then hands over to the strategy listed for
 * the selected build target.
 */
#include "Database/Loader.h"

#include "Database/CloudInitializer.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Fields.h"

namespace Kelbo {

void SelectedBuildTarget::Describe(Engine::Fields<SelectedBuildTarget>& f) {
  // Unknown is given no name here.
  f.Enum("target", &SelectedBuildTarget::target,
         {{"Player", KelboBuildTarget::Player},
          {"Editor", KelboBuildTarget::Editor},
          {"Playtest", KelboBuildTarget::Playtest},
          {"Single", KelboBuildTarget::Single},
          {"Currency", KelboBuildTarget::Currency}});
}

Engine::Task<> Loader::CloudReady() {
  const auto* cloud = Engine::App::Current().FindSystem<CloudInitializer>();
  if (!cloud) co_return;
  const Engine::Task<> ready = cloud->checkAndFixTask;
  co_await ready;
}

Engine::Task<> Loader::Boot() {
  const Engine::Task<> ready = CloudReady();
  co_await ready;
  // The scene load ends this component, so nothing here may wait for it.
  loaders.At(selectedTarget->target)->Load(sceneIndex).Detach();
}

}  // namespace Kelbo
