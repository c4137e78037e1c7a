#include "Editor/SelectedInstanceData.h"

#include <algorithm>

#include "Behaviours/InstanceSkin.h"
#include "Behaviours/SkinKinds.h"
#include "Behaviours/WorldProperties.h"
#include "Content/SimpleSkinController.h"
#include "Editor/EditorFacts.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Runtime/Entity.h"
#include "Runtime/Instance.h"
#include "Runtime/RoomManager.h"
#include "Runtime/Stage.h"
#include "Runtime/TagProperties.h"

namespace Kelbo {

SelectedInstanceData::SelectedInstanceData()
    : _roomManager(StateOf<RoomManagerReference>()), _entitySkinRule(Assets().Get<EntitySkinRule>()) {}

// ---- Selecting

void SelectedInstanceData::SetInstance(Instance& instance, bool notify, bool isProxy) {
  _instance = &instance;
  // However it was selected: the next tap on a pile goes to another one.
  if (auto* skin = instance.GetProperty<InstanceSkin>())
    skin->lastSelectedTime = Engine::App::Current().clock.UnscaledTime();
  LoadRules(instance);
  RoomManager& rooms = *_roomManager->Reference();
  const auto& world = rooms.CurrentWorld();
  _isProxy = isProxy;
  if (isProxy) {
    _isInView = IsViewElement();
    _descriptor = instance.ToEditModeDescriptor();
  } else {
    _descriptor = world ? world->TryGetInstance(instance.Guid()) : std::nullopt;
    _isInView = !_descriptor;
    if (_isInView) _descriptor = rooms.GetView().TryGetInstance(instance.Guid());
    if (!_descriptor) throw Engine::MissingObjectError("Could Not Find Instance Data " + instance.Guid());
  }
  if (notify) NotifyWhenSkinIsThere(&instance).Detach();
}

Engine::Task<> SelectedInstanceData::NotifyWhenSkinIsThere(Engine::Ref<Instance> instance) {
  const auto* skin = instance->GetProperty<InstanceSkin>();
  if (const Engine::Task<> loading = skin ? skin->ReloadTask() : Engine::Task<>(); loading.IsSet()) {
    const Engine::TaskEnd end{loading.State()};
    co_await end;
  }
  // The player may have left it, or deleted it, meanwhile.
  if (_instance) onInstanceSelected();
}

void SelectedInstanceData::Reload(bool notify, bool reloadAbility) {
  const int abilityIndex = _selectedAbilityIndex;
  SetInstance(*_instance, notify, _isProxy);
  if (reloadAbility && abilityIndex >= 0 && abilityIndex < int(_abilities.size()))
    SelectRule(abilityIndex, false);
}

void SelectedInstanceData::Renew() {
  const auto guidOf = [](const std::shared_ptr<RuleBase>& ability) {
    const auto property = std::dynamic_pointer_cast<EntityRule>(ability);
    return property ? property->Guid() : "";
  };
  const std::shared_ptr<RuleBase> open = SelectedAbility();
  LoadRules(*_instance);
  const auto found = std::ranges::find(_abilities, guidOf(open), guidOf);
  if (open && found != _abilities.end()) _selectedAbilityIndex = int(found - _abilities.begin());
  auto now = _isProxy ? std::nullopt : Provider().TryGetInstance(_instance->Guid());
  if (now) {
    for (ParameterOverride& own : now->overrides)
      for (const ParameterOverride& known : _descriptor->overrides) {
        if (!own.Parameter() || !known.Parameter() || own.PropertyGuid() != known.PropertyGuid() ||
            own.Guid() != known.Guid())
          continue;
        known.Parameter()->SetValue(own.Value());
        own = known;
      }
    _descriptor = std::move(now);
  }
  onRenewed();
}

void SelectedInstanceData::Deselect() {
  _instance = nullptr;
  _descriptor.reset();
}

bool SelectedInstanceData::IsSelected(const Instance& instance) const {
  return _instance->Guid() == instance.Guid();
}

// ---- What is selected

Entity& SelectedInstanceData::GetEntity() const { return _instance->GetEntity(); }

RuntimeInstanceList& SelectedInstanceData::Provider() const {
  RoomManager& rooms = *_roomManager->Reference();
  if (_isInView) return rooms.GetView();
  return *rooms.CurrentWorld();
}

std::vector<Engine::Ref<Instance>> SelectedInstanceData::InstancesOf(const Entity& entity,
                                                                     const Stage& stage) const {
  Stage::InstanceList found = stage.GetInstances(entity);
  if (_isProxy && _instance && &_instance->GetEntity() == &entity) found.push_back(_instance);
  return found;
}

// The instance may have moved since it was selected.
void SelectedInstanceData::StoreDescriptor() {
  if (_isProxy) return;
  Descriptor().info = _instance->ToEditModeDescriptor().info;
  Provider().AddOrUpdateInstance(Descriptor());
}

bool SelectedInstanceData::IsWorldEntity() const {
  return _instance && _instance->GetProperty<InstancePropertyWorld>();
}
bool SelectedInstanceData::IsViewElement() const {
  return _instance && GetEntity().HasProperty<PropertyTagUI>();
}

bool SelectedInstanceData::IsCamera() const {
  return _instance && GetEntity().HasProperty<PropertyTagCamera>();
}

EntityFocusMode SelectedInstanceData::FocusMode() const {
  if (IsWorldEntity() || IsCamera()) return EntityFocusMode::WorldEntity;
  return IsViewElement() ? EntityFocusMode::View : EntityFocusMode::Entity;
}

GameEditorStateType SelectedInstanceData::EditState() const {
  return IsViewElement() ? GameEditorStateType::ViewRules : GameEditorStateType::Rules;
}

// ---- Its abilities

void SelectedInstanceData::LoadRules(Instance& instance) {
  _abilities.clear();
  _selectedAbilityIndex = -1;
  const Entity& entity = instance.GetEntity();
  if (const PropertyState* state = entity.GetPropertyState<SkinPropertySimple>()) {
    const auto* controller = instance.Object().GetInChildren<SimpleSkinController>(true);
    const auto worn = state->GetProperty<SkinPropertySimple>()->skinData.In(*state).Get();
    if (controller && worn) {
      _entitySkinRule->Initialize(
          *controller, worn->submeshData,
          [this](const std::string& submeshGuid, const SubmeshData& data) { ApplySkin(submeshGuid, data); });
      if (!_entitySkinRule->Parameters().empty()) _abilities.push_back(_entitySkinRule);
    }
  }
  const auto world = _roomManager->Reference() ? _roomManager->Reference()->CurrentWorld() : nullptr;
  for (const auto& ability : entity.GetRules()) {
    const auto* setting = dynamic_cast<const PropertyRule*>(ability.get());
    const auto property = setting && setting->State() ? setting->State()->GetProperty() : nullptr;
    if (!property || !world || HasEffectIn(*property, *world->Level())) _abilities.push_back(ability);
  }
}

void SelectedInstanceData::ApplySkin(const std::string& submeshGuid, const SubmeshData& data) {
  const PropertyState* state = _instance ? GetEntity().GetPropertyState<SkinPropertySimple>() : nullptr;
  if (state)
    state->GetProperty<SkinPropertySimple>()->skinData.In(*state).Get()->submeshData[submeshGuid] = data;
}

std::shared_ptr<RuleBase> SelectedInstanceData::SelectedAbility() const {
  const bool isSelected = _selectedAbilityIndex >= 0 && _selectedAbilityIndex < int(_abilities.size());
  return isSelected ? _abilities[size_t(_selectedAbilityIndex)] : nullptr;
}

void SelectedInstanceData::SelectRule(int index, bool notify) {
  const auto propertyOf = [this]() -> std::shared_ptr<Property> {
    const auto ability = std::dynamic_pointer_cast<PropertyRule>(SelectedAbility());
    return ability ? ability->State()->GetProperty() : nullptr;
  };
  if (const auto left = propertyOf()) left->CleanAfterEdit();
  _selectedAbilityIndex = index;
  if (const auto opened = propertyOf()) opened->PrepareForEdit();
  if (notify) onAbilitySelected();
}

}  // namespace Kelbo
