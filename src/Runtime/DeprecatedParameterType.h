#pragma once

#include <memory>

#include "Runtime/IParameter.h"
#include "Storage/EntityData.h"

namespace Kelbo {

// Stands for a game's own type whose kind is gone. What is stored of it and of
// its values stays as it was.
class DeprecatedParameterType final : public StorableParameterType {
 public:
  std::shared_ptr<IParameter> CreateValue() override;
  Engine::Class GetInternalType() const override;
  void Initialize(const ParameterTypeData& data) override;

 protected:
  Engine::Value WriteDefault() const override { return _storedDefault; }

 private:
  Engine::Value _storedDefault;
};

// Rules read it as 0, and nothing can change it.
class DeprecatedParameterValue final : public IParameter {
 public:
  explicit DeprecatedParameterValue(std::shared_ptr<DeprecatedParameterType> type) : _type(std::move(type)) {}

  std::string Name() const override { return "Deprecated Parameter " + _type->displayName; }
  std::shared_ptr<ParameterType> Type() const override { return _type; }
  RuleValue Value() const override { return RuleValue(); }
  void SetValue(const RuleValue&) override {}
  void ValidateValue() override {}
  Held GetHeld() const override { return {&typeid(Number), &_number}; }
  void ReadFrom(const ParameterData& data, RuntimeLibrary&) override { _stored = data.value; }
  void WriteTo(ParameterData& data) const override;
  std::shared_ptr<IParameter> Clone() const;

 private:
  std::shared_ptr<DeprecatedParameterType> _type;
  Engine::Value _stored;
  Number _number;
};

}  // namespace Kelbo
