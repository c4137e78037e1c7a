#include "Behaviours/EntitySettings.h"

#include <algorithm>

#include "Content/Content.h"
#include "Engine/Assets/AssetStore.h"
#include "Runtime/Entity.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/RuntimeLibrary.h"

namespace Kelbo::EntitySettings {
namespace {

using Engine::Value;

std::string_view KindOf(std::string_view setting) { return setting.substr(0, setting.find('.')); }

bool IsKindAlone(std::string_view setting) { return setting.find('.') == std::string_view::npos; }

Value Content(std::string_view family, std::string_view key) {
  return ContentGuid(std::string(family) + "/" + std::string(key));
}

// Choices are named by their member.
Value ToStored(const ParameterType& type, const Value& value) {
  const auto* choice = dynamic_cast<const EnumParameterType*>(&type);
  if (!choice) return value;
  for (const auto& possible : choice->possibleValues)
    if (possible->name == value.AsText()) return possible->guid;
  Engine::ThrowMissingKey(value.AsText());
}

// The record with this GUID, added if there is none.
template <class Record>
Record& FindRecord(std::vector<Record>& records, const std::string& guid) {
  const auto found = std::ranges::find(records, guid, &Record::guid);
  if (found != records.end()) return *found;
  records.emplace_back().guid = guid;
  return records.back();
}

}  // namespace

Settings operator+(Settings settings, const Settings& more) {
  settings.insert(settings.end(), more.begin(), more.end());
  return settings;
}

std::shared_ptr<Property> FindKind(std::string_view name) { return Assets().Get<Property>(name); }

std::shared_ptr<ParameterType> FindType(std::string_view setting) {
  const auto kind = FindKind(KindOf(setting));
  const std::string guid = RuntimeBase::DeriveGuid(kind->guid, setting.substr(setting.find('.') + 1));
  for (const auto& type : kind->ParameterTypes())
    if (type->guid == guid) return type;
  Engine::ThrowMissingKey(setting);
}

void Apply(const Settings& settings, Entity& entity) {
  RuntimeLibrary& library = *StateOf<RuntimeLibrary>();
  for (const EntitySetting& setting : settings) {
    const auto kind = FindKind(KindOf(setting.name));
    PropertyState* state = entity.GetPropertyState(*kind);
    if (!state) state = &entity.AddProperty(kind);
    if (IsKindAlone(setting.name)) continue;
    const auto type = FindType(setting.name);
    IParameter& value = *state->GetParameter(*type);
    if (auto* choice = dynamic_cast<EnumParameter*>(&value))
      choice->ReadName(setting.value.AsText());
    else
      value.ReadFrom({{}, type->guid, setting.value}, library);
  }
}

void Apply(const Settings& settings, EntityData& entity) {
  for (const EntitySetting& setting : settings) {
    PropertyData& property = FindRecord(entity.properties, FindKind(KindOf(setting.name))->guid);
    if (IsKindAlone(setting.name)) continue;
    const auto type = FindType(setting.name);
    FindRecord(property.parameters, type->guid).value = ToStored(*type, setting.value);
  }
}

Value ModelSkin(std::string_view key) {
  return Value::Map{{"prefabAddress", "model/" + std::string(key)}, {"submeshData", Value::Map()}};
}
Value CharacterSkin(std::string_view key) {
  return Value::Map{{"prefabAddress", "character/" + std::string(key)}};
}
Value Color(std::string_view key) { return Content("color", key); }
Value Effect(std::string_view key) { return Content("effect", key); }
Value ScreenEffect(std::string_view key) { return Content("screen", key); }
Value Sky(std::string_view key) { return Content("sky", key); }
Value Filter(std::string_view key) { return Content("filter", key); }
Value Horizon(std::string_view key) { return Content("horizon", key); }
Value Icon(std::string_view key) { return Content("icon", key); }
Value Vector(float x, float y, float z) { return Value::Map{{"x", x}, {"y", y}, {"z", z}}; }

}  // namespace Kelbo::EntitySettings
