#include "Behaviours/PerAxisProperties.h"

#include "Engine/Assets/AssetStore.h"
#include "Storage/ParameterKinds.h"

namespace Kelbo {

using Engine::Transform;
using Engine::Vector3;

void PropertyPerAxis::Describe(Engine::Fields<PropertyPerAxis>& f) {
  f.Base<Property>()
      .Bind("x", &PropertyPerAxis::_x)
      .Bind("y", &PropertyPerAxis::_y)
      .Bind("z", &PropertyPerAxis::_z);
}
void InstancePropertyPerAxis::Describe(Engine::Fields<InstancePropertyPerAxis>& f) {
  f.Bind("x", &InstancePropertyPerAxis::_x)
      .Bind("y", &InstancePropertyPerAxis::_y)
      .Bind("z", &InstancePropertyPerAxis::_z)
      .Require<SkinProperty>(&InstancePropertyPerAxis::_skin);
}

void PropertyPerAxis::AddAxes(float usual, float min, float max) {
  const auto add = [&](std::string_view key, std::string name) {
    return AddParameter<NumberParameterType>(key, std::move(name), [&](auto& type) {
      type.defaultValue = usual;
      type.minValue = min;
      type.maxValue = max;
      type.isPerInstance = true;
    });
  };
  _x = add("x", "Left and right");
  _y = add("y", "Up and down");
  _z = add("z", "Forward and back");
}

void InstancePropertyPerAxis::Apply() const {
  if (_skin && _skin->CurrentSkinInstance())
    Apply(_skin->CurrentSkinInstance()->transform, *_skin, {_x.Value(), _y.Value(), _z.Value()});
}
void InstancePropertyPerAxis::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  Apply();
}
void InstancePropertyPerAxis::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  Apply();
}
void InstancePropertyPerAxis::OnParameterUpdated() { Apply(); }
void InstancePropertyPerAxis::RemoveProperty() {
  if (_skin && _skin->CurrentSkinInstance()) Restore(_skin->CurrentSkinInstance()->transform, *_skin);
}

// ---- Offset

PropertyPerAxisOffset::PropertyPerAxisOffset() {
  guid = "c387716c-4949-4825-bea8-b3df0463c0ef";
  handlerName = "Shift";
  description = "Shows it a little beside its place.";
  AddAxes(0, -10, 10);
}
void InstancePropertyPerAxisOffset::Apply(Transform& skin, const InstanceSkin& initial, Vector3 value) const {
  skin.SetLocalPosition(initial.initialSkinPosition + value);
}
void InstancePropertyPerAxisOffset::Restore(Transform& skin, const InstanceSkin& initial) const {
  skin.SetLocalPosition(initial.initialSkinPosition);
}

// ---- Rotation

PropertyPerAxisRotation::PropertyPerAxisRotation() {
  guid = "247b4bb7-f66f-46f6-86b0-214a7edf202e";
  handlerName = "Tilt";
  description = "Shows it turned or tilted.";
  AddAxes(0, -180, 180);
}
void InstancePropertyPerAxisRotation::Apply(Transform& skin, const InstanceSkin&, Vector3 value) const {
  skin.SetLocalEuler(value);
}
void InstancePropertyPerAxisRotation::Restore(Transform& skin, const InstanceSkin& initial) const {
  skin.SetLocalEuler(initial.initialSkinRotation);
}

// ---- Scale

PropertyPerAxisScale::PropertyPerAxisScale() {
  guid = "a07f6f67-98f1-48e4-a2cb-65c3ea361453";
  handlerName = "Stretch";
  description = "Makes it wider, taller or longer.";
  AddAxes(1, 0, 10);
}
void InstancePropertyPerAxisScale::Apply(Transform& skin, const InstanceSkin& initial, Vector3 value) const {
  skin.SetLocalScale(Vector3::Scale(initial.initialSkinScale, value));
}
void InstancePropertyPerAxisScale::Restore(Transform& skin, const InstanceSkin& initial) const {
  skin.SetLocalScale(initial.initialSkinScale);
}

void RegisterPerAxisProperties(Engine::AssetStore& assets) {
  assets.Declare<PropertyPerAxisOffset>("PerAxisOffset");
  assets.Declare<PropertyPerAxisRotation>("PerAxisRotation");
  assets.Declare<PropertyPerAxisScale>("PerAxisScale");
}

}  // namespace Kelbo
