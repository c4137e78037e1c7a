#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Engine/Math/Vector3.h"
#include "Runtime/IParameter.h"
#include "Storage/EntityData.h"

namespace Kelbo {

class RuntimeLibrary;

struct InstanceInfo {
  std::string guid;
  std::string entityGuid;
  std::string name;
  Engine::Vector3 position;  // in the frame of the container
  Engine::Vector3 rotation;  // local, degrees
  Engine::Vector3 scale;
  bool isEnabled = false;
  std::optional<InstanceRunData> run;  // only of one that has started
};

// An instance's own value for one parameter of one of its properties.
class ParameterOverride {
 public:
  // Thousands are stored at once, so they share what names their property.
  using Name = std::shared_ptr<const std::string>;

  ParameterOverride() = default;
  ParameterOverride(Name propertyGuid, std::shared_ptr<IParameter> parameter)
      : _propertyGuid(std::move(propertyGuid)), _parameter(std::move(parameter)) {}
  ParameterOverride(std::string propertyGuid, std::shared_ptr<IParameter> parameter)
      : ParameterOverride(std::make_shared<const std::string>(std::move(propertyGuid)),
                          std::move(parameter)) {}

  const std::string& PropertyGuid() const { return *_propertyGuid; }
  // That of the parameter's type.
  const std::string& Guid() const { return _parameter->Type()->guid; }
  // Null where the type is not known here; the stored value is kept.
  const std::shared_ptr<IParameter>& Parameter() const { return _parameter; }
  RuleValue Value() const { return _parameter->Value(); }
  ParameterOverride Clone() const;

  void Initialize(const ParameterOverrideData& data);
  void ReadFrom(const ParameterOverrideData& data, RuntimeLibrary& library);
  void WriteTo(ParameterOverrideData& data) const;

 private:
  Name _propertyGuid;
  std::shared_ptr<IParameter> _parameter;
  std::shared_ptr<const ParameterData> _unread;  // apart, since few have one and there are many
};

// The stored form of a placed instance.
class InstanceDescriptor {
 public:
  InstanceDescriptor() = default;
  explicit InstanceDescriptor(InstanceInfo instanceInfo, std::vector<ParameterOverride> values = {})
      : info(std::move(instanceInfo)), overrides(std::move(values)) {}

  InstanceInfo info;
  std::vector<ParameterOverride> overrides;

  const std::string& Guid() const { return info.guid; }
  const std::string& EntityGuid() const { return info.entityGuid; }
  // Shares no values with this one.
  InstanceDescriptor Clone() const;

  void Initialize(const InstanceData& data);
  void ReadFrom(const InstanceData& data, RuntimeLibrary& library);
  void WriteTo(InstanceData& data) const;
};

}  // namespace Kelbo
