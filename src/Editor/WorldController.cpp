#include "Editor/WorldController.h"

#include "Editor/EditorEvents.h"
#include "Editor/PaletteData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/Template.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

void WorldController::OnEnabled() {
  using enum PaintModeController::PaintMode;
  paintModeController->SetFillToggleInteractable(paintModeController->IsOffered(Fill));
  if (!fillPreviewTemplate) return;
  _previewObject = &fillPreviewTemplate->Instantiate(&Object());
  _previewObject->SetActive(false);
}

void WorldController::OnDisabled() {
  if (_previewObject) _previewObject->Destroy();
  _previewObject = nullptr;
}

// ---- One at a time

void WorldController::Process(const Gesture& gesture) {
  if (paintModeController->IsPaintModeActive()) {
    if (_worldPaletteData->IsPieceSelected()) paintModeController->ProcessGesture(gesture, *this);
    return;
  }
  SelectPressed(gesture);
  if (_worldPaletteData->IsPieceSelected())
    ExplainDrag(gesture, "This moves the view. To draw, tap the palette first.");
  if (gesture.type != InputGesture::Tap) return;
  HideTooltip();
  if (_worldPaletteData->IsPieceSelected())
    PlacePiece(gesture);
  else
    editor->events->onHint("Choose below what to build with.");
}

void WorldController::PlacePiece(const Gesture& gesture) const {
  editor->PlacePiece(gesture.position, _worldPaletteData->CurrentPieceSetIndex());
}

// ---- Painting

void WorldController::ProcessGestureInPaintModeFree(const Gesture& gesture) {
  switch (gesture.type) {
    case InputGesture::Tap:
    case InputGesture::Drag:
      PlacePiece(gesture);
      HideTooltip();
      break;
    case InputGesture::Press:
      StartPainting(gesture);
      break;
    case InputGesture::Release:
    case InputGesture::Pinch:
      StopPainting();
      HideTooltip();
      break;
    default:
      break;
  }
}

void WorldController::ProcessGestureInPaintModeFill(const Gesture& gesture) {
  switch (gesture.type) {
    case InputGesture::Tap:
      PlacePiece(gesture);
      HideTooltip();
      break;
    case InputGesture::Press:
      StartPainting(gesture);
      _fillStartPosition = _fillEndPosition = gesture.position;
      break;
    case InputGesture::Drag:
      _fillEndPosition = gesture.position;
      ShowDragPreview();
      HideTooltip();
      break;
    case InputGesture::Release:
      EndFill();
      StopPainting();
      HideTooltip();
      break;
    case InputGesture::Pinch:  // takes the fill back
      StopPainting();
      HideTooltip();
      break;
    default:
      break;
  }
}

void WorldController::ProcessGestureInPaintModeReplace(const Gesture& gesture) {
  if (gesture.type != InputGesture::Tap) return;
  editor->ReplacePieces(gesture.position);
  HideTooltip();
}

void WorldController::StartPainting(const Gesture& gesture) {
  ShowTooltip(gesture.position, true);
  editor->BeginStroke();
  editor->Builder()->StartPaintingWorld(gesture.position, *editor->raycaster);
}

void WorldController::StopPainting() const {
  if (_previewObject) _previewObject->SetActive(false);
  editor->Builder()->StopPainting();
  editor->EndStroke();
}

void WorldController::ShowDragPreview() const {
  const LevelBuilderBase& builder = *editor->Builder();
  if (!builder.IsPainting() || !_previewObject) return;
  const Engine::Bounds box = builder.GetFillPreview(_fillStartPosition, _fillEndPosition, *editor->raycaster);
  _previewObject->transform.SetPosition(box.center);
  _previewObject->transform.SetLocalScale(box.extents * 2 + fillPreviewZFightPadding);
  _previewObject->SetActive(true);
}

// The finger may be lifted over a button; what the preview showed is what counts.
void WorldController::EndFill() const {
  if (editor->Builder()->IsPainting()) editor->Fill(_fillStartPosition, _fillEndPosition);
}

}  // namespace Kelbo
