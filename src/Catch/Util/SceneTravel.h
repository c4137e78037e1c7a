#pragma once

#include "Catch/Core/Ids.h"
#include "Engine/Core/Ref.h"

namespace Kelbo {

class LoadingUI;

// Between the catch world and the scenes to which it leads. They run on by themselves.
namespace SceneTravel {

// The new state holds from the beginning. If a scene cannot be loaded the game starts
// anew, in the hub.
void LeaveWorld(CatchState state, int buildIndex, const Engine::Ref<LoadingUI>& overlay);
void ReturnToWorld();

}  // namespace SceneTravel
}  // namespace Kelbo
