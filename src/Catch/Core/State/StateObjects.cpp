/*
 * Ties scene objects to the game's state. One handler collects the marked objects once and then
 * switches them at each change; another passes the beginning and end of a single state on to its
 * own events. Both listen to `CatchFSM`, which the changer drives.
 */
#include "Catch/Core/State/StateObjects.h"

#include "Catch/Core/State/CatchFSM.h"
#include "Engine/Scene/Scene.h"
#include "Foundation/Collections.h"

namespace Kelbo {

void CatchStateObjectHandler::OnCreated() {
  for (StateObject* mark : GetScene().FindAll<StateObject>(true))
    AddUnique(_objects[mark->state], &mark->Object());
  // The state may have been set before this object was created, so the first showing cannot wait
  // for a change.
  Show();
  CatchFSM::onChangeState().Add(*this, [this](CatchState) { Show(); });
}

void CatchStateObjectHandler::Show() const {
  const CatchState state = CatchFSM::currentState();
  const auto shown = GetOrDefault(_objects, state);
  for (const auto& [key, objects] : _objects)
    for (const auto& object : objects) {
      // An object with marks for Hub and Shop is in both lists. Without the second test, the Shop
      // list would hide it again while in Hub.
      if (object) object->SetActive(key == state || Contains(shown, object));
      // It has led on to another state, whose objects show by now.
      if (CatchFSM::currentState() != state) return;
    }
}

void CatchStateHandler::OnEnabled() {
  _change = CatchFSM::onChangeState().Add(*this, [this](CatchState next) {
    if (next == state) onChangeState();
  });
  _exit = CatchFSM::onExitState().Add(*this, [this](CatchState last) {
    if (last == state) onExitState();
  });
}

// Without this, each disabling and enabling would add another pair of subscriptions.
void CatchStateHandler::OnDisabled() {
  CatchFSM::onChangeState().Remove(_change);
  CatchFSM::onExitState().Remove(_exit);
}

void CatchStateChanger::ChangeState() const { CatchFSM::ChangeState(state); }

}  // namespace Kelbo
