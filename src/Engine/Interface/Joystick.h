#pragma once

#include <optional>
#include <vector>

#include "Engine/Interface/Control.h"

namespace Engine {

struct Finger;
class RectTransform;

// An on-screen stick: its handle follows the thumb within the element.
class Joystick final : public Control, public DragHandler {
 public:
  // Before those that read it.
  static constexpr int updateOrder = -20;

  Ref<RectTransform> handle;
  // Keeps the stick at its resting place.
  bool isLockedToDefaultOffset = false;
  // It goes to a thumb that came down beside it, and home after that.
  bool comesToThumb = false;

  // Each part from -1 to 1; together at most 1 long.
  const Vector2& Deflection() const { return _deflection; }
  bool IsTouched() const { return IsPressed(); }

  void OnPointerDown(const Pointer& pointer) override;
  // Thumbs rest on it while the game around it starts anew.
  bool TakesOver() const override { return true; }
  void OnDisabled() override;
  void OnUpdate() override;

 private:
  // A finger that came down on it.
  struct Hand {
    int64_t finger;
    double startTime;
    Vector2 rest;           // where it steers nowhere
    bool isBeside = false;  // it came down outside of the stick
    bool steers = false;
  };

  const Finger* FindThumb();
  void ComeTo(const std::optional<Vector2>& rest);
  Vector2 DeflectionAt(const Vector2& point) const;
  void SetDeflection(const Vector2& deflection);

  std::vector<Hand> _hands;  // the first one is the thumb
  Vector2 _deflection;
  std::optional<Vector2> _home, _cameTo;
};

}  // namespace Engine
