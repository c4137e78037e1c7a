#pragma once

#include "Engine/Interface/Pointer.h"
#include "Engine/Scene/Component.h"

namespace Engine {

class RectTransform;

// Shrinks an element a little while a finger presses it, unless it is switched off.
class PressEffect : public Component, public PressHandler {
 public:
  // The object itself where none is set.
  Ref<RectTransform> rectTransform;
  float factor = 0.96f;

  bool CanResize() const;
  virtual void ToggleResize(bool resize);

  void OnPointerDown(const Pointer&) override;
  void OnPointerUp(const Pointer&) override { ToggleResize(false); }
  void OnPointerExit(const Pointer&) override { ToggleResize(false); }
  void OnDisabled() override { ToggleResize(false); }
};

}  // namespace Engine
