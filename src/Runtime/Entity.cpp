#include "Runtime/Entity.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "Engine/Rendering/Sprite.h"
#include "Foundation/ObjectID.h"
#include "Runtime/RuleBase.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo {

void Entity::Describe(Engine::Fields<Entity>& f) {
  f.Base<RuntimeBase>()
      .Field("entityName", &Entity::entityName)
      .Field("categoryID", &Entity::categoryID)
      .Field("icon", &Entity::_icon)
      .Field("spawnClip", &Entity::spawnClip)
      .Field("allowedManipulationTypes", &Entity::allowedManipulationTypes)
      .Field("initialRotation", &Entity::_initialRotation)
      .Field("suppressIconGeneration", &Entity::suppressIconGeneration);
}

// ---- Making and naming

std::shared_ptr<Entity> Entity::Clone(const std::string& newEntityName) const {
  auto copy = Create();
  Engine::CopyFields(*this, *copy);
  copy->_prototype =
      _prototype ? _prototype
                 : std::static_pointer_cast<Entity>(std::const_pointer_cast<Asset>(shared_from_this()));
  for (const auto& state : _properties) copy->_properties.push_back(state->Clone());
  copy->_unread = _unread;
  copy->_unreadProperties = _unreadProperties;
  copy->guid = Engine::NewGuid();
  if (!newEntityName.empty()) copy->entityName = newEntityName;
  return copy;
}

// "Crate_2" is the third "Crate". Copies of copies had several numbers, of which the last one counts.
static std::pair<std::string, int> SplitName(std::string name) {
  constexpr size_t mostDigits = 6;  // more are part of a name
  std::string number;
  while (true) {
    const size_t mark = name.rfind('_');
    const std::string end = mark == name.npos ? "" : name.substr(mark + 1);
    if (mark == 0 || end.empty() || end.size() > mostDigits ||
        end.find_first_not_of("0123456789") != end.npos)
      break;
    if (number.empty()) number = end;
    name.resize(mark);
  }
  return {name, number.empty() ? 0 : std::stoi(number)};
}

std::string Entity::GenerateName(const std::string& entityName, const Entity& prototype,
                                 const EntityLibrary& entities) {
  const std::string title = SplitName(entityName).first;
  int number = 0;
  for (const auto& other : entities.GetByPrototype(prototype))
    // A gem that was made from a coin is no coin.
    if (const auto [name, taken] = SplitName(other->entityName); name == title)
      number = std::max(number, taken + 1);
  return title + "_" + std::to_string(number);
}

std::string Entity::Title() const {
  const auto [title, number] = SplitName(entityName);
  return number == 0 ? title : title + " " + std::to_string(number + 1);
}

const Entity& Entity::GetRootPrototype() const {
  const Entity* root = this;
  while (root->_prototype) root = root->_prototype.get();
  return *root;
}

bool Entity::IsHidden() const { return GetRootPrototype()._isHidden; }

Engine::Vector3 Entity::InitialRotation() const {
  return _prototype ? _prototype->_initialRotation : _initialRotation;
}

// ---- Properties

PropertyState* Entity::GetPropertyState(const Property& property) const {
  for (const auto& state : _properties)
    if (state->Guid() == property.guid) return state.get();
  return nullptr;
}

PropertyState* Entity::GetPropertyState(Engine::Class propertyClass) const {
  for (const auto& state : _properties)
    if (state->GetProperty() && Engine::Class::Of(*state->GetProperty()) == propertyClass) return state.get();
  return nullptr;
}

bool Entity::HasAnyProperties(const std::vector<std::shared_ptr<Property>>& properties) const {
  return std::ranges::any_of(properties, [&](const auto& property) { return HasProperty(*property); });
}

PropertyState& Entity::AddProperty(std::shared_ptr<Property> property) {
  return *_properties.emplace_back(std::make_shared<PropertyState>(std::move(property)));
}

int Entity::RemoveProperty(const Property& property) {
  return int(
      std::erase_if(_properties, [&](const auto& state) { return state->GetProperty().get() == &property; }));
}

