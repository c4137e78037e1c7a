#pragma once

#include "Engine/Interface/Pointer.h"
#include "Engine/Scene/Component.h"

namespace Engine {

// What the player can operate. Its graphics show whether it is pressed or off.
class Control : public Component, public PressHandler {
 public:
  // Its own switch; groups around it can switch it off as well.
  bool IsInteractable() const;
  void SetInteractable(bool interactable);

  bool IsPressed() const { return _isPressed; }
  // Tints the graphics of its object and of those below it that belong to no
  // other control.
  void ShowState();

  void OnPointerDown(const Pointer&) override;
  void OnPointerUp(const Pointer&) override;

  void OnEnabled() override { ShowState(); }
  void OnDisabled() override;
  void OnChildrenChanged() override { ShowState(); }

 private:
  bool _interactable = true;
  bool _isPressed = false;
};

}  // namespace Engine
