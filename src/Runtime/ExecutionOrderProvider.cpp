#include "Runtime/ExecutionOrderProvider.h"

#include <algorithm>

#include "Runtime/ParameterKinds.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

void ExecutionOrderProvider::UpdateExecutionOrderList(const EntityLibrary& entities) {
  std::vector<std::pair<int, std::shared_ptr<Entity>>> ordered;
  for (const auto& [guid, entity] : entities) ordered.emplace_back(GetEntityExecutionOrder(*entity), entity);
  std::ranges::stable_sort(ordered, {}, [](const auto& each) { return each.first; });
  _entityExecutionOrder.clear();
  for (auto& [order, entity] : ordered) _entityExecutionOrder.push_back(std::move(entity));
}

int ExecutionOrderProvider::GetEntityExecutionOrder(const Entity& entity) {
  const PropertyState* state = entity.GetPropertyState<PropertyExecutionOrder>();
  return state ? state->GetProperty<PropertyExecutionOrder>()->order.In(*state).Get().ToInt() : 0;
}

}  // namespace Kelbo
