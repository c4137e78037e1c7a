#include "Editor/PaintModeController.h"

#include "Builders/Edifice/EdificeLevelBuilder.h"
#include "Builders/Voxel/VoxelLevelBuilder.h"
#include "Engine/Interface/Button.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"

namespace Kelbo {

bool PaintModeController::IsOffered(PaintMode mode) const {
  const LevelBuilderBase* builder = roomManager->CurrentBuilder();
  if (mode == PaintMode::Replace) return dynamic_cast<const VoxelLevelEditor::VoxelLevelBuilder*>(builder);
  return mode == PaintMode::Free || !dynamic_cast<const EdificeLevelEditor::EdificeLevelBuilder*>(builder);
}

void PaintModeController::SetPaintModeActive(bool isActive) {
  if (paintModeToggle) paintModeToggle->SetOnSilently(isActive);
  if (fillModeToggle) fillModeToggle->Object().SetActive(isActive);
  if (paintPlaneButtons) paintPlaneButtons->SetActive(isActive);
  _isPaintModeActive = isActive;
  ToggleRaycastInto(false);
  if (!IsOffered(_currentMode)) _currentMode = PaintMode::Free;
  if (LevelBuilderBase* builder = roomManager->CurrentBuilder()) builder->SetPaintModeActive(isActive);
  onPaintModeToggled(isActive);
}

void PaintModeController::ToggleRaycastInto(bool into) {
  _isRaycastInto = into;
  if (LevelBuilderBase* builder = roomManager->CurrentBuilder()) builder->SetRaycastInto(into);
}

void PaintModeController::SetFillToggleInteractable(bool setInteractable) {
  if (fillModeToggle) fillModeToggle->SetInteractable(setInteractable);
  if (intoToggle) intoToggle->SetInteractable(setInteractable && IsOffered(PaintMode::Replace));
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
