#include "Runtime/PropertyOf.h"

#include <algorithm>

#include "Storage/PropertyState.h"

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
  if (!_plan.isMade) BindingUtils::MakePlan(_plan, HandlerFields(), ComponentFields());
  BindingUtils::InjectBindings(_plan, *this, component, state);
  component.ApplyPropertyState(state);
}

std::vector<Engine::Class> ComponentProperty::LoadDependencies() const {
  auto dependencies = BindingUtils::ExtractDependencies(ComponentFields());
  for (Engine::Class needed : _requiredProperties)
    if (std::ranges::find(dependencies, needed) == dependencies.end()) dependencies.push_back(needed);
  return dependencies;
}

}  // namespace Kelbo
