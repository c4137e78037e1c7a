#include "Runtime/Property.h"

#include <algorithm>

#include "Engine/Core/Fields.h"
#include "Runtime/Instance.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/PropertyState.h"

namespace Kelbo {

void Property::Describe(Engine::Fields<Property>& f) {
  f.Base<RuntimeHandlerBase>()
      .Field("isRequired", &Property::isRequired)
      .Field("isPermanent", &Property::isPermanent)
      .CopyOnly("isMarker", &Property::isMarker)
      .CopyOnly("exclusions", &Property::exclusions)
      .CopyOnly("conditions", &Property::conditions)
      .CopyOnly("parameterTypes", &Property::_parameterTypes);
}

bool Property::HasParameterType(const ParameterType& type) const {
  return std::ranges::any_of(_parameterTypes, [&](const auto& each) { return each.get() == &type; });
}

void Property::RemoveParameterType(std::string_view typeGuid) {
  auto found =
      std::ranges::find_if(_parameterTypes, [&](const auto& each) { return each->guid == typeGuid; });
  if (found != _parameterTypes.end()) _parameterTypes.erase(found);
}

bool Property::AreDependenciesSatisfied(const States& states) const {
  auto anyState = [&](auto test) {
    return std::ranges::any_of(
        states, [&](const auto& state) { return state->GetProperty() && test(*state->GetProperty()); });
  };
  for (Engine::Class needed : _dependencies)
    if (!anyState([&](const Property& each) { return Engine::Class::Of(each).IsA(needed); })) return false;
  for (const auto& excluded : exclusions)
    if (anyState([&](const Property& each) { return excluded.lock().get() == &each; })) return false;
  return true;
}

bool Property::DependsOn(const Property& other) const {
  return std::ranges::find(_dependencies, Engine::Class::Of(other)) != _dependencies.end();
}

bool Property::AnyDependent(const States& states) const {
  return std::ranges::any_of(states, [&](const auto& state) {
    return state->GetProperty() && state->GetProperty()->DependsOn(*this);
  });
}

void Property::UpdateInstance(const Instance& instance, const PropertyState& state) {
  InstanceProperty* component = GetInstanceProperty(instance);
  if (!component)
    throw Engine::MissingObjectError("The instance " + instance.Name() + " has no " +
                                     GetInstanceType().Name() + ".");
  UpdateProperty(*component, state);
}

void Property::UpdateInstances(const Instances& instances, const PropertyState& state) {
  for (const auto& instance : instances) UpdateInstance(*instance, state);
}

void Property::UpdateInstances(const Instances& instances, const std::vector<InstanceDescriptor>& descriptors,
                               const PropertyState& state) {
  Engine::OrderedMap<std::string, const InstanceDescriptor*> byGuid;
  for (const InstanceDescriptor& descriptor : descriptors)
    if (!byGuid.Insert(descriptor.Guid(), &descriptor))
      throw Engine::ArgumentError("Two descriptors have the guid " + descriptor.Guid() + ".");
  for (const auto& instance : instances) {
    UpdateInstance(*instance, state);
    instance->SetOverrides(byGuid.At(instance->Guid())->overrides);
  }
}

void Property::RemoveProperty(const Instances& instances) {
  for (const auto& instance : instances)
    if (InstanceProperty* component = GetInstanceProperty(*instance))
      instance->DestroyPropertyImmediate(*component);
}

}  // namespace Kelbo
