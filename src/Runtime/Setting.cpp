#include "Runtime/Setting.h"

#include "Engine/Core/Log.h"
#include "Runtime/Property.h"
#include "Runtime/PropertyState.h"

namespace Kelbo {

void SettingBase::Declare(std::shared_ptr<ParameterType> type, const char* key, const char* label) {
  const SettingList::Listing& listing = *SettingList::_current;
  _type = type.get();
  type->guid = RuntimeBase::DeriveGuid(listing.kind.guid, key);
  type->displayName = label;
  listing.kind.PushParameterType(std::move(type));
  listing.list._places.push_back({reinterpret_cast<std::uintptr_t>(this), key});
}

IParameter& SettingBase::Find(const PropertyState& state) const {
  if (IParameter* value = state.GetParameter(*_type)) return *value;
  throw Engine::MissingKeyError("The entity has no value for " + _type->displayName + ".");
}

IParameter& SettingBase::Find(const InstanceProperty* component) const {
  if (!component) throw Engine::MissingObjectError("The setting belongs to no instance yet.");
  return *component->GetParameters().At(_type->guid);
}

void SettingList::JoinAll(void* record, const Property& kind, InstanceProperty& component,
                          const PropertyState& state) const {
  for (const Place& place : _places) try {
      auto& setting = *reinterpret_cast<SettingBase*>(static_cast<char*>(record) + place.offset);
      setting.Join(component, setting.Find(state));
    } catch (...) {
      Engine::Log::Error("Error injecting data into field " + std::string(place.key) + " on " +
                         kind.handlerName);
      Engine::Log::CurrentException();
    }
}

}  // namespace Kelbo
