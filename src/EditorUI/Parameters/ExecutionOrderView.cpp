#include "EditorUI/Parameters/ExecutionOrderView.h"

#include <algorithm>

#include "EditorUI/Parameters/EntryViews.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Interface/Build.h"
#include "Runtime/Entity.h"
#include "Runtime/PropertyState.h"
#include "Runtime/RuntimeLibrary.h"
#include "Runtime/TagProperties.h"
#include "Widgets/StripItems.h"

namespace Kelbo {

ExecutionOrderView& ExecutionOrderView::AddTo(const Engine::Ui& parent, NumberParameterUI& number) {
  parent.AddSmallText("Who acts first");
  const Engine::Ui row = parent.AddColumn().Named("Order");
  auto& made = row.Get<ExecutionOrderView>();
  made._property = Engine::App::Current().assets.Get<PropertyExecutionOrder>();
  made._toggleStrip =
      &ToggleStrip::AddTo(row, StripItems::Wide(StripItems::Tile({.lines = 2}), 112), StripChoice::OneOrNone);
  number.onValueChanged = [&made] { made.UpdateContents(); };
  return made;
}

int ExecutionOrderView::GetEntityExecutionOrder(const Entity& entity) const {
  const PropertyState* state = entity.GetPropertyState<PropertyExecutionOrder>();
  return state ? _property->order.In(*state).Get().ToInt() : 0;
}

void ExecutionOrderView::UpdateContents() {
  auto entities = StateOf<RuntimeLibrary>()->entities.GetWithAnyProperty({_property});
  const auto order = [this](const auto& entity) { return GetEntityExecutionOrder(*entity); };
  std::ranges::stable_sort(entities, {}, order);
  std::vector<std::shared_ptr<ToggleData>> items;
  for (const auto& entity : entities)
    items.push_back(std::make_shared<ToggleData>(std::to_string(order(entity)) + "\n" + entity->Title(),
                                                 entity->GetIcon()));
  const auto others = std::ranges::count_if(entities, [&](const auto& entity) { return order(entity) < 0; });
  items.insert(items.begin() + others, std::make_shared<ToggleData>("0\nAll others"));
  _toggleStrip->Init(items);
}

}  // namespace Kelbo
