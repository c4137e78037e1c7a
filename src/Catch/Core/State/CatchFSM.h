#pragma once

#include "Catch/Core/Ids.h"
#include "Engine/Core/Event.h"

// The one mode that the catching game is in. Screens follow it, and ask for
// another one to be left. Any state may follow any other.
namespace Kelbo::CatchFSM {

CatchState currentState();
// Listeners may change the state again; the outer change then goes on with its own.
void ChangeState(CatchState state);

Engine::Event<CatchState>& onExitState();    // with the old state, while it still is
Engine::Event<CatchState>& onChangeState();  // with the new one

}  // namespace Kelbo::CatchFSM
