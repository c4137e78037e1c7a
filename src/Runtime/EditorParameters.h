#pragma once

#include "Runtime/ParameterKinds.h"
#include "Tables/SkinData.h"

// Values that only the editor's rows hold; games never store them.
namespace Kelbo {

// What one part of a skin wears.
class SubmeshDataParameterType : public TypedParameterType<SubmeshData> {
 public:
  std::shared_ptr<IParameter> CreateValue() override;
};

class SubmeshDataParameter final : public ParameterValue<SubmeshData> {
 public:
  using ParameterValue::ParameterValue;
  Submesh submesh;

  std::string Name() const override { return submesh.name; }
  void WriteTo(ParameterData& data) const override;
};

// The value of one instance, or of all instances of its entity.
template <class T>
class InstanceSetting : public ParameterValue<T> {
 public:
  using ParameterValue<T>::ParameterValue;

  bool ApplyToAll() const { return _applyToAll; }
  void SetApplyToAll(bool applyToAll) {
    _applyToAll = applyToAll;
    this->onValueChanged();
  }
  void WriteTo(ParameterData& data) const override;

 private:
  bool _applyToAll = false;
};

using BoolInstanceParameter = InstanceSetting<bool>;

// Unlike others it keeps to its type's limits.
class FloatInstanceParameter final : public InstanceSetting<Number> {
 public:
  explicit FloatInstanceParameter(std::shared_ptr<IncrementedFloatParameterType> type)
      : InstanceSetting(type), _limits(*type) {}

 protected:
  Number ProcessValue(Number value) const override;

 private:
  const IncrementedFloatParameterType& _limits;
};

}  // namespace Kelbo
