/*
 * Scales the shown object to factor on a press and back to 1 afterwards. Only the press asks
 * CanResize, so an element whose control is switched off while pressed still returns to its size.
 */
#include "Engine/Interface/PressEffect.h"

#include "Engine/Interface/Control.h"
#include "Engine/Interface/RectTransform.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

bool PressEffect::CanResize() const {
  const auto* control = Object().GetComponent<Control>();
  return !control || control->IsInteractable();
}

void PressEffect::ToggleResize(bool resize) {
  SceneObject& shown = rectTransform ? rectTransform->Object() : Object();
  // Sets the scale outright, so the resting scale is 1.
  shown.transform.SetLocalScale(Vector3::One * (resize ? factor : 1));
}

void PressEffect::OnPointerDown(const Pointer&) {
  if (CanResize()) ToggleResize(true);
}

}  // namespace Engine
