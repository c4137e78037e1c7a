#pragma once

#include <string>

#include "Runtime/InstanceProperty.h"

namespace Kelbo {

// A component's link to one of its instance's own values.
class InstanceParameterLink {
 public:
  virtual ~InstanceParameterLink() = default;
  // The binding calls it.
  void Initialize(std::string typeGuid, InstanceProperty& property);
  const std::string& Guid() const { return _guid; }
  bool IsBound() const { return _property != nullptr; }

 protected:
  const IParameter& Parameter() const {
    if (!_parameter || _version != _property->ParametersVersion()) LookUp();
    return *_parameter;
  }
  void Write(const RuleValue& value);

 private:
  void LookUp() const;

  std::string _guid;
  InstanceProperty* _property = nullptr;  // holds this link
  mutable const IParameter* _parameter = nullptr;
  mutable uint32_t _version = 0;
};

// Reads and writes the value; every write runs the component's OnParameterUpdated.
// T is what the kind's `ParameterValue` holds.
template <class T>
class InstanceParameter final : public InstanceParameterLink {
 public:
  const T& Value() const { return Parameter().template Get<T>(); }
  void SetValue(T value) { Write(RuleValue::Create(std::move(value))); }
};

// Reads an enum value as its member.
template <class E>
class InstanceParameterEnum final : public InstanceParameterLink {
 public:
  E Value() const { return Parameter().template Get<E>(); }
};

}  // namespace Kelbo
