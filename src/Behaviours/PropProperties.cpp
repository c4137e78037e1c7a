#include "Behaviours/PropProperties.h"

#include "Behaviours/InstanceSkin.h"
#include "Behaviours/OwnParts.h"
#include "Content/Cutout.h"
#include "Content/InstancePropSlot.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/LineRenderer.h"
#include "Engine/Scene/Template.h"

namespace Kelbo {

// ---- Props

PropsProperty::PropsProperty()
    : PropertyFor("606fe6b3-da09-4755-8932-6ba6a89a235f", "Hands", "Can carry things.") {}

void InstanceProps::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  ReloadSlots();
  // Others have to find them, too.
  if (_slots.empty() && AddArms()) GetInstance().ReloadInstance();
}

// Not every look was made to carry something: paintings, for one. Of what does not show, no hands
// are found, so that it gets none.
bool InstanceProps::AddArms() {
  const auto* skin = GetInstance().GetProperty<InstanceSkin>();
  Engine::SceneObject* look = skin ? skin->CurrentSkinInstance() : nullptr;
  const auto* cutout = look ? look->GetComponent<Cutout>() : nullptr;
  Engine::SceneObject* place = cutout ? cutout->side.Get() : look;
  const auto arms = Engine::App::Current().assets.Find<Engine::Template>("skin/arms");
  if (!place || !place->IsLive() || !arms) return false;
  arms->Instantiate(place);
  return true;
}

void InstanceProps::ReloadSlots() {
  _slots.clear();
  for (InstancePropSlot* slot : FindOwn<InstancePropSlot>(GetInstance())) {
    _slots.emplace_back(slot);
    if (const std::string* address = slotValues.Value()->slots.Find(slot->type)) Fill(*slot, *address);
  }
}

// A stored game may name a model that is no more.
void InstanceProps::Fill(InstancePropSlot& slot, const std::string& address) {
  try {
    slot.LoadProp(address);
    slot.Prop()->SetLayer(Object().Layer());
    // Whoever is not seen hides what he carries, too.
    auto* skin = GetInstance().GetProperty<InstanceSkin>();
    if (skin && GetInstance().isStarted) skin->OnParameterUpdated();
  } catch (...) {
    Engine::Log::CurrentException(this);
  }
}

void InstanceProps::LoadProp(PropSlotType type, const std::string& address) {
  slotValues.Value()->slots[type] = address;
  for (const auto& slot : _slots)
    if (slot && slot->type == type) Fill(*slot, address);
}

void InstanceProps::ClearSlot(PropSlotType type) {
  slotValues.Value()->slots.Erase(type);
  for (const auto& slot : _slots)
    if (slot && slot->type == type) slot->Clear();
}

void InstanceProps::ClearAll() {
  slotValues.Value()->slots.Clear();
  for (const auto& slot : _slots)
    if (slot) slot->Clear();
}

// ---- Trails

PropertyTrailRenderer::PropertyTrailRenderer()
    : PropertyFor("c5a1a477-ce1f-4669-b480-bbeee6a3c621", "Trail", "Leaves a coloured band behind it.") {}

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
  _renderer->startWidth = startWidth.Value();
  _renderer->endWidth = endWidth.Value();
  _renderer->startColor = ColorOf(startColor.Value());
  _renderer->endColor = ColorOf(endColor.Value());
  _renderer->lifetime = lifetime.Value();
  _renderer->isEmitting = isEmitting.Value();
  _renderer->GetTransform().SetLocalPosition(offset.Value());
}

void RegisterPropProperties(Engine::AssetStore& assets) {
  assets.Declare<PropsProperty>("Props");
  assets.Declare<PropertyTrailRenderer>("TrailRenderer");
}

}  // namespace Kelbo
