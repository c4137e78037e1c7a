#include "Runtime/EnumParameter.h"

#include "Foundation/Collections.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/EntityData.h"

namespace Kelbo {

EnumParameter::EnumParameter(std::shared_ptr<EnumParameterType> type) : _type(std::move(type)) {
  if (!_type->defaultValue)
    throw Engine::ArgumentError("\"" + _type->displayName + "\" has nothing to choose from.");
  Hold(_type->defaultValue);
}

void EnumParameter::Hold(std::shared_ptr<EnumObject> value) {
  _value = std::move(value);
  _member = _value->value;
}

std::shared_ptr<EnumObject> EnumParameter::ProcessValue(const std::shared_ptr<EnumObject>& value) const {
  const bool isPossible = value && value->enumClass == _type->enumClass && _type->FindValue(value->value);
  return isPossible ? value : _type->defaultValue;
}

void EnumParameter::Set(const std::shared_ptr<EnumObject>& value) {
  Hold(ProcessValue(value));
  onValueChanged();
}

std::string EnumParameter::EnumName() const { return _value->name; }

void EnumParameter::ReadName(std::string_view name) {
  Set(Find(_type->possibleValues, [&](const auto& object) { return object->name == name; }));
}

bool EnumParameter::TrySetEnum(int64_t member) {
  auto value = _type->FindValue(member);
  if (!value) return false;
  Hold(std::move(value));
  return true;
}

RuleValue EnumParameter::Value() const { return _value; }

// Rules hold enum objects or bare members; they compare as equal.
void EnumParameter::SetValue(const RuleValue& value) {
  Hold(ProcessValue(
      Find(_type->possibleValues, [&](const auto& object) { return RuleValue(object) == value; })));
}

void EnumParameter::ValidateValue() { Hold(ProcessValue(_value)); }

void EnumParameter::ReadFrom(const ParameterData& data, RuntimeLibrary& library) {
  Hold(library.GetRuntime<EnumObject>(data.value.AsText()));
}

void EnumParameter::WriteTo(ParameterData& data) const {
  data.guid = _type->guid;
  data.value = _value->guid;
}

}  // namespace Kelbo
