#include "Editor/EditorStateController.h"

#include "Editor/ManipulationController.h"
#include "Editor/ObjectsController.h"
#include "Editor/PlayController.h"
#include "Editor/ViewControllers.h"
#include "Editor/WorldController.h"
#include "Engine/Scene/SceneObject.h"

namespace Kelbo {

void EditorStateController::OnCreated() {
  const auto find = [this]<class T>(GameEditorStateType state, T*) {
    if (T* controller = Object().GetInChildren<T>(true)) _stateControllers[state] = controller;
  };
  find(GameEditorStateType::World, (WorldController*)nullptr);
  find(GameEditorStateType::Objects, (ObjectsController*)nullptr);
  find(GameEditorStateType::Play, (PlayController*)nullptr);
  find(GameEditorStateType::Rules, (ManipulationController*)nullptr);
  find(GameEditorStateType::View, (ViewSelectionController*)nullptr);
  find(GameEditorStateType::ViewRules, (ViewManipulationController*)nullptr);
}

void EditorStateController::UpdateControllerState(GameEditorStateType stateType) {
  // The one that leaves still cleans up behind itself while no other has begun.
  for (const auto& [state, controller] : _stateControllers) controller->SetEnabled(false);
  const Engine::Ref<Engine::Component> next = _stateControllers.at(stateType);
  next->SetEnabled(true);
  _gestureProcessor = dynamic_cast<IGestureProcessor*>(next.Get());
  _isPressed = false;
}

void EditorStateController::ProcessGesture(const Gesture& gesture) {
  if (gesture.type == InputGesture::Press) _isPressed = true;
  // Who has held a thing until it opened does not tap on what lies behind its page.
  if (gesture.type == InputGesture::Tap && !_isPressed) return;
  if (_gestureProcessor) _gestureProcessor->ProcessGesture(gesture);
}

}  // namespace Kelbo
