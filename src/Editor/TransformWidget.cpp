#include "Editor/TransformWidget.h"

#include <cmath>

#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Interface/Toggle.h"
#include "Engine/Rendering/Camera.h"
#include "Engine/Scene/SceneObject.h"
#include "Engine/Text/Format.h"
#include "Runtime/InputListener.h"
#include "Runtime/InstanceTransform.h"

namespace Kelbo {

using Engine::Vector2;
using Engine::Vector3;

// ---- TransformIcon

void TransformIcon::Raise(PointerGestureType gesture, const Engine::Pointer& pointer) {
  onGesture({gesture, pointer.position, _initialPointerPosition, pointer.position - _initialPointerPosition},
            type, axes);
}

void TransformIcon::Pull(PointerGestureType gesture, const Gesture& finger) {
  onGesture({gesture, finger.position, finger.startPosition, finger.position - finger.startPosition}, type,
            axes);
}

void TransformIcon::OnPointerDown(const Engine::Pointer& pointer) {
  _canClick = true;
  _initialPointerPosition = pointer.position;
  Raise(PointerGestureType::PointerDown, pointer);
}

void TransformIcon::OnPointerUp(const Engine::Pointer& pointer) {
  Raise(PointerGestureType::PointerUp, pointer);
}

void TransformIcon::OnDragBegin(const Engine::Pointer& pointer) {
  _canClick = false;
  Raise(PointerGestureType::BeginDrag, pointer);
}

void TransformIcon::OnDrag(const Engine::Pointer& pointer) {
  _canClick = false;
  Raise(PointerGestureType::OnDrag, pointer);
}

void TransformIcon::Click() {
  if (_canClick) onClick(type);
}

// ---- TransformInfo

static std::string ToText(Vector3 vector) {
  return Engine::Format("{0:0.##}  {1:0.##}  {2:0.##}", vector.x, vector.y, vector.z);
}

void TransformInfo::OnGesture(const PointerGesture& gesture, ManipulationType type, ManipulationAxis axes) {
  if (gesture.type == PointerGestureType::PointerUp) return ClearText();
  if (!_currentInstance) return;
  switch (type) {
    case ManipulationType::Size:
      return Show(Engine::Format(scaleFormat, ToText(_currentInstance->GetTransform().LocalScale())));
    case ManipulationType::Rotation:
      return Show(Engine::Format(rotationFormat,
                                 axes == ManipulationAxis::X   ? "X"
                                 : axes == ManipulationAxis::Y ? "Y"
                                 : axes == ManipulationAxis::Z ? "Z"
                                                               : "",
                                 GetRotationComponent(axes)));
    case ManipulationType::Height:
    case ManipulationType::Translate:
      return Show(
          Engine::Format(translationFormat, ToText(_currentInstance->GetInstanceTransform().Position())));
    default:
      return;
  }
}

void TransformInfo::OnGesture(const Gesture& gesture, ManipulationType type, ManipulationAxis axes) {
  if (gesture.type == InputGesture::Press) OnGesture({PointerGestureType::PointerDown}, type, axes);
  if (gesture.type == InputGesture::Drag) OnGesture({PointerGestureType::OnDrag}, type, axes);
  if (gesture.type == InputGesture::Release) OnGesture({PointerGestureType::PointerUp}, type, axes);
}

int TransformInfo::GetRotationComponent(ManipulationAxis axis) const {
  const Vector3 angles = _currentInstance->GetInstanceTransform().Rotation().ToEuler();
  switch (axis) {
    case ManipulationAxis::X:
      return Engine::RoundToInt(angles.x);
    case ManipulationAxis::Y:
      return Engine::RoundToInt(angles.y);
    case ManipulationAxis::Z:
      return Engine::RoundToInt(angles.z);
    default:
      return 0;
  }
}

void TransformInfo::Show(const std::string& text) {
  _clearing.Stop();
  infoText->SetText(text);
  // Its ground shows only behind a text.
  infoText->Object().Parent()->SetActive(!text.empty());
}

void TransformInfo::FlashText(const std::string& text) {
  Show(text);
  if (IsLive()) _clearing = StartRoutine(ClearLater());
}

Engine::Routine TransformInfo::ClearLater() {
  co_await Engine::Wait::RealSeconds(duration);
  infoText->SetText("");
  infoText->Object().Parent()->SetActive(false);
}

// ---- UITransformProjector

void UITransformProjector::OnLateUpdate() {
  if (_transformToFollow) GetTransform().SetPosition(KeepInRoom(FindPlace()));
}

Vector3 UITransformProjector::FindPlace() const {
  if (!isUsingScreenPosition) return _transformToFollow->transform.Position();
  if (const auto* element = Engine::RectTransform::Of(*_transformToFollow)) return element->WorldCenter();
  const Engine::Camera* camera = Engine::Camera::Main();
  if (!camera) return GetTransform().Position();
  return Vector3(camera->WorldToScreen(_transformToFollow->transform.Position() + _worldOffset).XY());
}

Vector3 UITransformProjector::KeepInRoom(Vector3 place) const {
  const auto* own = Engine::RectTransform::Of(Object());
  if (!room || !own) return place;
  const auto outer = room->WorldCorners(), inner = own->WorldCorners();
  const Vector3 now = GetTransform().Position(), wanted = place;
  const auto lowest = [&](int axis) { return outer[0][axis] + now[axis] - inner[0][axis]; };
  const auto highest = [&](int axis) { return outer[2][axis] + now[axis] - inner[2][axis]; };
  for (int axis = 0; axis < 2; ++axis) {
    const float low = lowest(axis), high = highest(axis);
    place[axis] = low < high ? Engine::Clamp(place[axis], low, high) : (low + high) / 2;
  }
  // Pushed aside, it would cover what it follows, which could not be dragged any more:
  // there it stands above that, or below, or beside it.
  const float height = inner[2].y - inner[0].y, width = inner[2].x - inner[0].x;
  if (std::abs(place.x - wanted.x) < height / 6) return place;
  const float above = 0.75f * height, beside = width / 2 + height / 3;
  for (const auto& [axis, step] : {std::pair(1, above), {1, -above}, {0, -beside}, {0, beside}}) {
    const float moved = wanted[axis] + step;
    if (moved < lowest(axis) || moved > highest(axis)) continue;
    place[axis] = moved;
    break;
  }
  return place;
}

// ---- TransformWidget

void TransformWidget::SetVisible(bool visible) { Object().SetActive(visible); }

void TransformWidget::SelectInstance(Instance& instance, Stage::InstanceList others,
                                     InstanceUpdated onUpdated, ManipulationType allowed) {
  for (const auto& manipulator : manipulators) manipulator->Initialise(instance, others, onUpdated);
  uiTransformProjector->SetTransformToFollow(instance.Object());
  info->SetInstance(instance);
  enabledToggle->SetOn(EnabledManipulator::IsThereFromStart(instance));
  allToggle->Object().SetActive(!others.empty());
  allToggle->SetOn(false);
  const auto& prototype = instance.GetEntity().Prototype();
  const ManipulationType own = (prototype ? *prototype : instance.GetEntity()).allowedManipulationTypes;
  _currentInstanceManipulationFlags = ManipulationType(int(allowed) & int(own));
  HidePerAxisIcons();
  if (createKitButton) createKitButton->SetActive(isKittable && isKittable(instance));
  info->ClearText();
  // A drag may have ended unseen.
  OnDragEnded();
}

void TransformWidget::ShowTranslation(const Gesture& gesture) {
  info->OnGesture(gesture, ManipulationType::Translate, ManipulationAxis::All);
  // The finger may run over the handles.
  if (gesture.type == InputGesture::Press) body->catchesPointers = false;
  if (gesture.type == InputGesture::Drag) OnBeginDrag(ManipulationType::Translate);
  if (gesture.type == InputGesture::Release) OnDragEnded();
}

void TransformWidget::UpdateIconVisibility() {
  const int allowed = int(_currentInstanceManipulationFlags);
  for (const auto& icon : icons) icon->Object().SetActive((int(icon->type) & allowed) == int(icon->type));
}

void TransformWidget::OnGesture(const PointerGesture& gesture, ManipulationType type, ManipulationAxis) {
  if (gesture.type == PointerGestureType::PointerUp) OnDragEnded();
  if (gesture.type == PointerGestureType::BeginDrag) OnBeginDrag(type);
}

void TransformWidget::OnBeginDrag(ManipulationType type) {
  toggles->SetActive(false);
  for (const auto& icon : icons)
    if (icon->type != type) icon->Object().SetActive(false);
}

void TransformWidget::OnDragEnded() {
  toggles->SetActive(true);
  body->catchesPointers = true;
  UpdateIconVisibility();
}

void TransformWidget::ToggleModifyAll(bool setModifyAll) {
  _modifyAll = setModifyAll;
  for (const auto& manipulator : manipulators) manipulator->SetModifyAll(setModifyAll);
}

void TransformWidget::HidePerAxisIcons() {
  for (const auto& [type, root] : perAxisIconRoots) root->SetActive(false);
}

// They share one place.
void TransformWidget::ShowPerAxisIcons(ManipulationType type) {
  HidePerAxisIcons();
  if (const auto* root = perAxisIconRoots.Find(type)) (*root)->SetActive(true);
}

}  // namespace Kelbo
