#include "Runtime/RuntimeInstanceList.h"

#include <algorithm>

#include "Runtime/Entity.h"
#include "Runtime/Instance.h"

namespace Kelbo {
namespace {

auto HasGuid(std::string_view guid) {
  return [guid](const InstanceDescriptor& each) { return each.Guid() == guid; };
}
auto IsOf(std::string_view entityGuid) {
  return [entityGuid](const InstanceDescriptor& each) { return each.EntityGuid() == entityGuid; };
}

}  // namespace

std::vector<InstanceDescriptor> RuntimeInstanceList::GetAllInstances() const {
  std::vector<InstanceDescriptor> copies;
  copies.reserve(_instances.size());
  for (const auto& each : _instances) copies.push_back(each.Clone());
  return copies;
}

std::vector<InstanceDescriptor> RuntimeInstanceList::GetAllInstances(const Entity& entity) const {
  std::vector<InstanceDescriptor> copies;
  for (const auto& each : _instances)
    if (each.EntityGuid() == entity.guid) copies.push_back(each.Clone());
  return copies;
}

std::optional<InstanceDescriptor> RuntimeInstanceList::TryGetInstance(std::string_view instanceGuid) const {
  auto found = std::ranges::find_if(_instances, HasGuid(instanceGuid));
  return found == _instances.end() ? std::nullopt : std::optional(found->Clone());
}

const InstanceDescriptor* RuntimeInstanceList::GetFirstInstance(const Entity& entity) const {
  auto found = std::ranges::find_if(_instances, IsOf(entity.guid));
  return found == _instances.end() ? nullptr : &*found;
}

bool RuntimeInstanceList::HasInstance(std::string_view entityGuid) const {
  return std::ranges::any_of(_instances, IsOf(entityGuid));
}

int RuntimeInstanceList::GetInstanceCount(const Entity& entity) const {
  int count = 0;
  for (const auto& each : _instances)
    if (each.EntityGuid() == entity.guid) count += each.info.run ? std::max(each.info.run->missing, 1) : 1;
  return count;
}

void RuntimeInstanceList::AddOrUpdateInfo(const Instance& instance) {
  InstanceDescriptor current = instance.ToEditModeDescriptor();
  const size_t count = _instances.size();
  for (size_t i = 0; i < count; ++i) {
    const size_t place = (_lastUpdated + i) % count;
    if (_instances[place].Guid() != current.Guid()) continue;
    _instances[place].info = std::move(current.info);
    _lastUpdated = place;
    return;
  }
  _instances.push_back(std::move(current));
}

void RuntimeInstanceList::AddOrUpdateInstance(const InstanceDescriptor& descriptor) {
  InstanceDescriptor copy = descriptor.Clone();
  RemoveAnyInstance(copy.Guid());
  _instances.push_back(std::move(copy));
}

void RuntimeInstanceList::RemoveInstance(const Instance& instance) { RemoveAnyInstance(instance.Guid()); }

void RuntimeInstanceList::RemoveAnyInstance(std::string_view instanceGuid) {
  std::erase_if(_instances, HasGuid(instanceGuid));
}

void RuntimeInstanceList::RemoveInstances(const Entity& entity) {
  std::erase_if(_instances, IsOf(entity.guid));
}

void RuntimeInstanceList::InitializeInstances(const std::vector<InstanceData>& data) {
  StorageHelper::Initialize(_instances, data);
}

void RuntimeInstanceList::ReadInstances(const std::vector<InstanceData>& data, RuntimeLibrary& library) {
  StorageHelper::ReadFromData(_instances, data, library, _unread);
}

void RuntimeInstanceList::WriteInstances(std::vector<InstanceData>& data) const {
  StorageHelper::WriteToData(_instances, data, _unread);
}

}  // namespace Kelbo
