#include "Editor/ObjectsController.h"

#include "Editor/EditorState.h"
#include "Editor/PaletteData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/Instance.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {

// A tap this near to a thing, in world units, was often meant for it.
constexpr float sameStep = 0.9f;

void ObjectsController::Process(const Gesture& gesture) {
  if (paintModeController->IsPaintModeActive()) return paintModeController->ProcessGesture(gesture, *this);
  // Before its sign opens under the finger.
  if (gesture.type == InputGesture::Press) _isThingPressed = editor->FindTouched(gesture.position);
  SelectPressed(gesture);
  if (_isThingPressed) ExplainDrag(gesture, "This moves the view. Hold a thing to open it, then drag it.");
  if (gesture.type != InputGesture::Tap) return;
  HideTooltip();
  if (!TryDeleteInstance(gesture.position) && !SpawnInstance(gesture.position))
    ShowTooltip(gesture.position, false);
}

void ObjectsController::Paint(const Gesture& gesture) const {
  LevelBuilderBase& builder = *editor->Builder();
  switch (gesture.type) {
    case InputGesture::Tap:
      // The finger has gone, and its stroke is over: this is one of its own.
      builder.StartPaintingObjects(gesture.position, *editor->raycaster);
      PaintAt(gesture.position);
      builder.StopPainting();
      break;
    case InputGesture::Drag:
      PaintAt(gesture.position);
      break;
    case InputGesture::Press:
      builder.StartPaintingObjects(gesture.position, *editor->raycaster);
      ShowTooltip(gesture.position, true);
      break;
    case InputGesture::Release:
    case InputGesture::Pinch:
      builder.StopPainting();
      HideTooltip();
      break;
    default:
      break;
  }
}

void ObjectsController::PaintAt(Engine::Vector2 point) const {
  HideTooltip();
  if (!TryDeleteInstance(point)) SpawnInstanceOnGrid(point);
}

bool ObjectsController::TryDeleteInstance(Engine::Vector2 point) const {
  if (!_entityPalette->IsEraserSelected()) return false;
  Instance* near = editor->FindNear(point);
  if (!near || !editor->CanDelete(*near)) return false;
  editor->DeleteInstance(*near);
  return true;
}

bool ObjectsController::SpawnInstance(Engine::Vector2 point) const {
  // Whoever touches a thing wants to open it, not to put another one there.
  if (!_entityPalette->IsEntitySelected() || _isThingPressed) return false;
  const auto touched = editor->Builder()->Raycast(point, *editor->raycaster);
  if (!touched) return false;
  const Engine::Vector3 position = editor->OnWay(*touched);
  const auto entity = _entityPalette->SelectedEntity();
  const bool isBesideOther = editor->IsNearOther(*entity, position, sameStep);
  Instance& made = editor->SpawnInstance(entity, position);
  if (!editor->HasGroundBelow(position))
    editor->Doubt(made, "There is no ground below it.");
  else if (isBesideOther)
    editor->Doubt(made, "That made another " + entity->Title() + ".");
  _editorState->SetFocusState(EntityFocusMode::Objects, EntityHighlightMode::None);
  return true;
}

void ObjectsController::SpawnInstanceOnGrid(Engine::Vector2 point) const {
  if (!_entityPalette->IsEntitySelected()) return;
  if (const auto position = editor->Builder()->RaycastGrid(point, *editor->raycaster))
    editor->SpawnInstanceOnGrid(_entityPalette->SelectedEntity(), editor->OnWay(*position), paintRadius);
}

}  // namespace Kelbo
