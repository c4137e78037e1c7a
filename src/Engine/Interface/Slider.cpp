#include "Engine/Interface/Slider.h"

#include "Engine/Interface/RectTransform.h"
#include "Engine/Math/Functions.h"
#include "Engine/Scene/SceneObject.h"

namespace Engine {

void Slider::SetRange(float min, float max) {
  _min = min;
  _max = max;
  SetValueSilently(_value);
  ShowValue();
}

void Slider::Set(float value, bool loud) {
  // Not-a-number stays out.
  value = value >= _min ? std::min(value, _max) : _min;
  if (wholeNumbers) value = std::nearbyint(value);
  if (value == _value) return;
  _value = value;
  ShowValue();
  if (loud) onChanged(_value);
}

void Slider::ShowValue() {
  float share = InverseLerp(_min, _max, _value);
  if (handle) handle->SetAnchors({share, handle->AnchorMin().y}, {share, handle->AnchorMax().y});
  if (fill) fill->SetAnchorMax({share, fill->AnchorMax().y});
}

void Slider::OnPointerDown(const Pointer& pointer) {
  Control::OnPointerDown(pointer);
  MoveTo(pointer);
}

void Slider::MoveTo(const Pointer& pointer) {
  if (!IsInteractable()) return;
  SceneObject* track = handle ? handle->Object().Parent() : &Object();
  RectTransform* rect = RectTransform::Of(*track);
  auto point = rect->ScreenToLocal(pointer.position);
  if (!point) return;
  Rect area = rect->GetRect();
  SetValue(Lerp(_min, _max, InverseLerp(area.x, area.Max().x, point->x)));
}

}  // namespace Engine
