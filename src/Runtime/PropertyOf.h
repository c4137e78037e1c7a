#pragma once

#include "Engine/Core/Fields.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/BindingUtils.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceProperty.h"
#include "Runtime/Property.h"

namespace Kelbo {

// The plain part of `PropertyOf`.
class ComponentProperty : public Property {
 public:
  ComponentProperty() = default;
  // The GUID is the kind's for ever.
  ComponentProperty(std::string kindGuid, std::string title, std::string text);

  void Apply(Instance& instance, const PropertyState& state) override;
  void UpdateProperty(InstanceProperty& component, const PropertyState& state) override;

 protected:
  virtual InstanceProperty& AddInstanceProperty(Instance& instance) const = 0;
  virtual void OnApplied(InstanceProperty&) {}
  virtual void JoinSettings(InstanceProperty&, const PropertyState&) const {}
  virtual const Engine::FieldTable& HandlerFields() const = 0;
  virtual const Engine::FieldTable& ComponentFields() const = 0;
  std::vector<Engine::Class> LoadDependencies() const override;

  // Needs these kinds too, without a field for them.
  template <class... Handlers>
  void RequireProperties() {
    (_requiredProperties.push_back(Engine::Class::Of<Handlers>()), ...);
  }

 private:
  std::vector<Engine::Class> _requiredProperties;
  BindingPlan _plan;
};

// The older form of `PropertyFor`, with each setting in both classes: `class PropertyHealth final : public
// PropertyOf<PropertyHealth, InstancePropertyHealth>`. Fields that both classes describe with `Bind` under
// one name are joined: a parameter type gives its value or, to an `InstanceParameter`, a live link; anything
// else is copied. A family's shared base stands third.
template <class Handler, class Component, class Base = ComponentProperty>
class PropertyOf : public Base {
 public:
  using Base::Base;

  InstanceProperty* GetInstanceProperty(const Instance& instance) const override {
    return instance.GetProperty<Component>();
  }
  Engine::Class GetInstanceType() const override { return Engine::Class::Of<Component>(); }

 protected:
  InstanceProperty& AddInstanceProperty(Instance& instance) const override {
    return instance.Object().template AddComponent<Component>();
  }
  const Engine::FieldTable& HandlerFields() const override { return Engine::FieldTable::Of<Handler>(); }
  const Engine::FieldTable& ComponentFields() const override { return Engine::FieldTable::Of<Component>(); }
};

}  // namespace Kelbo
