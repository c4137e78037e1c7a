#include "Widgets/LongPressListener.h"

#include "Engine/Core/App.h"
#include "Engine/Interface/Control.h"

namespace Kelbo {

void LongPressListener::OnPointerDown(const Engine::Pointer&) {
  _isPointerDown = true;
  _pointerDownTime = Engine::App::Current().clock.UnscaledTime();
}

void LongPressListener::OnUpdate() {
  if (!_isPointerDown || _wasLongPressTriggered) return;
  if (Engine::App::Current().clock.UnscaledTime() <= _pointerDownTime + double(longPressDuration)) return;
  _isPointerDown = false;
  _wasLongPressTriggered = true;
  if (toggle && toggle->IsInteractable()) {
    toggle->SetInteractable(false);
    _isToggleBlocked = true;
  }
  onLongPress();
}

// The click comes right after this, in the same frame. A finger that has left the
// element in the meantime ends here, too.
void LongPressListener::OnPointerUp(const Engine::Pointer&) {
  Reset();
  if (_isToggleBlocked) StartRoutine(RestoreAfterFrame());
}

Engine::Routine LongPressListener::RestoreAfterFrame() {
  co_await Engine::Wait::EndOfFrame();
  Restore();
}

void LongPressListener::Restore() {
  if (std::exchange(_isToggleBlocked, false) && toggle) toggle->SetInteractable(true);
}

void LongPressListener::OnDisabled() {
  Reset();
  Restore();
}

}  // namespace Kelbo
