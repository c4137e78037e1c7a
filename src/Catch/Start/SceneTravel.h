#pragma once

#include <functional>

#include "Catch/Core/Ids.h"
#include "Engine/Core/Ref.h"

namespace Kelbo {

class LoadingUI;

// Between the catch world and the scenes to which it leads. They run on by themselves.
namespace SceneTravel {

// The new state holds from the beginning. If a scene cannot be loaded the game starts
// anew, in the hub. What the way costs is paid in `onArrival`: nobody pays for a scene
// that did not open.
void LeaveWorld(CatchState state, int buildIndex, const Engine::Ref<LoadingUI>& overlay,
                std::function<void()> onArrival = {});
void ReturnToWorld();

}  // namespace SceneTravel
}  // namespace Kelbo
