#include "Runtime/InstanceDescriptor.h"

#include <cmath>

#include "Runtime/PropertyState.h"
#include "Storage/StorageHelper.h"

namespace Kelbo {
namespace {

// Games come from strangers, and physics and navigation compute with these. Things may
// get farther while they play; stored games keep within the same bounds.
constexpr float farthest = 1e6f, largest = 1e4f;
Engine::Vector3 Bounded(Engine::Vector3 vector, float limit) {
  auto bounded = [&](float value) { return std::isfinite(value) ? Engine::Clamp(value, -limit, limit) : 0; };
  return {bounded(vector.x), bounded(vector.y), bounded(vector.z)};
}

bool IsReadable(const ParameterOverrideData& data) { return data.parameter && !data.parameter->guid.empty(); }

}  // namespace

ParameterOverride ParameterOverride::Clone() const {
  ParameterOverride copy = *this;
  if (_parameter) copy._parameter = ParameterUtils::Clone(*_parameter);
  return copy;
}

void ParameterOverride::Initialize(const ParameterOverrideData& data) {
  _propertyGuid = std::make_shared<const std::string>(data.propertyGuid);
}

void ParameterOverride::ReadFrom(const ParameterOverrideData& data, RuntimeLibrary& library) {
  _parameter = ParameterUtils::Read(*data.parameter, library);
  _unread = _parameter ? nullptr : std::make_shared<ParameterData>(*data.parameter);
}

void ParameterOverride::WriteTo(ParameterOverrideData& data) const {
  data.propertyGuid = *_propertyGuid;
  data.parameter = _unread ? *_unread : ParameterData();
  if (_parameter) _parameter->WriteTo(*data.parameter);
}

InstanceDescriptor InstanceDescriptor::Clone() const {
  InstanceDescriptor copy(info);
  copy.overrides.reserve(overrides.size());
  for (const ParameterOverride& each : overrides) copy.overrides.push_back(each.Clone());
  return copy;
}

void InstanceDescriptor::Initialize(const InstanceData& data) {
  info.guid = data.guid;
  info.entityGuid = data.entityGuid;
}

void InstanceDescriptor::ReadFrom(const InstanceData& data, RuntimeLibrary& library) {
  // Fails again, so that whoever reads the list learns why.
  if (InstanceData again; data.unread) Engine::FromValue(again, *data.unread);
  info.name = data.name;
  info.position = Bounded(Engine::Vector3(data.position) + Engine::Vector3::Up * data.height, farthest);
  info.rotation = Bounded(data.rotation, farthest);
  info.scale = Bounded(data.scale, largest);
  info.isEnabled = data.isVisible;
  info.run = data.run;
  overrides.clear();
  for (const ParameterOverrideData& stored : data.overrides) {
    if (!IsReadable(stored)) continue;
    overrides.emplace_back().Initialize(stored);
    overrides.back().ReadFrom(stored, library);
  }
}

void InstanceDescriptor::WriteTo(InstanceData& data) const {
  data.guid = info.guid;
  data.entityGuid = info.entityGuid;
  data.name = info.name;
  data.position = Bounded(info.position, farthest);
  data.rotation = Bounded(info.rotation, farthest);
  data.scale = Bounded(info.scale, largest);
  data.isVisible = info.isEnabled;
  data.run = info.run;
  StorageHelper::WriteToData(overrides, data.overrides);
}

}  // namespace Kelbo
