#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Event.h"
#include "Foundation/IDataProvider.h"
#include "RuleSystem/RuleValue.h"
#include "Storage/ParameterType.h"

namespace Kelbo {

class RuntimeLibrary;
struct ParameterData;

// One value of a parameter type: in a property state, an instance or an override.
class IParameter : public IDataProvider {
 public:
  Engine::Event<> onValueChanged;

  virtual std::string Name() const = 0;
  std::string Title() const override { return Name(); }
  virtual std::shared_ptr<ParameterType> Type() const = 0;

  // What rules see. Setting neither validates nor raises the event, except that
  // an enum value is validated.
  virtual RuleValue Value() const = 0;
  virtual void SetValue(const RuleValue& value) = 0;
  virtual void ValidateValue() = 0;

  // The stored form, in two phases: plain values, then what refers to objects.
  // A stored value of a wrong form throws.
  virtual void Initialize(const ParameterData&) {}
  virtual void ReadFrom(const ParameterData&, RuntimeLibrary&) {}
  virtual void WriteTo(ParameterData& data) const = 0;

  // The value as it is held; throws CastError for another type. For an enum
  // parameter T is the enumeration.
  template <class T>
  const T& Get() const {
    Held held = GetHeld();
    if (*held.type != typeid(T)) ThrowOtherType(*held.type, typeid(T));
    return *static_cast<const T*>(held.value);
  }
  struct Held {
    const std::type_info* type;
    const void* value;
  };
  virtual Held GetHeld() const = 0;

 private:
  [[noreturn]] static void ThrowOtherType(const std::type_info& held, const std::type_info& wanted);
};

namespace ParameterUtils {
// A new value of the same type, which shares nothing that could change.
std::shared_ptr<IParameter> Clone(const IParameter& parameter);
}  // namespace ParameterUtils

// A value for its own holder: mutable objects are copied, all else is shared.
template <class T>
T CopyForHolder(const T& value) {
  if constexpr (requires {
                  value->Clone();
                  std::shared_ptr<RuleObject>(value);
                }) {
    if (value)
      if (auto copy = value->Clone()) return std::static_pointer_cast<typename T::element_type>(copy);
  }
  return value;
}

void WriteTypeGuid(const ParameterType& type, ParameterData& data);

// The value of nearly every kind: TValue is what it holds, TType its parameter type.
template <class TValue, class TType>
class ParameterValue : public IParameter {
 public:
  explicit ParameterValue(std::shared_ptr<TType> type)
      : _type(std::move(type)), _value(CopyForHolder<TValue>(_type->defaultValue)) {}

  using IParameter::Get;
  const TValue& Get() const { return _value; }
  // Validates, then raises the event.
  void Set(TValue value) {
    _value = ProcessValue(std::move(value));
    onValueChanged();
  }
  void SetWithoutNotify(TValue value) { _value = ProcessValue(std::move(value)); }

  std::string Name() const override { return _type->displayName; }
  std::shared_ptr<ParameterType> Type() const override { return _type; }
  RuleValue Value() const override { return RuleValue::Create(_value); }
  void SetValue(const RuleValue& value) override { _value = value.GetValue<TValue>(); }
  void ValidateValue() override { _value = ProcessValue(_value); }
  Held GetHeld() const override { return {&typeid(TValue), &_value}; }
  // Kinds add their value.
  void WriteTo(ParameterData& data) const override { WriteTypeGuid(*_type, data); }

 protected:
  // Gives what is allowed in place of the value.
  virtual TValue ProcessValue(TValue value) const { return value; }

  std::shared_ptr<TType> _type;
  TValue _value;
};

}  // namespace Kelbo
