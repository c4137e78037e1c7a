#include "Editor/GestureController.h"

#include "Editor/EditorEvents.h"
#include "Editor/PaintModeController.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/Instance.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

void GestureController::ProcessGesture(const Gesture& gesture) {
  if (!IsLive()) return;
  if (gesture.type == InputGesture::Press) _isForView = false;
  if (gesture.type == InputGesture::Pinch) _isForView = true;
  // The finger that is lifted last neither builds nor moves anything.
  const bool acts = gesture.type == InputGesture::Drag || gesture.type == InputGesture::Tap;
  if (!_isForView || !acts) Process(gesture);
}

void GestureController::ExplainDrag(const Gesture& gesture, const char* betterWay) {
  if (gesture.type == InputGesture::Press) _isExplained = false;
  if (gesture.type != InputGesture::Drag || _isExplained || _explanationsLeft == 0) return;
  _isExplained = true;
  --_explanationsLeft;
  editor->events->onHint(betterWay);
}

void GestureController::HideTooltip() const {
  if (editor->tooltipManager) editor->tooltipManager->DeactivateTooltip();
}

void GestureController::SelectPressed(const Gesture& gesture) const {
  if (gesture.type == InputGesture::Press) return ShowTooltip(gesture.position, true);
  for (const auto ending : {InputGesture::Release, InputGesture::Drag, InputGesture::Pinch})
    if (gesture.type == ending) HideTooltip();
}

void GestureController::ShowTooltip(Engine::Vector2 point, bool startSelection) const {
  if (!editor->tooltipManager) return;
  Instance* touched = editor->FindTouched(point);
  if (!touched) touched = editor->FindNear(point);
  if (touched) editor->tooltipManager->ActivateTooltip(*touched, startSelection);
}

}  // namespace Kelbo
