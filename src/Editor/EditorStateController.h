#pragma once

#include <map>

#include "Editor/EditorState.h"
#include "Engine/Scene/Component.h"

namespace Kelbo {

class IGestureProcessor;
struct Gesture;

// Switches the controller of the current state on and all others off, and hands it
// the player's gestures. The controllers stand on its object or below, off at first.
class EditorStateController final : public Engine::Component {
 public:
  // Before the first state every controller is off.
  void UpdateControllerState(GameEditorStateType stateType);
  // Dropped while the state's controller takes none.
  void ProcessGesture(const Gesture& gesture);

  void OnCreated() override;

 private:
  std::map<GameEditorStateType, Engine::Ref<Engine::Component>> _stateControllers;
  Engine::Ref<IGestureProcessor> _gestureProcessor;
  bool _isPressed = false;  // since this state began
};

}  // namespace Kelbo
