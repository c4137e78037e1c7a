#pragma once

#include <memory>
#include <string>
#include <vector>

#include "RuleSystem/RuleValue.h"

namespace Kelbo {

class EnumObject;
class ParameterType;

// Tests the value on which a condition depends.
class PropertyConditionComparer {
 public:
  virtual ~PropertyConditionComparer() = default;
  virtual bool TestCondition(const RuleValue& value) const = 0;
};

class BoolPropertyConditionComparer final : public PropertyConditionComparer {
 public:
  explicit BoolPropertyConditionComparer(bool value) : _value(value) {}
  bool TestCondition(const RuleValue& value) const override;

 private:
  bool _value;
};

// Both ends belong to the range, within the tolerance of `Number`.
class FloatPropertyConditionComparer : public PropertyConditionComparer {
 public:
  FloatPropertyConditionComparer(float min, float max) : _min(min), _max(max) {}
  bool TestCondition(const RuleValue& value) const override;

 private:
  float _min, _max;
};

class IntPropertyConditionComparer final : public FloatPropertyConditionComparer {
 public:
  IntPropertyConditionComparer(int min, int max) : FloatPropertyConditionComparer(float(min), float(max)) {}
};

class EnumPropertyConditionComparer final : public PropertyConditionComparer {
 public:
  explicit EnumPropertyConditionComparer(std::vector<std::shared_ptr<EnumObject>> values)
      : _values(std::move(values)) {}
  bool TestCondition(const RuleValue& value) const override;

 private:
  std::vector<std::shared_ptr<EnumObject>> _values;
};

class StringPropertyConditionComparer final : public PropertyConditionComparer {
 public:
  explicit StringPropertyConditionComparer(std::vector<std::string> values) : _values(std::move(values)) {}
  bool TestCondition(const RuleValue& value) const override;

 private:
  std::vector<std::string> _values;
};

// The editor shows one parameter only while another one's value passes a test.
struct PropertyCondition {
  std::shared_ptr<ParameterType> dynamicParameter;
  std::shared_ptr<ParameterType> conditionalParameter;
  std::shared_ptr<const PropertyConditionComparer> comparer;
};

}  // namespace Kelbo
