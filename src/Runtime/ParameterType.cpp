#include "Runtime/ParameterType.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Guid.h"
#include "Engine/Core/Log.h"
#include "Engine/Scene/Template.h"
#include "Foundation/Collections.h"
#include "Runtime/DeprecatedParameterType.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/EntityData.h"
#include "Storage/ParameterEnums.h"

namespace Kelbo {

void ParameterType::Describe(Engine::Fields<ParameterType>& f) {
  f.Base<RuntimeBase>()
      .Field("displayName", &ParameterType::displayName)
      .Field("uiPrefab", &ParameterType::uiPrefab)
      .Field("isInteractive", &ParameterType::isInteractive)
      .Field("isPerInstance", &ParameterType::isPerInstance)
      .Field("isReadOnly", &ParameterType::isReadOnly)
      .Field("isOverriddenByDefault", &ParameterType::isOverriddenByDefault);
}

void StorableParameterType::Describe(Engine::Fields<StorableParameterType>& f) {
  f.Base<ParameterType>().Field("parameterTypeUI", &StorableParameterType::parameterTypeUI);
}

std::shared_ptr<StorableParameterType> StorableParameterType::Clone() const {
  auto copy = Engine::App::Current().assets.Clone(*this);
  copy->guid = Engine::NewGuid();
  copy->_prototypeGuid = guid;
  return copy;
}

std::shared_ptr<StorableParameterType> StorableParameterType::Create(const ParameterTypeData& data,
                                                                     const RuntimeLibrary& library) {
  std::shared_ptr<StorableParameterType> type;
  if (!library.IsDeprecated(data.prototypeGuid))
    if (auto prototype = std::dynamic_pointer_cast<StorableParameterType>(
            library.GetRuntimeWithoutException<RuntimeBase>(data.prototypeGuid)))
      type = prototype->Clone();
  if (!type) type = std::make_shared<DeprecatedParameterType>();
  type->Initialize(data);
  return type;
}

void StorableParameterType::Initialize(const ParameterTypeData& data) {
  guid = data.guid;
  displayName = data.displayName;
  SetHidden(data.isHidden);
  isOverriddenByDefault = data.isOverridenByDefault;
}

struct StorableParameterType::Unread {
  Engine::Value stored, standIn;
};

Engine::Value StorableParameterType::WriteDefault() const { return nullptr; }

void StorableParameterType::ReadFrom(const ParameterTypeData& data, RuntimeLibrary& library) {
  _unread = nullptr;
  try {
    ReadDefault(data.value, library);
  } catch (const Engine::Error& error) {
    Engine::Log::Error("The default of \"" + displayName + "\" cannot be read: " + error.what(), this);
    _unread = std::make_shared<Unread>(Unread{data.value, WriteDefault()});
  }
}

void StorableParameterType::WriteTo(ParameterTypeData& data) const {
  data.value = WriteDefault();
  if (_unread && _unread->standIn == data.value) data.value = _unread->stored;
  data.guid = guid;
  data.prototypeGuid = _prototypeGuid;
  data.displayName = displayName;
  data.isHidden = IsHidden();
  data.isOverridenByDefault = isOverriddenByDefault;
}

void EnumParameterType::AddValue(int64_t member, std::string assetName, std::string display) {
  auto object = std::make_shared<EnumObject>(enumClass, member);
  object->guid = DeriveGuid(guid, assetName);
  object->name = std::move(assetName);
  object->displayName = std::move(display);
  if (!defaultValue) defaultValue = object;
  possibleValues.push_back(std::move(object));
}

void EnumParameterType::AddAll() {
  for (const EnumMember& member : MembersOf(enumClass))
    AddValue(member.value, std::string(member.name), std::string(member.displayName));
}

std::vector<std::string> EnumParameterType::GetEnumNames() const {
  std::vector<std::string> names;
  for (const auto& value : possibleValues) names.push_back(value->name);
  return names;
}

std::shared_ptr<EnumObject> EnumParameterType::FindValue(int64_t member) const {
  return Find(possibleValues, [&](const auto& object) { return object->value == member; });
}

std::shared_ptr<IParameter> EnumParameterType::CreateValue() {
  return std::make_shared<EnumParameter>(Self<EnumParameterType>());
}

}  // namespace Kelbo