bool Entity::RemoveProperty(const PropertyState& removed) {
  return std::erase_if(_properties, [&](const auto& state) { return state.get() == &removed; }) != 0;
}

void Entity::ReplaceState(PropertyState* old, std::shared_ptr<Property> property) {
  if (!old) throw Engine::IndexError("The entity " + entityName + " has no such property.");
  for (auto& state : _properties)
    if (state.get() == old) state = std::make_shared<PropertyState>(property);
}

std::vector<std::shared_ptr<EntityRule>> Entity::GetRules(bool includeHidden) const {
  std::vector<std::shared_ptr<EntityRule>> rules;
  for (const auto& state : _properties) {
    const auto& property = state->GetProperty();
    if (!property || (property->IsHidden() && !includeHidden)) continue;
    bool canDelete = !property->isPermanent && !property->AnyDependent(_properties);
    rules.push_back(EntityRule::CreateRule(state, canDelete));
  }
  return rules;
}

void Entity::ValidateParameterValues() {
  for (const auto& state : _properties) state->ValidateParameters();
}

void Entity::ValidateRequiredProperties() {
  if (!_prototype) return;
  for (const auto& required : _prototype->_properties) {
    const auto& property = required->GetProperty();
    if (!property || !property->isRequired) continue;
    if (std::ranges::none_of(_properties, [&](const auto& own) { return own->GetProperty() == property; }))
      AddProperty(property);
  }
}

// ---- Stored form

void Entity::Initialize(const EntityData& data) {
  guid = data.guid;
  entityName = data.name;
  // Rules are read before entities, and may mean an entity by its prototype. What is
  // wrong with that is told when the entity is read.
  try {
    _prototype = StateOf<RuntimeLibrary>()->GetRuntimeWithoutException<Entity>(data.baseGuid);
  } catch (const Engine::CastError&) {
    _prototype = nullptr;
  }
  // Whoever holds a state goes on with it.
  const States known = std::exchange(_properties, {});
  for (const PropertyData& property : data.properties) {
    const auto old = std::ranges::find(known, property.guid, [](const auto& state) { return state->Guid(); });
    const bool isFree = old != known.end() && std::ranges::find(_properties, *old) == _properties.end();
    _properties.push_back(isFree ? *old : std::make_shared<PropertyState>());
    _properties.back()->Initialize(property);
  }
}

void Entity::ReadFrom(const EntityData& data, RuntimeLibrary& library) {
  _unread.reset();
  try {
    _prototype = library.GetRuntime<Entity>(data.baseGuid);
  } catch (const Engine::Error& error) {
    Engine::Log::Exception(error, this);
    _unread = data;
    return;
  }
  _icon = _prototype->_icon;
  spawnClip = _prototype->spawnClip;
  ReadProperties(data.properties, library);
  ValidateRequiredProperties();
}

// Of several states of a kind only the first counts. A damaged game may have a
// thousand, which would be looked through for each instance: they are kept aside.
void Entity::ReadProperties(const std::vector<PropertyData>& records, RuntimeLibrary& library) {
  StorageHelper::ReadFromData(_properties, records, library, _unreadProperties);
  const States states = std::exchange(_properties, {});
  const auto unread = std::exchange(_unreadProperties, {});
  std::unordered_set<const Property*> known;
  for (size_t i = 0, read = 0; i < records.size(); ++i) {
    const size_t failed = i - read;
    const bool isRead = failed == unread.size() || unread[failed].first != i;
    if (isRead && known.insert(states[read]->GetProperty().get()).second)
      _properties.push_back(states[read]);
    else
      _unreadProperties.emplace_back(i, records[i]);
    if (isRead) ++read;
  }
}

void Entity::WriteTo(EntityData& data) const {
  if (_unread) {
    data = *_unread;
  } else {
    data.baseGuid = _prototype ? _prototype->guid : "";
    StorageHelper::WriteToData(_properties, data.properties, _unreadProperties);
  }
  data.guid = guid;
  data.name = entityName;
}

}  // namespace Kelbo
