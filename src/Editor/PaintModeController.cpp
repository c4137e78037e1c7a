#include "Editor/PaintModeController.h"

#include "Engine/Interface/Button.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"

namespace Kelbo {

void PaintModeController::SetPaintModeActive(bool isActive) {
  if (paintModeToggle) paintModeToggle->SetOnSilently(isActive);
  if (fillModeToggle) fillModeToggle->Object().SetActive(isActive);
  if (paintPlaneButtons) paintPlaneButtons->SetActive(isActive);
  _isPaintModeActive = isActive;
  if (LevelBuilderBase* builder = roomManager->CurrentBuilder()) builder->SetPaintModeActive(isActive);
  onPaintModeToggled(isActive);
}

void PaintModeController::SetFillToggleInteractable(bool setInteractable) {
  if (fillModeToggle) fillModeToggle->SetInteractable(setInteractable);
}

void PaintModeController::ProcessGesture(const Gesture& gesture, IPaintModeState& state) const {
  if (!_isPaintModeActive) return;
  switch (_currentMode) {
    case PaintMode::Free:
      return state.ProcessGestureInPaintModeFree(gesture);
    case PaintMode::Fill:
      return state.ProcessGestureInPaintModeFill(gesture);
    case PaintMode::Replace:
      return state.ProcessGestureInPaintModeReplace(gesture);
  }
}

}  // namespace Kelbo
