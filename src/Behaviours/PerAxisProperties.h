#pragma once

#include <memory>

#include "Behaviours/InstanceSkin.h"
#include "Storage/Number.h"

namespace Engine {
class AssetStore;
class Transform;
}  // namespace Engine

// Shift, turn and stretch how an instance looks.
namespace Kelbo {

class NumberParameterType;

// Declares the kinds of this file.
void RegisterPerAxisProperties(Engine::AssetStore& assets);

class InstancePropertyPerAxis : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyPerAxis>& f);

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override;
  void RemoveProperty() override;

 protected:
  virtual void Apply(Engine::Transform& skin, const InstanceSkin& initial, Engine::Vector3 value) const = 0;
  // As it was made.
  virtual void Restore(Engine::Transform& skin, const InstanceSkin& initial) const = 0;

 private:
  void Apply() const;

  InstanceParameter<Number> _x, _y, _z;
  Engine::Ref<InstanceSkin> _skin;
};
class PropertyPerAxis : public ComponentProperty {
 public:
  static void Describe(Engine::Fields<PropertyPerAxis>& f);

 protected:
  void AddAxes(float usual, float min, float max);

 private:
  std::shared_ptr<NumberParameterType> _x, _y, _z;
};

class InstancePropertyPerAxisOffset final : public InstancePropertyPerAxis {
  void Apply(Engine::Transform& skin, const InstanceSkin& initial, Engine::Vector3 value) const override;
  void Restore(Engine::Transform& skin, const InstanceSkin& initial) const override;
};
class PropertyPerAxisOffset final
    : public PropertyOf<PropertyPerAxisOffset, InstancePropertyPerAxisOffset, PropertyPerAxis> {
 public:
  PropertyPerAxisOffset();
};

// In degrees, in place of the skin's own.
class InstancePropertyPerAxisRotation final : public InstancePropertyPerAxis {
  void Apply(Engine::Transform& skin, const InstanceSkin& initial, Engine::Vector3 value) const override;
  void Restore(Engine::Transform& skin, const InstanceSkin& initial) const override;
};
class PropertyPerAxisRotation final
    : public PropertyOf<PropertyPerAxisRotation, InstancePropertyPerAxisRotation, PropertyPerAxis> {
 public:
  PropertyPerAxisRotation();
};

class InstancePropertyPerAxisScale final : public InstancePropertyPerAxis {
  void Apply(Engine::Transform& skin, const InstanceSkin& initial, Engine::Vector3 value) const override;
  void Restore(Engine::Transform& skin, const InstanceSkin& initial) const override;
};
class PropertyPerAxisScale final
    : public PropertyOf<PropertyPerAxisScale, InstancePropertyPerAxisScale, PropertyPerAxis> {
 public:
  PropertyPerAxisScale();
};

}  // namespace Kelbo
