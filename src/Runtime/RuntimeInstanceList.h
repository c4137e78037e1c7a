#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "Runtime/InstanceDescriptor.h"
#include "Storage/StorageHelper.h"

namespace Kelbo {

class Entity;
class Instance;

// The stored instances of a world or of the interface, in order. What it gives
// away are copies; what it takes, it copies.
class RuntimeInstanceList {
 public:
  const std::vector<InstanceDescriptor>& Descriptors() const { return _instances; }
  std::vector<InstanceDescriptor> GetAllInstances() const;
  std::vector<InstanceDescriptor> GetAllInstances(const Entity& entity) const;
  std::optional<InstanceDescriptor> TryGetInstance(std::string_view instanceGuid) const;
  // The first of the entity, for reading; null if there is none.
  const InstanceDescriptor* GetFirstInstance(const Entity& entity) const;
  bool HasInstance(std::string_view entityGuid) const;
  int GetInstanceCount(const Entity& entity) const;

  // Identity and place of a live instance; the values that are stored for it stay.
  void AddOrUpdateInfo(const Instance& instance);
  // Moves it to the end.
  void AddOrUpdateInstance(const InstanceDescriptor& descriptor);
  void RemoveInstance(const Instance& instance);
  void RemoveAnyInstance(std::string_view instanceGuid);
  void RemoveInstances(const Entity& entity);
  void ClearInstances() { _instances.clear(); }
  void ReplaceInstances(std::vector<InstanceDescriptor> instances) { _instances = std::move(instances); }

 protected:
  void InitializeInstances(const std::vector<InstanceData>& data);
  void ReadInstances(const std::vector<InstanceData>& data, RuntimeLibrary& library);
  void WriteInstances(std::vector<InstanceData>& data) const;

 private:
  std::vector<InstanceDescriptor> _instances;
  // A maker moves the same one again, or all of a kind in order.
  size_t _lastUpdated = 0;
  StorageHelper::Unread<InstanceData> _unread;
};

}  // namespace Kelbo
