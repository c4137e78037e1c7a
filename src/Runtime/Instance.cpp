#include "Runtime/Instance.h"

#include <algorithm>

#include "Engine/Core/Class.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/SceneObject.h"
#include "RuleSystem/InstanceRule.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/InstanceDescriptor.h"
#include "Runtime/InstanceTransform.h"
#include "Runtime/Property.h"
#include "Runtime/PropertyState.h"

namespace Kelbo {

void Instance::Initialize(const InstanceInfo& info, std::shared_ptr<Entity> entity) {
  _entity = std::move(entity);
  _guid = info.guid;
  _isEnabled = info.isEnabled;
  _resumed = info.run;
  isSpawned = _resumed && _resumed->isSpawned;
  Engine::Transform& transform = GetTransform();
  transform.SetLocalPosition(info.position);
  transform.SetLocalEuler(info.rotation);
  transform.SetLocalScale(info.scale);
  _instanceTransform = &Object().GetOrAdd<InstanceTransform>();
  _defaultParent = Object().Parent();
}

const std::string& Instance::Name() const { return Object().name; }

// ---- Behaviours

void Instance::RegisterProperty(InstanceProperty& property) { _properties.emplace_back(&property); }

void Instance::DestroyProperty(InstanceProperty& property) {
  if (std::ranges::find(_toDestroy, &property) != _toDestroy.end()) return;
  _toDestroy.emplace_back(&property);
  _ended.push_back(property.Guid());
}

void Instance::DestroyPropertyImmediate(InstanceProperty& property) {
  property.StopProperty();
  property.RemoveProperty();
  std::erase_if(_properties, [&](const auto& each) { return each == &property; });
  property.DestroyNow();
}

void Instance::DestroyQueuedProperties() {
  for (size_t i = 0; i < _toDestroy.size(); ++i)
    if (InstanceProperty* property = _toDestroy[i].Get()) DestroyPropertyImmediate(*property);
  _toDestroy.clear();
}

// ---- What lasts

void Instance::EndWhatIsOver() {
  if (!_resumed) return;
  for (const std::string& guid : _resumed->ended) {
    const auto over = std::ranges::find_if(_properties, [&](const auto& each) {
      return each && each->Guid() == guid && !dynamic_cast<InstanceRule*>(each.Get());
    });
    if (over == _properties.end()) continue;
    _ended.push_back(guid);
    DestroyPropertyImmediate(**over);
  }
}

// What its behaviours did as they started is older than this.
void Instance::ResumeRun() {
  if (!_resumed) return;
  for (InstanceRule* rule : GetProperties<InstanceRule>())
    rule->isEnabled = std::ranges::find(_resumed->ended, rule->Guid()) == _resumed->ended.end();
  Object().SetActive(!_resumed->isHidden);
  _resumed.reset();
}

// ---- Life

void Instance::SetUpProperty(const PropertyState& state) {
  const size_t count = _properties.size();
  try {
    state.GetProperty()->Apply(*this, state);
  } catch (const std::exception& error) {
    if (_properties.size() > count) return LeaveOut(*_properties.back(), error);
    Engine::Log::Error(Name() + ": " + error.what(), this);
  }
}

void Instance::CompleteSetUp() {
  while (!TryReload()) {
  }
}

bool Instance::TryReload() {
  Object().SetLayer(Object().Layer());
  for (size_t i = 0; i < _properties.size(); ++i) {
    InstanceProperty* property = _properties[i].Get();
    if (!property) continue;
    try {
      property->OnInstanceReloaded();
    } catch (const std::exception& error) {
      LeaveOut(*property, error);
      return false;
    }
  }
  _instanceTransform->Reload();
  return true;
}

void Instance::LeaveOut(InstanceProperty& property, const std::exception& reason) {
  Engine::Log::Error(Name() + " goes without " + Engine::Class::Of(property).Name() + ": " + reason.what(),
                     this);
  std::erase_if(_properties, [&](const auto& each) { return each == &property; });
  try {
    property.RemoveProperty();
  } catch (...) {
    Engine::Log::CurrentException(this);
  }
  property.DestroyNow();
}

void Instance::StartInstance(Game& game, ExecutionState initialState) {
  isStarted = true;
  state = initialState;
  _hasHadTurn = false;
  _timeStarted = _resumed ? _resumed->timeStarted : game.elapsedTime;
  if (_resumed) painting = _resumed->painting;
  EndWhatIsOver();
  ForEachProperty([&](InstanceProperty& property) {
    try {
      property.StartProperty(game);
    } catch (const std::exception& error) {
      Engine::Log::Error(Name() + ": " + error.what(), this);
    }
  });
  DestroyQueuedProperties();
  ResumeRun();
  ForEachProperty([&](InstanceProperty& property) { property.TogglePropertyEnabled(_isEnabled); });
}

void Instance::UpdateInstance(Game& game) {
  _hasHadTurn = true;
  ForEachProperty([&](InstanceProperty& property) { property.UpdateProperty(game); });
  if (!_toDestroy.empty()) DestroyQueuedProperties();
}

void Instance::FixedUpdateInstance(Game& game) {
  ForEachProperty([&](InstanceProperty& property) { property.FixedUpdateProperty(game); });
}

void Instance::PostUpdate() {
  if (!_hasHadTurn) return;
  if (state == ExecutionState::Started || state == ExecutionState::Enabled) state = ExecutionState::Update;
}

void Instance::StopInstance() {
  isStarted = false;
  ForEachProperty([](InstanceProperty& property) { property.StopProperty(); });
}

void Instance::SetDestroyedState() {
  state = ExecutionState::Destroyed;
  ForEachProperty([](InstanceProperty& property) { property.OnInstanceDestroyed(); });
}

void Instance::ReloadInstance() {
  Object().SetLayer(Object().Layer());
  ForEachProperty([](InstanceProperty& property) { property.OnInstanceReloaded(); });
  _instanceTransform->Reload();
}

void Instance::SetInstanceEnabled(bool enabled) {
  if (enabled == _isEnabled) return;
  _isEnabled = enabled;
  if (enabled) _hasHadTurn = false;
  if (enabled && state == ExecutionState::Update) state = ExecutionState::Enabled;
  if (isStarted)
    ForEachProperty([&](InstanceProperty& property) { property.TogglePropertyEnabled(_isEnabled); });
  else
    NotifyUpdateListeners();
}

void Instance::SetEnabledInStage(bool enabled) {
  if (_isEnabled && enabled && !_isEnabledInStage && state != ExecutionState::Destroyed) {
    state = ExecutionState::Enabled;
    _hasHadTurn = false;
  }
  _isEnabledInStage = enabled;
}

// ---- Stored form

static const PropertyState* FindState(const Entity& entity, std::string_view guid) {
  for (const auto& state : entity.Properties())
    if (state->Guid() == guid) return state.get();
  return nullptr;
}

// Thousands of things are stored at once, so what is as in the entity is shared with it.
static std::shared_ptr<IParameter> StoreValue(const PropertyState* state, const IParameter& own) {
  const PropertyState::Parameters none;
  for (const auto& common : state ? state->ParametersValues() : none)
    if (common->Type() == own.Type() && common->Value() == own.Value()) return common;
  return ParameterUtils::Clone(own);
}

std::vector<ParameterOverride> Instance::GetOverrides() const {
  size_t count = 0;
  for (const auto& property : _properties)
    if (property) count += property->GetParameters().Size();
  std::vector<ParameterOverride> overrides;
  overrides.reserve(count);
  for (const auto& property : _properties) {
    if (!property) continue;
    const PropertyState* state = FindState(*_entity, property->Guid());
    const auto kind = state && state->GetProperty()
                          ? ParameterOverride::Name(state->GetProperty(), &state->GetProperty()->guid)
                          : std::make_shared<const std::string>(property->Guid());
    for (const auto& [guid, value] : property->GetParameters())
      overrides.emplace_back(kind, StoreValue(state, *value));
  }
  return overrides;
}

void Instance::SetOverrides(const std::vector<ParameterOverride>& overrides) {
  Engine::OrderedMap<std::string, std::vector<const ParameterOverride*>> byProperty;
  for (const ParameterOverride& each : overrides)
    if (each.Parameter()) byProperty[each.PropertyGuid()].push_back(&each);
  for (const auto& [guid, group] : byProperty) {
    auto found =
        std::ranges::find_if(_properties, [&](const auto& each) { return each && each->Guid() == guid; });
    if (found == _properties.end()) {
      Engine::Log::Error("Override property missing guid: " + guid + " in $" + Name(), this);
      continue;
    }
    InstanceProperty& property = **found;
    for (const ParameterOverride* each : group)
      if (property.GetParameters().Contains(each->Guid()))
        property.SetParameter(each->Guid(), each->Value().Clone());
      else
        Engine::Log::Warning("Override parameter not found " + each->Guid() + " in " + Name(), this);
  }
}

// Parents among instances are not stored, so a child's pose is told as if it
// stood beside its parent.
InstanceInfo Instance::MakeInfo() const {
  const Engine::Transform& transform = GetTransform();
  InstanceInfo info{_guid, _entity->guid, Name()};
  info.isEnabled = _isEnabled;
  // A body takes its object along only with the next physics step.
  info.position = _instanceTransform->LocalPosition();
  info.rotation = transform.LocalEuler();
  info.scale = transform.LocalScale();
  if (_parentInstance) {
    info.position = _instanceTransform->Position();
    info.rotation = transform.Euler();
    info.scale = transform.WorldScale();
    if (_defaultParent) {
      const Engine::Transform& container = _defaultParent->transform;
      Engine::Vector3 scale = container.WorldScale();
      info.position = container.InverseTransformPoint(info.position);
      info.rotation = (container.Rotation().Inverse() * transform.Rotation()).ToEuler();
      info.scale = {info.scale.x / scale.x, info.scale.y / scale.y, info.scale.z / scale.z};
    }
  }
  return info;
}

InstanceDescriptor Instance::ToRuntimeDescriptor() const {
  InstanceDescriptor descriptor(MakeInfo(), GetOverrides());
  if (!isStarted) return descriptor;
  InstanceRunData& run =
      descriptor.info.run.emplace(!Object().IsActive(), isSpawned, _timeStarted, _ended, painting);
  for (const InstanceRule* rule : GetProperties<InstanceRule>())
    if (!rule->isEnabled) run.ended.push_back(rule->Guid());
  return descriptor;
}

InstanceDescriptor Instance::ToEditModeDescriptor() const { return InstanceDescriptor(MakeInfo()); }

// ---- Transform

InstanceTransform& Instance::GetInstanceTransform() const { return *_instanceTransform; }

void Instance::SetPosition(Engine::Vector3 world) {
  _instanceTransform->SetPosition(world);
  NotifyUpdateListeners();
}

void Instance::SetLocalPosition(Engine::Vector3 local) {
  _instanceTransform->SetLocalPosition(local);
  NotifyUpdateListeners();
}

void Instance::SetRotation(Engine::Vector3 degrees) {
  _instanceTransform->SetRotation(degrees);
  NotifyUpdateListeners();
}

void Instance::SetRotation(ManipulationAxis axes, float degrees) {
  Engine::Vector3 rotation = GetTransform().LocalEuler();
  auto has = [&](ManipulationAxis axis) { return (int(axes) & int(axis)) != 0; };
  if (has(ManipulationAxis::X)) rotation.x = degrees;
  if (has(ManipulationAxis::Y)) rotation.y = degrees;
  if (has(ManipulationAxis::Z)) rotation.z = degrees;
  SetRotation(rotation);
}

void Instance::SetLocalRotation(Engine::Vector3 degrees) {
  _instanceTransform->SetLocalRotation(degrees);
  NotifyUpdateListeners();
}

void Instance::SetSize(Engine::Vector3 size) {
  GetTransform().SetLocalScale(size);
  NotifyUpdateListeners();
}

// ---- Parents and children

void Instance::SetParent(Instance* parent) {
  // Nothing holds on to what is gone already: nobody would tell it that it goes, too.
  if (parent == this || (parent && parent->state == ExecutionState::Destroyed)) parent = nullptr;
  if (parent && parent->Object().IsUnder(Object())) parent->SetParent(nullptr);
  if (Instance* old = _parentInstance.Get()) old->RemoveChild(*this);
  _parentInstance = parent;
  if (parent) parent->AddChild(*this);
  // What carries it moves it now, or no longer.
  if (isStarted)
    ForEachProperty([&](InstanceProperty& property) { property.TogglePropertyEnabled(_isEnabled); });
}

void Instance::AddChild(Instance& child) {
  if (std::ranges::find(_childrenInstances, &child) != _childrenInstances.end()) return;
  _childrenInstances.emplace_back(&child);
  if (!_childrenObject) _childrenObject = &Object().AddChild("Children");
  child.Object().SetParent(_childrenObject.Get());
}

void Instance::RemoveChild(Instance& child) {
  if (std::erase_if(_childrenInstances, [&](const auto& each) { return each == &child; }))
    child.Object().SetParent(_defaultParent.Get());
}

void Instance::SetDefaultParent(Engine::SceneObject& container) { _defaultParent = &container; }

}  // namespace Kelbo
