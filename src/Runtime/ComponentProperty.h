#pragma once

#include "Engine/Core/Fields.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceProperty.h"
#include "Runtime/Property.h"

namespace Kelbo {

// The plain part of `PropertyFor`.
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
  virtual const Engine::FieldTable& ComponentFields() const = 0;
  std::vector<Engine::Class> LoadDependencies() const override;

  // Needs these kinds too, without a field for them.
  template <class... Handlers>
  void RequireProperties() {
    (_requiredProperties.push_back(Engine::Class::Of<Handlers>()), ...);
  }

 private:
  std::vector<Engine::Class> _requiredProperties;
};

}  // namespace Kelbo
