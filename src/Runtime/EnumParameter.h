#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Runtime/IParameter.h"

namespace Kelbo {

// A choice among the enum objects of its type; anything else becomes the default.
class EnumParameter final : public IParameter {
 public:
  explicit EnumParameter(std::shared_ptr<EnumParameterType> type);

  const std::shared_ptr<EnumObject>& GetObject() const { return _value; }
  void Set(const std::shared_ptr<EnumObject>& value);
  // The asset name of the choice.
  std::string EnumName() const;
  void ReadName(std::string_view name);
  // Without the event; false, and no change, for a member that is no possible value.
  bool TrySetEnum(int64_t member);

  std::string Name() const override { return _type->displayName; }
  std::shared_ptr<ParameterType> Type() const override { return _type; }
  RuleValue Value() const override;
  void SetValue(const RuleValue& value) override;
  void ValidateValue() override;
  void ReadFrom(const ParameterData& data, RuntimeLibrary& library) override;
  void WriteTo(ParameterData& data) const override;
  // The member itself: all our machines store the low bytes first, so the 64-bit
  // number can be read as an enumeration of any size.
  Held GetHeld() const override { return {&_type->enumClass.Type(), &_member}; }

 private:
  std::shared_ptr<EnumObject> ProcessValue(const std::shared_ptr<EnumObject>& value) const;
  void Hold(std::shared_ptr<EnumObject> value);

  std::shared_ptr<EnumParameterType> _type;
  std::shared_ptr<EnumObject> _value;
  int64_t _member = 0;
};

}  // namespace Kelbo
