#include "Runtime/InstanceProperty.h"

#include "Runtime/BindingUtils.h"
#include "Runtime/Instance.h"
#include "Runtime/PropertyState.h"

namespace Kelbo {

Instance& InstanceProperty::GetInstance() const { return *_instance; }

void InstanceProperty::Initialize(Instance& instance, const Engine::FieldTable& fields) {
  _instance = &instance;
  _fields = &fields;
  instance.RegisterProperty(*this);
  OnInitialized();
}

void InstanceProperty::SetParameter(std::string_view typeGuid, const RuleValue& value) {
  _parameterValues.At(typeGuid)->SetValue(value);
  OnParameterUpdated();
}

void InstanceProperty::AddParameter(const std::string& typeGuid, std::shared_ptr<IParameter> value) {
  if (!_parameterValues.Insert(typeGuid, std::move(value)))
    throw Engine::ArgumentError("The property has a value for " + typeGuid + " already.");
}

void InstanceProperty::ApplyPropertyState(const PropertyState& state) {
  _guid = state.Guid();
  _parameterValues.Clear();
  ++_parametersVersion;
  // A stored game may hold two values of one type: the first one counts.
  for (const auto& value : state.ParametersValues())
    if (auto type = value->Type(); type->isPerInstance && !_parameterValues.Contains(type->guid))
      _parameterValues.Insert(type->guid, ParameterUtils::Clone(*value));
}

void InstanceProperty::OnInstanceReloaded() { BindingUtils::InjectRequirements(*this, *_fields); }

}  // namespace Kelbo
