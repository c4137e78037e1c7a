#include "Runtime/ComponentProperty.h"

#include <algorithm>

#include "Runtime/BindingUtils.h"
#include "Runtime/PropertyState.h"

namespace Kelbo {

ComponentProperty::ComponentProperty(std::string kindGuid, std::string title, std::string text) {
  guid = std::move(kindGuid);
  handlerName = std::move(title);
  description = std::move(text);
}

void ComponentProperty::Apply(Instance& instance, const PropertyState& state) {
  InstanceProperty& component = AddInstanceProperty(instance);
  component.Initialize(instance, ComponentFields());
  UpdateProperty(component, state);
  OnApplied(component);
}

void ComponentProperty::UpdateProperty(InstanceProperty& component, const PropertyState& state) {
  JoinSettings(component, state);
  component.ApplyPropertyState(state);
}

std::vector<Engine::Class> ComponentProperty::LoadDependencies() const {
  auto dependencies = BindingUtils::ExtractDependencies(ComponentFields());
  for (Engine::Class needed : _requiredProperties)
    if (std::ranges::find(dependencies, needed) == dependencies.end()) dependencies.push_back(needed);
  return dependencies;
}

}  // namespace Kelbo
