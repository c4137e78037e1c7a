#include "Editor/ViewControllers.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Behaviours/EntitySettings.h"
#include "Behaviours/InstanceSkinUI.h"
#include "Editor/EditorEvents.h"
#include "Editor/PaintModeController.h"
#include "Editor/SelectedInstanceData.h"
#include "Editor/TransformWidget.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/RectTransform.h"
#include "Runtime/EntitySpriteGenerator.h"
#include "Runtime/Instance.h"
#include "Runtime/LevelBuilderBase.h"
#include "Runtime/RoomManager.h"

namespace Kelbo {

// ---- ViewSelectionController

void ViewSelectionController::OnCreated() {
  // An element may have come back that belongs to another screen.
  editor->events->onInstanceChanged.Add(*this, [this] {
    if (IsLive()) UpdateView();
  });
}

void ViewSelectionController::OnEnabled() {
  _selectedInstance->Deselect();
  paintModeController->SetPaintModeActive(false);
  UpdateView();
}

void ViewSelectionController::ShowView(int index) {
  _currentViewIndex = index;
  if (IsLive()) UpdateView();
}

void ViewSelectionController::UpdateView() const {
  if (viewIndicator) viewIndicator->SetText(std::to_string(_currentViewIndex));
  for (const auto& instance : GetStage().Instances())
    if (const auto* skin = instance ? instance->GetProperty<InstanceSkinUI>() : nullptr)
      instance->Object().SetActive(float(skin->viewIndex.Value()) == float(_currentViewIndex));
}

void ViewSelectionController::PutInCurrentView(const Instance& element) const {
  PropertyState& state = *element.GetEntity().GetPropertyState<SkinPropertyUI>();
  state.GetParameter(*EntitySettings::FindType("SkinUI.viewIndex"))
      ->SetValue(RuleValue(Number(float(_currentViewIndex))));
  state.GetProperty()->UpdateInstance(element, state);
  UpdateView();
  // New elements of a kind all begin at the same place.
  constexpr int attempts = 8;
  for (int i = 0; i < attempts && IsOnAnother(element); ++i) {
    const Engine::RectTransform& rect = *Engine::RectTransform::Of(element.Object());
    const float way = (rect.Height() + 8) * (rect.AnchorMin().y < 0.5f ? 1 : -1);
    state.GetParameter(*EntitySettings::FindType("SkinUI.anchoredPosition"))
        ->SetValue(RuleValue(Engine::Vector3(rect.AnchoredPosition().x, rect.AnchoredPosition().y + way, 0)));
    state.GetProperty()->UpdateInstance(element, state);
  }
}

bool ViewSelectionController::IsOnAnother(const Instance& element) const {
  const Engine::RectTransform& rect = *Engine::RectTransform::Of(element.Object());
  const auto middle = [](const Engine::RectTransform& each) {
    return each.AnchoredPosition() + Engine::Vector2(0.5f - each.Pivot().x, 0) * each.Width() +
           Engine::Vector2(0, 0.5f - each.Pivot().y) * each.Height();
  };
  return std::ranges::any_of(GetStage().Instances(), [&](const auto& other) {
    const auto* skin = other && other != &element ? other->template GetProperty<InstanceSkinUI>() : nullptr;
    if (!skin || skin->viewIndex.Value().ToInt() != _currentViewIndex) return false;
    const Engine::RectTransform& taken = *Engine::RectTransform::Of(other->Object());
    const Engine::Vector2 way = middle(taken) - middle(rect), room = (taken.Size() + rect.Size()) / 2;
    return taken.AnchorMin() == rect.AnchorMin() && std::abs(way.x) < room.x && std::abs(way.y) < room.y;
  });
}

void ViewSelectionController::Process(const Gesture& gesture) {
  if (gesture.type != InputGesture::Tap) return;
  if (Instance* element = GetStage().PickUIInstance(gesture.position))
    _selectedInstance->SetInstance(*element, true);
}

// ---- ViewManipulationController

void ViewManipulationController::OnEnabled() {
  _isHeld = false;
  if (!transformWidget) return;
  transformWidget->SetVisible(true);
  _edited = _selectedInstance->IsViewElement() ? _selectedInstance->GetInstance() : nullptr;
  if (!_edited) return;
  const auto store = [rooms = editor->roomManager](Instance& changed) {
    rooms->GetView().AddOrUpdateInfo(changed);
  };
  transformWidget->SelectInstance(*_edited, {}, store, editor->Builder()->allowedManipulationTypes);
}

void ViewManipulationController::OnDisabled() {
  if (transformWidget) transformWidget->SetVisible(false);
  if (_edited && _edited->Object().IsLive() && uiEntitySpriteGenerator && !IsDying())
    uiEntitySpriteGenerator->GenerateForInstance(*_edited);
}

void ViewManipulationController::Process(const Gesture& gesture) {
  switch (gesture.type) {
    case InputGesture::Press:
      _isHeld = IsOnEdited(gesture.position);
      _isDragged = false;
      break;
    case InputGesture::Drag:
    case InputGesture::UIDrag:  // over a button
      if (_isHeld) Drag(gesture);
      break;
    case InputGesture::Release:
      if (_isHeld && _isDragged) Drag(gesture);
      [[fallthrough]];
    case InputGesture::Pinch:
      if (std::exchange(_isHeld, false) && _isDragged) mover->Pull(PointerGestureType::PointerUp, gesture);
      break;
    case InputGesture::Tap:
      // Who holds it is about to drag it, whatever else lies there.
      if (!_isDragged && (gesture.tap || !IsOnEdited(gesture.position))) SelectAt(gesture.position);
      break;
    default:
      break;
  }
}

bool ViewManipulationController::IsOnEdited(Engine::Vector2 point) const {
  return _edited && _edited->GetProperty<InstanceSkinUI>()->IsAt(point);
}

void ViewManipulationController::Drag(const Gesture& gesture) {
  if (!std::exchange(_isDragged, true)) {
    mover->Pull(PointerGestureType::PointerDown, gesture);
    mover->Pull(PointerGestureType::BeginDrag, gesture);
  }
  mover->Pull(PointerGestureType::OnDrag, gesture);
}

void ViewManipulationController::SelectAt(Engine::Vector2 point) const {
  Instance* element = GetStage().PickUIInstance(point);
  if (!element)
    editor->events->onBack();
  else if (element != _selectedInstance->GetInstance())
    _selectedInstance->SetInstance(*element, true);
}

}  // namespace Kelbo
