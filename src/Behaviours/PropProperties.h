#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"
#include "Tables/PropSlots.h"

namespace Engine {
class AssetStore;
class TrailRenderer;
}  // namespace Engine

// What instances carry in their hands, and leave behind them.
namespace Kelbo {

class BoolParameterType;
class ColorData;
class ColorParameterType;
class InstancePropSlot;
class NumberParameterType;
class PropSlotsParameterType;
class VectorParameterType;

// Declares the kinds of this file.
void RegisterPropProperties(Engine::AssetStore& assets);

// Models by their addresses. Each slot of a type shows the same one.
class InstanceProps final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceProps>& f);

  void LoadProp(PropSlotType type, const std::string& address);
  void ClearSlot(PropSlotType type);
  void ClearAll();
  // The skin's slots, with what is stored for them.
  void ReloadSlots();
  void OnInstanceReloaded() override;

 private:
  void Fill(InstancePropSlot& slot, const std::string& address);

  InstanceParameter<std::shared_ptr<PropSlots>> _slotValues;
  std::vector<Engine::Ref<InstancePropSlot>> _slots;
};
class PropsProperty final : public PropertyOf<PropsProperty, InstanceProps> {
 public:
  static void Describe(Engine::Fields<PropsProperty>& f);
  PropsProperty();

 private:
  std::shared_ptr<PropSlotsParameterType> _slotValues;
};

// A band that fades behind whatever moves.
class InstancePropertyTrailRenderer final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyTrailRenderer>& f);
  void StartProperty(Game& game) override;
  void StopProperty() override;
  void OnParameterUpdated() override;

 private:
  InstanceParameter<Number> _startWidth, _endWidth, _lifetime;
  InstanceParameter<Engine::Vector3> _offset;
  InstanceParameter<std::shared_ptr<ColorData>> _startColor, _endColor;
  InstanceParameter<bool> _isEmitting;
  Engine::Ref<Engine::TrailRenderer> _renderer;  // on an object of its own
};
class PropertyTrailRenderer final : public PropertyOf<PropertyTrailRenderer, InstancePropertyTrailRenderer> {
 public:
  static void Describe(Engine::Fields<PropertyTrailRenderer>& f);
  PropertyTrailRenderer();

 private:
  std::shared_ptr<NumberParameterType> _startWidth, _endWidth, _lifetime;
  std::shared_ptr<VectorParameterType> _offset;
  std::shared_ptr<ColorParameterType> _startColor, _endColor;
  std::shared_ptr<BoolParameterType> _isEmitting;
};

}  // namespace Kelbo
