#include "Runtime/DeprecatedParameterType.h"

namespace Kelbo {

std::shared_ptr<IParameter> DeprecatedParameterType::CreateValue() {
  return std::make_shared<DeprecatedParameterValue>(Self<DeprecatedParameterType>());
}

Engine::Class DeprecatedParameterType::GetInternalType() const {
  return Engine::Class::Of<DeprecatedParameterValue>();
}

void DeprecatedParameterType::Initialize(const ParameterTypeData& data) {
  StorableParameterType::Initialize(data);
  _prototypeGuid = data.prototypeGuid;
  _storedDefault = data.value;
}

void DeprecatedParameterValue::WriteTo(ParameterData& data) const {
  data.guid = _type->guid;
  data.value = _stored;
}

std::shared_ptr<IParameter> DeprecatedParameterValue::Clone() const {
  auto copy = std::make_shared<DeprecatedParameterValue>(_type);
  copy->_stored = _stored;
  return copy;
}

}  // namespace Kelbo
