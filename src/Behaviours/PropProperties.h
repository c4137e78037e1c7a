#pragma once

#include <string>
#include <vector>

#include "Behaviours/ParameterSetup.h"
#include "Runtime/PropertyFor.h"
#include "Tables/PropSlots.h"

namespace Engine {
class TrailRenderer;
}

// What instances carry in their hands, and leave behind them.
namespace Kelbo {

class InstancePropSlot;

// Declares the kinds of this file.
void RegisterPropProperties(Engine::AssetStore& assets);

// Models by their addresses. Each slot of a type shows the same one.
struct PropsSettings {
  // Rules put things there.
  Setting<PropSlotsParameterType> slotValues{"slotValues", "Carries",
                                             [](auto& type) { type.SetHidden(true); }};
};
class InstanceProps final : public InstanceProperty, public PropsSettings {
 public:
  void LoadProp(PropSlotType type, const std::string& address);
  void ClearSlot(PropSlotType type);
  void ClearAll();
  // The skin's slots, with what is stored for them.
  void ReloadSlots();
  void OnInstanceReloaded() override;

 private:
  void Fill(InstancePropSlot& slot, const std::string& address);
  bool AddArms();

  std::vector<Engine::Ref<InstancePropSlot>> _slots;
};
class PropsProperty final : public PropertyFor<InstanceProps, PropsSettings> {
 public:
  PropsProperty();
};

// A band that fades behind whatever moves.
struct TrailSettings {
  Setting<ColorData> startColor{"startColor", "Colour at the start", ColorNamed("yellow")};
  Setting<ColorData> endColor{"endColor", "Colour at the end", ColorNamed("orange")};
  Setting<Number> startWidth{"startWidth", "Width at the start", NumberBetween(0, 3, 0.4f)};
  Setting<Number> endWidth{"endWidth", "Width at the end", NumberBetween(0, 3, 0)};
  Setting<Number> lifetime{"lifetime", "Seconds until it fades", NumberBetween(0.1f, 5, 0.6f)};
  Setting<Engine::Vector3> offset{"offset", "Place"};
  Setting<bool> isEmitting{"isEmitting", "Trail", Switch(true)};
};
class InstancePropertyTrailRenderer final : public InstanceProperty, public TrailSettings {
 public:
  void StartProperty(Game& game) override;
  void StopProperty() override;
  void OnParameterUpdated() override;

 private:
  Engine::Ref<Engine::TrailRenderer> _renderer;  // on an object of its own
};
class PropertyTrailRenderer final : public PropertyFor<InstancePropertyTrailRenderer, TrailSettings> {
 public:
  PropertyTrailRenderer();
};

}  // namespace Kelbo
