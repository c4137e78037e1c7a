/*
 * Moves the game between the catch world and other scenes in detached tasks. Leaving raises
 * ExitScene, changes the state and then loads; returning loads first and changes to Hub only
 * afterwards. Both go through Open, which queues an app reload when a load throws.
 */
#include "Catch/Start/SceneTravel.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Catch/Start/AppReload.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneManager.h"
#include "Foundation/Events/Events.h"
#include "Foundation/Scenes.h"
#include "Widgets/LoadingUI.h"

namespace Kelbo {

// A load that fails leaves an empty scene: the game starts anew.
static Engine::Task<> Open(int buildIndex) {
  try {
    const Engine::Task<> loading = Engine::App::Current().scenes.Load(buildIndex);
    co_await loading;
  } catch (...) {
    if (auto* reload = AppReloadTrigger::Instance()) reload->QueueAppReload();
    // Thrown on so that the awaiting task stops too: after a failed load neither onArrival nor the
    // change to Hub runs.
    throw;
  }
}

// The load ends whoever asked for it.
static Engine::Task<> Leave(CatchState state, int buildIndex, [[maybe_unused]] LoadingBlock block,
                            std::function<void()> onArrival) {
  Engine::App::Current().assets.Get<VoidEvent>(CatchChannels::ExitScene)->Invoke();
  CatchFSM::ChangeState(state);
  const Engine::Task<> opening = Open(buildIndex);
  co_await opening;
  if (onArrival) onArrival();
}

static Engine::Task<> Return() {
  const Engine::Task<> opening = Open(Scenes::CatchSceneIndex);
  co_await opening;
  CatchFSM::ChangeState(CatchState::Hub);
}

void SceneTravel::LeaveWorld(CatchState state, int buildIndex, const Engine::Ref<LoadingUI>& overlay,
                             std::function<void()> onArrival) {
  // The block moves into the task's own frame, so it lasts until onArrival has run or the load has
  // failed.
  Leave(state, buildIndex, overlay ? overlay->CreateLoadingBlock("Loading") : LoadingBlock(),
        std::move(onArrival))
      .Detach();
}

void SceneTravel::ReturnToWorld() { Return().Detach(); }

}  // namespace Kelbo
