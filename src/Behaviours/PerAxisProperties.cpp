#include "Behaviours/PerAxisProperties.h"

#include "Behaviours/ParameterSetup.h"
#include "Engine/Assets/AssetStore.h"

namespace Kelbo {

using Engine::Transform;
using Engine::Vector3;

static void SetAxes(const PerAxisSettings& axes, float least, float most, float usual) {
  for (const auto* axis : {&axes.x, &axes.y, &axes.z}) NumberBetween(least, most, usual)(axis->Type());
}

void InstancePropertyPerAxis::Describe(Engine::Fields<InstancePropertyPerAxis>& f) {
  f.Require<SkinProperty>(&InstancePropertyPerAxis::_skin);
}

void InstancePropertyPerAxis::Apply() const {
  if (_skin && _skin->CurrentSkinInstance())
    Apply(_skin->CurrentSkinInstance()->transform, *_skin, {x.Value(), y.Value(), z.Value()});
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

PropertyPerAxisOffset::PropertyPerAxisOffset()
    : PropertyFor("c387716c-4949-4825-bea8-b3df0463c0ef", "Shift", "Shows it a little beside its place.") {
  SetAxes(*this, -10, 10, 0);
}
void InstancePropertyPerAxisOffset::Apply(Transform& skin, const InstanceSkin& initial, Vector3 value) const {
  skin.SetLocalPosition(initial.initialSkinPosition + value);
}
void InstancePropertyPerAxisOffset::Restore(Transform& skin, const InstanceSkin& initial) const {
  skin.SetLocalPosition(initial.initialSkinPosition);
}

// ---- Rotation

PropertyPerAxisRotation::PropertyPerAxisRotation()
    : PropertyFor("247b4bb7-f66f-46f6-86b0-214a7edf202e", "Tilt", "Shows it turned or tilted.") {
  SetAxes(*this, -180, 180, 0);
}
void InstancePropertyPerAxisRotation::Apply(Transform& skin, const InstanceSkin&, Vector3 value) const {
  skin.SetLocalEuler(value);
}
void InstancePropertyPerAxisRotation::Restore(Transform& skin, const InstanceSkin& initial) const {
  skin.SetLocalEuler(initial.initialSkinRotation);
}

// ---- Scale

PropertyPerAxisScale::PropertyPerAxisScale()
    : PropertyFor("a07f6f67-98f1-48e4-a2cb-65c3ea361453", "Stretch", "Makes it wider, taller or longer.") {
  SetAxes(*this, 0, 10, 1);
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
