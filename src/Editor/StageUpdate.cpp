#include "Editor/StageUpdate.h"

#include <algorithm>

#include "Editor/EditorEvents.h"
#include "Editor/GameEditor.h"
#include "Editor/SelectedInstanceData.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Scene/SceneObject.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {
namespace {

void Remove(GameEditor& editor, Instance& instance) {
  // Its page would show what is gone.
  if (StateOf<SelectedInstanceData>()->GetInstance() == &instance) editor.events->onBack();
  editor.stage->DestroyImmediate(instance);
}

void ShowAbility(Instance& instance, const std::string& guid) {
  const Entity& entity = instance.GetEntity();
  const auto has = [&](const auto& each) { return each && each->Guid() == guid; };
  const auto state = std::ranges::find_if(entity.Properties(), has);
  const auto known = std::ranges::find_if(instance.Properties(), has);
  if (state == entity.Properties().end()) {
    if (known != instance.Properties().end()) instance.DestroyPropertyImmediate(**known);
  } else if (known != instance.Properties().end()) {
    (*state)->GetProperty()->UpdateProperty(**known, **state);
  } else {
    instance.SetUpProperty(**state);
  }
}

void Change(Instance& instance, const InstanceDescriptor& descriptor) {
  instance.Object().name = descriptor.info.name;
  instance.SetLocalPosition(descriptor.info.position);
  instance.SetRotation(descriptor.info.rotation);
  instance.SetSize(descriptor.info.scale);
  instance.SetInstanceEnabled(descriptor.info.isEnabled);
  // Values that it has no longer for itself are those of its kind again.
  for (const auto& state : instance.GetEntity().Properties()) ShowAbility(instance, state->Guid());
  instance.SetOverrides(descriptor.overrides);
}

}  // namespace

void StageUpdate::ShowThings(GameEditor& editor, const RuntimeInstanceList& list,
                             const std::set<std::string>& guids) {
  for (const std::string& guid : guids) {
    const auto descriptor = list.TryGetInstance(guid);
    const auto entity = descriptor ? editor.library->entities.GetByGuid(descriptor->EntityGuid()) : nullptr;
    Instance* shown = editor.stage->GetInstanceByGuid(guid);
    if (shown && &shown->GetEntity() == entity.get()) {
      Change(*shown, *descriptor);
      continue;
    }
    if (shown) Remove(editor, *shown);
    if (!entity) continue;
    Instance& made = editor.stage->CreateInstance(entity, *descriptor);
    if (editor.tooltipManager) editor.tooltipManager->AddTooltip(made, false);
  }
}

void StageUpdate::ShowAbilities(GameEditor& editor, const Entity& entity,
                                const std::set<std::string>& guids) {
  // What goes leaves its place first, such as a skin to the next one.
  std::vector<std::string> inOrder(guids.begin(), guids.end());
  std::ranges::stable_partition(inOrder, [&](const std::string& guid) {
    return std::ranges::none_of(entity.Properties(),
                                [&](const auto& state) { return state->Guid() == guid; });
  });
  for (const auto& instance : StateOf<SelectedInstanceData>()->InstancesOf(entity, *editor.stage)) {
    if (!instance) continue;
    for (const std::string& guid : inOrder) ShowAbility(*instance, guid);
    if (const auto own = editor.ListFor(entity).TryGetInstance(instance->Guid()))
      instance->SetOverrides(own->overrides);
    instance->CompleteSetUp();
  }
}

}  // namespace Kelbo
