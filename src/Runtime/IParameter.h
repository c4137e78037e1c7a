#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Errors.h"
#include "Engine/Core/Event.h"
#include "Foundation/IDataProvider.h"
#include "RuleSystem/RuleValue.h"
#include "Runtime/ParameterType.h"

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

  // The stored form, read when everything that it may name is registered. One
  // that cannot be read throws.
  virtual void ReadFrom(const ParameterData& data, RuntimeLibrary& library) = 0;
  virtual void WriteTo(ParameterData& data) const = 0;

  // The value as it is held; throws CastError for another type. For an enum
  // parameter T is the enumeration.
  template <class T>
  const T& Get() const {
    Held held = GetHeld();
    if (*held.type != typeid(T)) ThrowOtherType(*held.type, typeid(T));
    return *static_cast<const T*>(held.value);
  }
  // It stays where it is for as long as the parameter lives.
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

// The value of every kind but enumerations.
template <class T>
class ParameterValue : public IParameter {
 public:
  template <class TType>
  explicit ParameterValue(std::shared_ptr<TType> type) : ParameterValue(type, *type) {}
  ParameterValue(std::shared_ptr<ParameterType> type, const IParameterType<T>& kind);

  using IParameter::Get;
  const T& Get() const { return _value; }
  // Validates, then raises the event. Who changes a held object in place raises it too.
  void Set(T value) {
    SetWithoutNotify(std::move(value));
    onValueChanged();
  }
  void SetWithoutNotify(T value) { _value = ProcessValue(std::move(value)); }
  void SetValueUnprocessed(T value) {
    _value = std::move(value);
    onValueChanged();
  }

  std::string Name() const override { return _type->displayName; }
  std::shared_ptr<ParameterType> Type() const override { return _type; }
  RuleValue Value() const override;
  void SetValue(const RuleValue& value) override;
  void ValidateValue() override { SetWithoutNotify(_value); }
  Held GetHeld() const override { return {&typeid(T), &_value}; }
  void ReadFrom(const ParameterData& data, RuntimeLibrary& library) override;
  void WriteTo(ParameterData& data) const override;

 protected:
  virtual T ProcessValue(T value) const { return _kind.ProcessValue(std::move(value)); }

 private:
  std::shared_ptr<ParameterType> _type;
  const IParameterType<T>& _kind;  // the same object
  T _value;
};

}  // namespace Kelbo
