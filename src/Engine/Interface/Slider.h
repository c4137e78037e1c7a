#pragma once

#include "Engine/Interface/Control.h"

namespace Engine {

class RectTransform;

// A value on a line from left to right. Its handle and fill are moved by their
// anchors, in the rectangles of their parents.
class Slider final : public Control, public DragHandler {
 public:
  Ref<RectTransform> handle, fill;
  bool wholeNumbers = false;

  float Min() const { return _min; }
  float Max() const { return _max; }
  // Silent; the value comes along.
  void SetRange(float min, float max);

  float Value() const { return _value; }
  // Clamped to the range.
  void SetValue(float value) { Set(value, true); }
  void SetValueSilently(float value) { Set(value, false); }
  Event<float> onChanged;

  void ShowValue();

  void OnPointerDown(const Pointer& pointer) override;
  void OnDrag(const Pointer& pointer) override { MoveTo(pointer); }
  void OnCreated() override { ShowValue(); }

 private:
  void Set(float value, bool loud);
  void MoveTo(const Pointer& pointer);

  float _min = 0, _max = 1, _value = 0;
};

}  // namespace Engine
