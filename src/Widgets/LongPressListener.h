#pragma once

#include "Engine/Core/Event.h"
#include "Engine/Interface/Pointer.h"

namespace Engine {
class Control;
}

namespace Kelbo {

// Tells when a finger has stayed on the element for a while. The control there then
// takes the release for no tap.
class LongPressListener final : public Engine::Component, public Engine::PressHandler {
 public:
  float longPressDuration = 1;          // real seconds
  Engine::Ref<Engine::Control> toggle;  // optional
  Engine::Event<> onLongPress;

  void Reset() { _isPointerDown = _wasLongPressTriggered = false; }

  void OnPointerDown(const Engine::Pointer&) override;
  void OnPointerUp(const Engine::Pointer&) override;
  void OnPointerExit(const Engine::Pointer&) override { Reset(); }
  void OnUpdate() override;
  void OnDisabled() override;

 private:
  void Restore();
  Engine::Routine RestoreAfterFrame();

  double _pointerDownTime = 0;
  bool _isPointerDown = false;
  bool _wasLongPressTriggered = false;
  bool _isToggleBlocked = false;
};

}  // namespace Kelbo
