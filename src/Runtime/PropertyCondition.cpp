#include "Runtime/PropertyCondition.h"

#include <algorithm>

#include "Runtime/ParameterType.h"

namespace Kelbo {

bool BoolPropertyConditionComparer::TestCondition(const RuleValue& value) const {
  return value.GetValue<bool>() == _value;
}

bool FloatPropertyConditionComparer::TestCondition(const RuleValue& value) const {
  Number number = value.GetValue<Number>();
  return number.CompareTo(_min) >= 0 && number.CompareTo(_max) <= 0;
}

bool EnumPropertyConditionComparer::TestCondition(const RuleValue& value) const {
  auto chosen = value.GetValue<std::shared_ptr<EnumObject>>();
  return chosen && std::ranges::any_of(_values, [&](const auto& each) { return each->IsSame(*chosen); });
}

bool StringPropertyConditionComparer::TestCondition(const RuleValue& value) const {
  return std::ranges::find(_values, value.GetValue<std::string>()) != _values.end();
}

}  // namespace Kelbo
