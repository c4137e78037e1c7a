/*
 * Sends the camera to the place the current quest points at, waits until it has arrived and stayed
 * a while, then sends it back and changes to the hub state.
 */
#include "Catch/Quests/QuestPreview.h"

#include "Catch/Core/CurrentQuests.h"
#include "Catch/Core/State/CatchFSM.h"
#include "Catch/Events/CatchChannels.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/Events/Events.h"

namespace Kelbo {

Engine::Routine QuestPreview::Show() const {
  Engine::AssetStore& assets = Engine::App::Current().assets;
  const auto& quests = assets.Get<CurrentQuests>()->quests;
  const Engine::Ref<Engine::SceneObject> target = quests ? quests->GetPreviewTransform() : nullptr;
  if (target) {
    assets.Get<TransformEvent>(CatchChannels::CameraGoToTransform)->Invoke(target);
    while (cameraManager->IsCameraMovingToTarget()) co_await Engine::Wait::Frame();
    co_await Engine::Wait::Seconds(double(delayAtTarget));
    assets.Get<VoidEvent>(CatchChannels::CameraReturnToPlayer)->Invoke();
  }
  // Reached without a target too: with no quest or nowhere to point, the preview ends at once.
  CatchFSM::ChangeState(CatchState::Hub);
}

}  // namespace Kelbo
