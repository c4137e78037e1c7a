#pragma once

#include <optional>
#include <utility>

#include "Engine/Interface/Control.h"

namespace Engine {

class RectTransform;

// An on-screen stick: its handle follows the finger within the element.
class Joystick final : public Control, public DragHandler {
 public:
  Ref<RectTransform> handle;
  // Keeps the stick at its resting place.
  bool isLockedToDefaultOffset = false;

  // Each part from -1 to 1; together at most 1 long.
  const Vector2& Deflection() const { return _deflection; }
  bool IsTouched() const { return _isTouched; }

  void OnPointerDown(const Pointer& pointer) override;
  void OnPointerUp(const Pointer& pointer) override;
  void OnDrag(const Pointer& pointer) override;
  // Thumbs rest on it while the game around it starts anew.
  bool TakesOver() const override { return true; }
  void OnEnabled() override;
  void OnDisabled() override;
  void OnLateUpdate() override;

 private:
  void MoveTo(const Vector2& finger);
  void Resume();
  void SetDeflection(const Vector2& deflection);

  Vector2 _deflection;
  bool _isTouched = false;
  // The last finger that came onto it: it may still be there when the stick comes back.
  std::optional<std::pair<int64_t, Vector2>> _thumb;  // and where it was pressed
};

}  // namespace Engine
