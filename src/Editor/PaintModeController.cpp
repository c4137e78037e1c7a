#include "Editor/PaintModeController.h"

#include <algorithm>

#include "Engine/Interface/Button.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/InputListener.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"

namespace Kelbo {

bool PaintModeController::IsOffered(PaintMode mode) const {
  const LevelBuilderBase* builder = roomManager->CurrentBuilder();
  if (mode == PaintMode::Replace) return builder && builder->CanReplace();
  return mode == PaintMode::Free || !builder || builder->CanFill();
}

void PaintModeController::SetPaintModeActive(bool isActive) {
  if (paintModeToggle) paintModeToggle->SetOnSilently(isActive);
  if (fillModeToggle) fillModeToggle->Object().SetActive(isActive);
  if (paintPlaneButtons) paintPlaneButtons->SetActive(isActive && IsOffered(PaintMode::Replace));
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
  for (const auto& toggle : {fillModeToggle, replaceToggle, intoToggle})
    if (toggle) toggle->SetInteractable(setInteractable);
}

// A quick finger leaves no holes. The first drag comes only once the finger has left the
// place where it pressed, which belongs to the stroke, too.
static void PaintAlong(const Gesture& gesture, IPaintModeState& state) {
  constexpr float step = 10, mostSteps = 100;
  if (gesture.type == InputGesture::Drag) {
    const InputListener* listener = InputListener::Instance();
    const float atStart = listener ? listener->longPressDistanceThreshold : 0;
    Engine::Vector2 from = gesture.position - gesture.deltaPosition;
    const bool begins = (from - gesture.startPosition).Length() <= atStart;
    if (begins) from = gesture.startPosition;
    const Engine::Vector2 way = gesture.position - from;
    const int count = int(std::min(way.Length() / step, mostSteps)) + 1;
    Gesture between = gesture;
    for (int i = begins ? 0 : 1; i < count; ++i) {
      between.position = from + way * (float(i) / float(count));
      state.ProcessGestureInPaintModeFree(between);
    }
  }
  state.ProcessGestureInPaintModeFree(gesture);
}

void PaintModeController::ProcessGesture(const Gesture& gesture, IPaintModeState& state) const {
  if (!_isPaintModeActive) return;
  switch (_currentMode) {
    case PaintMode::Free:
      return PaintAlong(gesture, state);
    case PaintMode::Fill:
      return state.ProcessGestureInPaintModeFill(gesture);
    case PaintMode::Replace:
      return state.ProcessGestureInPaintModeReplace(gesture);
  }
}

}  // namespace Kelbo
