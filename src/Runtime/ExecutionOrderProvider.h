#pragma once

#include <memory>
#include <vector>

#include "Runtime/Instance.h"
#include "Runtime/Stage.h"

namespace Kelbo {

// Entities say when their instances run; this keeps the order of one run.
class ExecutionOrderProvider {
 public:
  void UpdateExecutionOrderList(const EntityLibrary& entities);
  // 0 for an entity that says nothing.
  static int GetEntityExecutionOrder(const Entity& entity);

  // Calls for each instance of one update pass, also for those that are added
  // while it runs.
  template <class Call>
  void ForEach(const Stage& stage, int batchIndex, Call call) const {
    for (const auto& entity : _entityExecutionOrder) {
      const Stage::InstanceList& instances = stage.GetInstances(*entity);
      for (size_t i = 0; i < instances.size(); ++i)
        if (Instance* instance = instances[i].Get(); instance && instance->UpdateBatchIndex() == batchIndex)
          call(*instance);
    }
  }

 private:
  std::vector<std::shared_ptr<Entity>> _entityExecutionOrder;
};

}  // namespace Kelbo
