/*
 * Restarts the game in two steps: a queued request loads the reload scene, and there the sequence
 * destroys the managers that ask for it before it loads the first scene.
 */
#include "Catch/Start/AppReload.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Scenes.h"
#include "Foundation/StatefulObject.h"

namespace Kelbo {

void AppReloadTrigger::OnLateUpdate() {
  if (!_shouldReload) return;
  // Cleared first, so one request starts one load.
  _shouldReload = false;
  CatchFSM::ChangeState(CatchState::None);
  Engine::App::Current().scenes.Load(Scenes::CatchReloadSceneIndex).Detach();
}

void AppReloadSequence::OnStart() {
  Engine::SceneManager& scenes = Engine::App::Current().scenes;
  for (SingletonBase* manager : scenes.FindAll<SingletonBase>(true))
    if (manager->destroyOnReload()) manager->ForceDestroy();
  StatefulObjectCache::OnAppReload();
  scenes.Load(Scenes::CatchLoader).Detach();
}

}  // namespace Kelbo
