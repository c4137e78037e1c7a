#include "Editor/ManipulationController.h"

#include <algorithm>

#include "Behaviours/InstanceSkin.h"
#include "Editor/EditorEvents.h"
#include "Editor/PaintModeController.h"
#include "Editor/SelectedInstanceData.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"
#include "Runtime/WorldRaycaster.h"

namespace Kelbo {
namespace {

double LastSelected(const Engine::Ref<Instance>& instance) {
  const auto* skin = instance->GetProperty<InstanceSkin>();
  return skin ? skin->lastSelectedTime : 0;
}

}  // namespace

void ManipulationController::OnEnabled() {
  paintModeController->SetPaintModeActive(false);
  if (transformWidget) transformWidget->SetVisible(_selectedInstance->IsManipulationAllowed());
  _edited = _selectedInstance->GetInstance();
  if (_edited) Initialize();
}

void ManipulationController::OnDisabled() {
  _translationManipulator = nullptr;
  if (transformWidget) transformWidget->SetVisible(false);
  // Its picture in lists follows how it looks now, whatever is selected meanwhile.
  if (_edited && _edited->Object().IsLive() && entitySpriteGenerator && !IsDying())
    entitySpriteGenerator->GenerateEntitySprite(*_edited);
}

void ManipulationController::Initialize() {
  if (_selectedInstance->IsViewElement()) return;
  _otherInstances = GetStage().GetInstances(_selectedInstance->GetEntity());
  std::erase_if(_otherInstances,
                [this](const auto& each) { return !each || _selectedInstance->IsSelected(*each); });
  if (!transformWidget || !_selectedInstance->IsManipulationAllowed()) return;
  const auto store = [rooms = editor->roomManager](Instance& changed) {
    rooms->CurrentWorld()->AddOrUpdateInfo(changed);
  };
  transformWidget->SelectInstance(*_selectedInstance->GetInstance(), _otherInstances, store,
                                  editor->Builder()->allowedManipulationTypes);
}

void ManipulationController::Process(const Gesture& gesture) {
  if (gesture.type == InputGesture::Press) StartDrag(gesture);
  if (gesture.type == InputGesture::Release) StopDrag(gesture);
  // A short and quick drag is called a tap, too.
  if (gesture.type == InputGesture::Tap && !_hasMoved) SelectAt(gesture);
  if (_translationManipulator) Drag(gesture);
}

bool ManipulationController::CanReach() const {
  return !_translationManipulator && _editorState->FocusMode() != EntityFocusMode::Instance;
}

// ---- Selecting

void ManipulationController::SelectAt(const Gesture& tap) {
  // An instance stands there once for each of its colliders.
  auto found = editor->raycaster->RayOrSphereCastAllInstances(tap.position);
  const bool isChosen = std::erase(found, _selectedInstance->GetInstance()) > 0;
  // Who holds the chosen one is about to drag it.
  if (isChosen && !tap.tap) return;
  if (found.empty() || !CanReach()) return editor->events->onBack();
  // The one that was selected longest ago: taps go round a pile.
  _selectedInstance->SetInstance(**std::ranges::min_element(found, {}, LastSelected), true);
}

// ---- Moving

void ManipulationController::StartDrag(const Gesture& gesture) {
  _hasMoved = false;
  Instance* selected = _selectedInstance->GetInstance();
  if (!selected || !CanReach() || !_selectedInstance->IsManipulationAllowed()) return;
  const auto found = editor->raycaster->RayOrSphereCastAllInstances(gesture.position);
  if (std::ranges::find(found, selected) == found.end()) return;
  const bool modifyAll = transformWidget && transformWidget->ModifyAll();
  _translationManipulator = editor->Builder()->CreateTranslationManipulator(*editor->raycaster, *selected,
                                                                            _otherInstances, modifyAll);
  ShowTranslation(gesture);
}

void ManipulationController::StopDrag(const Gesture& gesture) {
  if (!_translationManipulator) return;
  ShowTranslation(gesture);
  _translationManipulator = nullptr;
  if (_hasMoved) editor->events->onInstanceChanged();
}

void ManipulationController::Drag(const Gesture& gesture) {
  ShowTranslation(gesture);
  for (const auto& moved : _translationManipulator->ProcessGesture(gesture)) {
    editor->roomManager->CurrentWorld()->AddOrUpdateInfo(*moved);
    _hasMoved = true;
  }
}

void ManipulationController::ShowTranslation(const Gesture& gesture) const {
  if (transformWidget) transformWidget->ShowTranslation(gesture);
}

}  // namespace Kelbo
