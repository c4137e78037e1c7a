/*
 * Keeps whether the controls below react, and has them show it when that changes.
 */
#include "Engine/Interface/OpacityGroup.h"

#include "Engine/Interface/Control.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

void OpacityGroup::SetInteractable(bool interactable) {
  if (interactable == _interactable) return;
  _interactable = interactable;
  // The new value is already set here, for controls that ask for it while they show their state.
  for (Control* control : Object().AllInChildren<Control>(true)) control->ShowState();
}

void OpacityGroup::OnEnabled() { InterfaceSystem::MarkStructureChanged(); }
void OpacityGroup::OnDisabled() { InterfaceSystem::MarkStructureChanged(); }

}  // namespace Engine
