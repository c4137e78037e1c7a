/*
 * Holds what controls share: whether they react, whether they are pressed, and the tint that shows
 * it. Changes of either state end in ShowState, which tints the graphics below the control.
 */
#include "Engine/Interface/Control.h"

#include <cmath>

#include "Engine/Interface/Icon.h"
#include "Engine/Interface/InterfaceTheme.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {
namespace {

void Tint(SceneObject& object, const Color& tint) {
  for (Graphic* graphic : object.GetComponents<Graphic>()) {
    graphic->tint = tint;
    // Texts stay readable, those on strong colours most of all.
    const bool isText = dynamic_cast<Label*>(graphic) || dynamic_cast<Icon*>(graphic);
    // The root fades text less than its surroundings: at 0.5 for a control that is off, text keeps
    // 0.71.
    if (isText) graphic->tint.a = graphic->color == InterfaceTheme::Get().onAccent ? 1 : std::sqrt(tint.a);
  }
  // Nested controls are skipped with all below them, as they show their own state.
  for (SceneObject* child : object.Children())
    if (!child->GetComponent<Control>()) Tint(*child, tint);
}

}  // namespace

bool Control::IsInteractable() const {
  if (!_interactable) return false;
  // Starts at the control's own object; one group that is off, at any height, is enough.
  for (const SceneObject* object = &Object(); object; object = object->Parent())
    if (auto* group = object->GetComponent<OpacityGroup>(); group && !group->IsInteractable()) return false;
  return true;
}

void Control::SetInteractable(bool interactable) {
  _interactable = interactable;
  ShowState();
}

void Control::ShowState() {
  Color tint = Color::White;
  if (!IsInteractable())
    tint.a = 0.5f;
  else if (_isPressed)
    tint = {0.86f, 0.86f, 0.86f};
  Tint(Object(), tint);
}

void Control::OnPointerDown(const Pointer&) {
  if (!IsInteractable()) return;
  _isPressed = true;
  ShowState();
}

// Does not ask whether the control is interactable, so one switched off during a press is still
// released.
void Control::OnPointerUp(const Pointer&) {
  _isPressed = false;
  ShowState();
}

void Control::OnDisabled() { _isPressed = false; }

}  // namespace Engine
