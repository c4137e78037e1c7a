/*
 * Moves the game between the catch world and other scenes in detached tasks. Leaving raises
 * ExitScene, sets the new state and then loads. Returning sets Hub only once the load has
 * succeeded.
 */
#include "Catch/Util/SceneTravel.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

// The load ends whoever asked for it.
static Engine::Task<> Leave(CatchState state, int buildIndex, [[maybe_unused]] LoadingBlock block) {
  Engine::App& app = Engine::App::Current();
  app.assets.Get<VoidEvent>(CatchChannels::ExitScene)->Invoke();
  CatchFSM::ChangeState(state);
  try {
    const Engine::Task<> loading = app.scenes.Load(buildIndex);
    co_await loading;
  } catch (...) {
    // The state was changed before the load, and would otherwise go on naming a scene that did not
    // open.
    CatchFSM::ChangeState(CatchState::Hub);
    throw;
  }
}

static Engine::Task<> Return() {
  const Engine::Task<> loading = Engine::App::Current().scenes.Load(Scenes::CatchSceneIndex);
  co_await loading;
  CatchFSM::ChangeState(CatchState::Hub);
}

void SceneTravel::LeaveWorld(CatchState state, int buildIndex, const Engine::Ref<LoadingUI>& overlay) {
  // The block moves into the task's frame and lasts until the load has ended or failed.
  Leave(state, buildIndex, overlay ? overlay->CreateLoadingBlock("Loading") : LoadingBlock()).Detach();
}

void SceneTravel::ReturnToWorld() { Return().Detach(); }

}  // namespace Kelbo
