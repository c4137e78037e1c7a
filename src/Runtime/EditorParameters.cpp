#include "Runtime/EditorParameters.h"

#include "Engine/Core/Log.h"

namespace Kelbo {

std::shared_ptr<IParameter> SubmeshDataParameterType::CreateValue() {
  return std::make_shared<SubmeshDataParameter>(Self<SubmeshDataParameterType>());
}

void SubmeshDataParameter::WriteTo(ParameterData&) const {
  Engine::Log::Error("This Parameter Should Not Be Saved");
}

template <class T>
void InstanceSetting<T>::WriteTo(ParameterData&) const {
  Engine::Log::Error("This parameter should not be saved. Are you sure you're using the right type?");
}
template class InstanceSetting<bool>;
template class InstanceSetting<Number>;

Number FloatInstanceParameter::ProcessValue(Number value) const {
  if (value < _limits.minValue) return _limits.minValue;
  if (value > _limits.maxValue) return _limits.maxValue;
  return value;
}

}  // namespace Kelbo
