#pragma once

#include <utility>

#include "Catch/Core/Ids.h"
#include "Engine/Core/Event.h"

// The one mode that the catching game is in. Screens follow it, and ask for
// another one to be left. Any state may follow any other.
namespace Kelbo::CatchFSM {

// Only the machine raises them.
class StateEvent {
 public:
  template <class... Arguments>
  Engine::Subscription Add(Arguments&&... ownerAndListener) {
    return _event.Add(std::forward<Arguments>(ownerAndListener)...);
  }
  void Remove(Engine::Subscription subscription) { _event.Remove(subscription); }

 private:
  friend void ChangeState(CatchState state);
  Engine::Event<CatchState> _event;
};

CatchState currentState();
// What listeners ask for meanwhile follows once all of them have heard of this change.
void ChangeState(CatchState state);

StateEvent& onExitState();    // with the old state, while it still is
StateEvent& onChangeState();  // with the new one

}  // namespace Kelbo::CatchFSM
