#pragma once

#include "Engine/Scene/Component.h"

namespace Engine {

// Fades and blocks all that lies below its object. Groups in groups add up.
class OpacityGroup final : public Component {
 public:
  float alpha = 1;
  // Off: touches go through to what lies behind.
  bool catchesPointers = true;

  // Off: its controls don't react, but still catch touches.
  bool IsInteractable() const { return _interactable; }
  void SetInteractable(bool interactable);

  void OnEnabled() override;
  void OnDisabled() override;

 private:
  bool _interactable = true;
};

}  // namespace Engine
