#include "Engine/Interface/Joystick.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/RectTransform.h"

namespace Engine {
namespace {

// How far the handle goes, as a part of the way to the edge.
constexpr float Travel = 0.6f;

}  // namespace

void Joystick::OnPointerDown(const Pointer& pointer) {
  Control::OnPointerDown(pointer);
  _thumb = {pointer.finger, pointer.pressPosition};
  if (!IsInteractable()) return;
  _isTouched = true;
  MoveTo(pointer.position);
}

// It may have been off for a moment under the finger.
void Joystick::OnDrag(const Pointer& pointer) {
  _isTouched = IsInteractable();
  MoveTo(pointer.position);
}

void Joystick::OnPointerUp(const Pointer& pointer) {
  Control::OnPointerUp(pointer);
  _thumb.reset();
  _isTouched = false;
  SetDeflection({});
}

void Joystick::OnEnabled() {
  Control::OnEnabled();
  Resume();
}

void Joystick::OnDisabled() {
  Control::OnDisabled();
  _isTouched = false;
  SetDeflection({});
}

void Joystick::OnLateUpdate() {
  Resume();
  if (!_isTouched || isLockedToDefaultOffset) SetDeflection({});
}

// It may be locked or switched off under the finger, which may lift meanwhile. A thumb that has
// stayed where it was steers on without moving first.
void Joystick::Resume() {
  _isTouched = false;
  if (!_thumb || !IsInteractable()) return;
  const Finger* finger = App::Current().System<Input>().FindFinger(_thumb->first);
  if (!finger || finger->isLifting || finger->startPosition != _thumb->second) return _thumb.reset();
  _isTouched = true;
  MoveTo(finger->position);
}

void Joystick::MoveTo(const Vector2& finger) {
  if (!_isTouched || isLockedToDefaultOffset) return;
  RectTransform* rect = RectTransform::Of(Object());
  auto point = rect->ScreenToLocal(finger);
  float reach = std::min(rect->Width(), rect->Height()) / 2 * Travel;
  if (point && reach > 0) SetDeflection(Vector2::ClampLength((*point - rect->GetRect().Center()) / reach, 1));
}

void Joystick::SetDeflection(const Vector2& deflection) {
  if (deflection == _deflection) return;
  _deflection = deflection;
  RectTransform* rect = RectTransform::Of(Object());
  if (handle)
    handle->SetAnchoredPosition(deflection * (std::min(rect->Width(), rect->Height()) / 2 * Travel));
}

}  // namespace Engine
