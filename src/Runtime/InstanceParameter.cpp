#include "Runtime/InstanceParameter.h"

namespace Kelbo {

void InstanceParameterLink::Initialize(std::string typeGuid, InstanceProperty& property) {
  _guid = std::move(typeGuid);
  _property = &property;
  _parameter = nullptr;
}

void InstanceParameterLink::LookUp() const {
  _parameter = nullptr;
  if (!_property) throw Engine::MissingObjectError("The link belongs to no parameter yet.");
  IParameter& parameter = *_property->GetParameters().At(_guid);
  IParameter::Held held = parameter.GetHeld();
  if (*held.type != ValueType())
    throw Engine::CastError("The parameter " + parameter.Name() + " holds a " +
                            Engine::Class(*held.type).FullName() + ", not a " +
                            Engine::Class(ValueType()).FullName() + ".");
  _parameter = &parameter;
  _held = held.value;
  _version = _property->ParametersVersion();
}

void InstanceParameterLink::Write(const RuleValue& value) {
  HeldValue();
  _parameter->SetValue(value);
  _property->OnParameterUpdated();
}

}  // namespace Kelbo
