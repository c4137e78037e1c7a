#include "Behaviours/PropProperties.h"

#include "Behaviours/OwnParts.h"
#include "Behaviours/ParameterSetup.h"
#include "Content/InstancePropSlot.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Tables/ColorLibrary.h"

namespace Kelbo {

// ---- Props

void PropsProperty::Describe(Engine::Fields<PropsProperty>& f) {
  f.Base<Property>().Bind("slotValues", &PropsProperty::_slotValues);
}
void InstanceProps::Describe(Engine::Fields<InstanceProps>& f) {
  f.Bind("slotValues", &InstanceProps::_slotValues);
}

PropsProperty::PropsProperty() {
  guid = "606fe6b3-da09-4755-8932-6ba6a89a235f";
  handlerName = "Hands";
  description = "Can carry things.";
  // Rules put things there.
  _slotValues = AddParameter<PropSlotsParameterType>("slotValues", "Carries", [](auto& type) {
    PerInstance(type);
    type.SetHidden(true);
  });
}

void InstanceProps::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  ReloadSlots();
}

void InstanceProps::ReloadSlots() {
  _slots.clear();
  for (InstancePropSlot* slot : FindOwn<InstancePropSlot>(GetInstance())) {
    _slots.emplace_back(slot);
    if (const std::string* address = _slotValues.Value()->slots.Find(slot->type)) Fill(*slot, *address);
  }
}

// A stored game may name a model that is no more.
void InstanceProps::Fill(InstancePropSlot& slot, const std::string& address) {
  try {
    slot.LoadProp(address);
    slot.Prop()->SetLayer(Object().Layer());
  } catch (...) {
    Engine::Log::CurrentException(this);
  }
}

void InstanceProps::LoadProp(PropSlotType type, const std::string& address) {
  _slotValues.Value()->slots[type] = address;
  for (const auto& slot : _slots)
    if (slot && slot->type == type) Fill(*slot, address);
}

void InstanceProps::ClearSlot(PropSlotType type) {
  _slotValues.Value()->slots.Erase(type);
  for (const auto& slot : _slots)
    if (slot && slot->type == type) slot->Clear();
}

void InstanceProps::ClearAll() {
  _slotValues.Value()->slots.Clear();
  for (const auto& slot : _slots)
    if (slot) slot->Clear();
}

// ---- Trails

void PropertyTrailRenderer::Describe(Engine::Fields<PropertyTrailRenderer>& f) {
  f.Base<Property>()
      .Bind("startWidth", &PropertyTrailRenderer::_startWidth)
      .Bind("endWidth", &PropertyTrailRenderer::_endWidth)
      .Bind("lifetime", &PropertyTrailRenderer::_lifetime)
      .Bind("offset", &PropertyTrailRenderer::_offset)
      .Bind("startColor", &PropertyTrailRenderer::_startColor)
      .Bind("endColor", &PropertyTrailRenderer::_endColor)
      .Bind("isEmitting", &PropertyTrailRenderer::_isEmitting);
}
void InstancePropertyTrailRenderer::Describe(Engine::Fields<InstancePropertyTrailRenderer>& f) {
  f.Bind("startWidth", &InstancePropertyTrailRenderer::_startWidth)
      .Bind("endWidth", &InstancePropertyTrailRenderer::_endWidth)
      .Bind("lifetime", &InstancePropertyTrailRenderer::_lifetime)
      .Bind("offset", &InstancePropertyTrailRenderer::_offset)
      .Bind("startColor", &InstancePropertyTrailRenderer::_startColor)
      .Bind("endColor", &InstancePropertyTrailRenderer::_endColor)
      .Bind("isEmitting", &InstancePropertyTrailRenderer::_isEmitting);
}

PropertyTrailRenderer::PropertyTrailRenderer() {
  guid = "c5a1a477-ce1f-4669-b480-bbeee6a3c621";
  handlerName = "Trail";
  description = "Leaves a coloured band behind it.";
  const auto color = [](const char* usual) {
    return [=](ColorParameterType& type) {
      type.defaultValue = Engine::App::Current().assets.Find<ColorData>(usual);
      type.isPerInstance = true;
    };
  };
  _startColor = AddParameter<ColorParameterType>("startColor", "Colour at the start", color("yellow"));
  _endColor = AddParameter<ColorParameterType>("endColor", "Colour at the end", color("orange"));
  _startWidth =
      AddParameter<NumberParameterType>("startWidth", "Width at the start", NumberBetween(0, 3, 0.4f));
  _endWidth = AddParameter<NumberParameterType>("endWidth", "Width at the end", NumberBetween(0, 3, 0));
  _lifetime =
      AddParameter<NumberParameterType>("lifetime", "Seconds until it fades", NumberBetween(0.1f, 5, 0.6f));
  _offset = AddParameter<VectorParameterType>("offset", "Place", PerInstance);
  _isEmitting = AddParameter<BoolParameterType>("isEmitting", "Trail", Switch(true));
}

void InstancePropertyTrailRenderer::StartProperty(Game&) {
  if (!_renderer) _renderer = &Object().AddChild("Trail").AddComponent<Engine::TrailRenderer>();
  OnParameterUpdated();
}

void InstancePropertyTrailRenderer::StopProperty() {
  if (_renderer) _renderer->Object().Destroy();
  _renderer = nullptr;
}

void InstancePropertyTrailRenderer::OnParameterUpdated() {
  if (!_renderer) return;
  const auto colorOf = [](const std::shared_ptr<ColorData>& data) {
    return data ? data->color : Engine::Color::White;
  };
  _renderer->startWidth = _startWidth.Value();
  _renderer->endWidth = _endWidth.Value();
  _renderer->startColor = colorOf(_startColor.Value());
  _renderer->endColor = colorOf(_endColor.Value());
  _renderer->lifetime = _lifetime.Value();
  _renderer->isEmitting = _isEmitting.Value();
  _renderer->GetTransform().SetLocalPosition(_offset.Value());
}

void RegisterPropProperties(Engine::AssetStore& assets) {
  assets.Declare<PropsProperty>("Props");
  assets.Declare<PropertyTrailRenderer>("TrailRenderer");
}

}  // namespace Kelbo
