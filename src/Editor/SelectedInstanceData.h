#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Editor/EditorState.h"
#include "Engine/Core/Task.h"
#include "Foundation/ScriptableReference.h"
#include "Runtime/InstanceDescriptor.h"

namespace Kelbo {

class EntitySkinRule;
class RuleBase;
class RuntimeInstanceList;
class Stage;
struct SubmeshData;

// The selected instance with its stored form and what its entity can do, and which
// ability of these is open.
class SelectedInstanceData final : public StatefulObject {
 public:
  using AbilityList = std::vector<std::shared_ptr<RuleBase>>;
  SelectedInstanceData();

  // When the skin of a newly selected instance is there.
  Engine::Event<> onInstanceSelected;
  Engine::Event<> onAbilitySelected;
  // Others have changed it.
  Engine::Event<> onRenewed;

  // ---- Selecting
  // Without notice nobody is told. A proxy stands for an entity that has no placed
  // instance: it is stored nowhere. Throws MissingObjectError for an instance that
  // neither the current world nor the view knows.
  void SetInstance(Instance& instance, bool notify, bool isProxy = false);
  // Reads the same instance anew.
  void Reload(bool notify, bool reloadAbility);
  using StatefulObject::Reload;
  // After others have changed it. Whoever shows one of its own values goes on with it.
  void Renew();
  void Deselect();
  bool IsSelected(const Instance& instance) const;

  // ---- What is selected
  // Null if there is none.
  Instance* GetInstance() const { return _instance.Get(); }
  Entity& GetEntity() const;
  // Its overrides can be changed in place; `StoreDescriptor` then keeps them.
  InstanceDescriptor& Descriptor() { return _descriptor.value(); }
  void StoreDescriptor();
  // The world or view to which it belongs; for a proxy, where it would belong.
  RuntimeInstanceList& Provider() const;
  bool IsWorldEntity() const;
  bool IsViewElement() const;
  bool IsCamera() const;
  // Worlds and their cameras stand nowhere, and each world needs both.
  bool IsManipulationAllowed() const { return !_isProxy && !IsWorldEntity() && !IsCamera(); }
  bool IsDeletable() const { return IsManipulationAllowed(); }
  bool IsOverrideAllowed() const { return !_isProxy; }
  // Those on the stage, and the proxy, which is on none.
  std::vector<Engine::Ref<Instance>> InstancesOf(const Entity& entity, const Stage& stage) const;
  EntityFocusMode FocusMode() const;
  // The state in which it is edited.
  GameEditorStateType EditState() const;

  // ---- Its abilities: first the colours of its skin, if it has any
  const AbilityList& Abilities() const { return _abilities; }
  // -1 for none.
  int SelectedAbilityIndex() const { return _selectedAbilityIndex; }
  // Null for none.
  std::shared_ptr<RuleBase> SelectedAbility() const;
  void SelectRule(int index, bool notify);  // any ability

 private:
  void LoadRules(Instance& instance);
  void ApplySkin(const std::string& submeshGuid, const SubmeshData& data);
  Engine::Task<> NotifyWhenSkinIsThere(Engine::Ref<Instance> instance);

  std::shared_ptr<RoomManagerReference> _roomManager;
  std::shared_ptr<EntitySkinRule> _entitySkinRule;
  Engine::Ref<Instance> _instance;
  std::optional<InstanceDescriptor> _descriptor;
  AbilityList _abilities;
  int _selectedAbilityIndex = -1;
  bool _isProxy = false;
  bool _isInView = false;
};

}  // namespace Kelbo
