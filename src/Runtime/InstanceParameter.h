#pragma once

#include <cstring>
#include <string>

#include "Runtime/InstanceProperty.h"

namespace Kelbo {

// A component's link to one of its instance's own values. It remembers where the
// value lies, so that behaviours can read it in every frame.
class InstanceParameterLink {
 public:
  virtual ~InstanceParameterLink() = default;
  // The binding calls it.
  void Initialize(std::string typeGuid, InstanceProperty& property);
  const std::string& Guid() const { return _guid; }
  bool IsBound() const { return _property != nullptr; }

 protected:
  const void* HeldValue() const {
    if (!_parameter || _version != _property->ParametersVersion()) LookUp();
    return _held;
  }
  void Write(const RuleValue& value);
  virtual const std::type_info& ValueType() const = 0;

 private:
  void LookUp() const;

  std::string _guid;
  InstanceProperty* _property = nullptr;  // holds this link
  mutable IParameter* _parameter = nullptr;
  mutable const void* _held = nullptr;
  mutable uint32_t _version = 0;
};

// Reads and writes the value; every write runs the component's OnParameterUpdated.
// T is what the kind's `ParameterValue` holds.
template <class T>
class InstanceParameter final : public InstanceParameterLink {
 public:
  const T& Value() const { return *static_cast<const T*>(HeldValue()); }
  void SetValue(T value) { Write(RuleValue::Create(std::move(value))); }

 private:
  const std::type_info& ValueType() const override { return typeid(T); }
};

// Reads an enum value as its member.
template <class E>
class InstanceParameterEnum final : public InstanceParameterLink {
 public:
  // The parameter holds the member as a 64-bit number.
  E Value() const {
    E member;
    std::memcpy(&member, HeldValue(), sizeof member);
    return member;
  }

 private:
  const std::type_info& ValueType() const override { return typeid(E); }
};

}  // namespace Kelbo
