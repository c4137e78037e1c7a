#pragma once

#include "Behaviours/InstanceSkin.h"
#include "Runtime/PropertyFor.h"

namespace Engine {
class AssetStore;
class Transform;
}  // namespace Engine

// Shift, turn and stretch how an instance looks.
namespace Kelbo {

// Declares the kinds of this file.
void RegisterPerAxisProperties(Engine::AssetStore& assets);

struct PerAxisSettings {
  Setting<Number> x{"x", "Left and right"};
  Setting<Number> y{"y", "Up and down"};
  Setting<Number> z{"z", "Forward and back"};
};
class InstancePropertyPerAxis : public InstanceProperty, public PerAxisSettings {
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

  Engine::Ref<InstanceSkin> _skin;
};

class InstancePropertyPerAxisOffset final : public InstancePropertyPerAxis {
  void Apply(Engine::Transform& skin, const InstanceSkin& initial, Engine::Vector3 value) const override;
  void Restore(Engine::Transform& skin, const InstanceSkin& initial) const override;
};
class PropertyPerAxisOffset final : public PropertyFor<InstancePropertyPerAxisOffset, PerAxisSettings> {
 public:
  PropertyPerAxisOffset();
};

// In degrees, in place of the skin's own.
class InstancePropertyPerAxisRotation final : public InstancePropertyPerAxis {
  void Apply(Engine::Transform& skin, const InstanceSkin& initial, Engine::Vector3 value) const override;
  void Restore(Engine::Transform& skin, const InstanceSkin& initial) const override;
};
class PropertyPerAxisRotation final : public PropertyFor<InstancePropertyPerAxisRotation, PerAxisSettings> {
 public:
  PropertyPerAxisRotation();
};

class InstancePropertyPerAxisScale final : public InstancePropertyPerAxis {
  void Apply(Engine::Transform& skin, const InstanceSkin& initial, Engine::Vector3 value) const override;
  void Restore(Engine::Transform& skin, const InstanceSkin& initial) const override;
};
class PropertyPerAxisScale final : public PropertyFor<InstancePropertyPerAxisScale, PerAxisSettings> {
 public:
  PropertyPerAxisScale();
};

}  // namespace Kelbo
