#include "Runtime/PropertyState.h"

#include <algorithm>

#include "Engine/Core/Log.h"
#include "Runtime/DeprecatedParameterType.h"
#include "Runtime/Property.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/StorageHelper.h"

namespace Kelbo {

std::shared_ptr<IParameter> ParameterUtils::Read(const ParameterData& data, RuntimeLibrary& library) {
  try {
    auto value = library.GetRuntime<ParameterType>(data.guid)->CreateValue();
    value->ReadFrom(data, library);
    return value;
  } catch (const MissingRuntimeElementException& missing) {
    Engine::Log::Warning(missing.what());
  } catch (...) {
    Engine::Log::CurrentException();
  }
  return nullptr;
}

static Engine::Value StoredForm(const IParameter& value) {
  ParameterData written;
  value.WriteTo(written);
  return written.value;
}

PropertyState::PropertyState(std::shared_ptr<Property> property) : _property(std::move(property)) {
  ValidateParameters();
}

const std::string& PropertyState::Guid() const { return _property ? _property->guid : _guidCache; }

IParameter* PropertyState::GetParameter(const ParameterType& type) const {
  for (const auto& value : _parameterValues)
    if (value->Type().get() == &type) return value.get();
  return nullptr;
}

// What was stored goes with the value that stands in for it.
template <class Test>
void PropertyState::RemoveValues(Test test) {
  std::erase_if(_unread, [&](const Unread& unread) { return unread.standIn && test(*unread.standIn); });
  std::erase_if(_parameterValues, [&](const auto& value) { return test(*value); });
}

void PropertyState::ValidateParameters() { ValidateParameters(_property.get()); }

void PropertyState::ValidateParameters(const Property* property) {
  if (!property) return _parameterValues.clear();
  RemoveValues([&](const IParameter& value) { return !property->HasParameterType(*value.Type()); });
  for (const auto& type : property->ParameterTypes()) {
    if (IParameter* value = GetParameter(*type))
      Validate(*value);
    else
      _parameterValues.push_back(type->CreateValue());
  }
}

// What is allowed may change while a game loads; that is no change by a player.
void PropertyState::Validate(IParameter& value) {
  const auto standIn =
      std::ranges::find_if(_unread, [&](const Unread& unread) { return unread.standIn.get() == &value; });
  const bool isUntouched = standIn != _unread.end() && standIn->untouched == StoredForm(value);
  value.ValidateValue();
  if (isUntouched) standIn->untouched = StoredForm(value);
}

void PropertyState::SyncParametersWithProperty() {
  RemoveValues([&](const IParameter& value) { return !_property->HasParameterType(*value.Type()); });
  for (const auto& type : _property->ParameterTypes())
    if (!GetParameter(*type)) _parameterValues.push_back(type->CreateValue());
}

void PropertyState::UpdateParameterValue(ParameterType& type) {
  if (!_property->HasParameterType(type))
    Engine::Log::Error("Parameter type " + type.displayName + " does not belong to property " +
                       _property->handlerName);
  RemoveValues([&](const IParameter& value) { return value.Type().get() == &type; });
  _parameterValues.push_back(type.CreateValue());
}

std::shared_ptr<PropertyState> PropertyState::Clone() const {
  auto copy = std::make_shared<PropertyState>();
  copy->_property = _property;
  copy->_guidCache = _guidCache;
  copy->_unread = _unread;
  for (const auto& value : _parameterValues) {
    copy->_parameterValues.push_back(ParameterUtils::Clone(*value));
    for (Unread& unread : copy->_unread)
      if (unread.standIn == value) unread.standIn = copy->_parameterValues.back();
  }
  return copy;
}

void PropertyState::Initialize(const PropertyData& data) {
  _property = nullptr;
  _guidCache = data.guid;
}

void PropertyState::InitializeAndReadFrom(const PropertyData& data, RuntimeLibrary& library) {
  Initialize(data);
  ReadFrom(data, library);
}

// Whoever holds a value goes on with it.
static std::shared_ptr<IParameter> KeepHeld(PropertyState::Parameters& known,
                                            std::shared_ptr<IParameter> read) {
  const auto isOfType = [&](const auto& value) { return value && value->Type() == read->Type(); };
  const auto found = std::ranges::find_if(known, isOfType);
  if (found == known.end() || std::dynamic_pointer_cast<DeprecatedParameterValue>(*found)) return read;
  auto kept = std::exchange(*found, nullptr);
  kept->SetValue(read->Value());
  return kept;
}

void PropertyState::ReadFrom(const PropertyData& data, RuntimeLibrary& library) {
  _property = library.GetRuntime<Property>(data.guid);
  Parameters known = std::exchange(_parameterValues, {});
  _unread.clear();
  for (size_t i = 0; i < data.parameters.size(); ++i) {
    const ParameterData& stored = data.parameters[i];
    if (stored.guid.empty()) {
      Engine::Log::Warning("Parameter data guid is null for parameter " + std::to_string(i));
      continue;
    }
    const bool isKnown = library.GetRuntimeWithoutException<RuntimeBase>(stored.guid) != nullptr;
    if (!isKnown) Engine::Log::Info("Missing parameter value " + stored.guid);
    if (auto value = isKnown ? ParameterUtils::Read(stored, library) : nullptr)
      _parameterValues.push_back(KeepHeld(known, std::move(value)));
    else
      _unread.push_back({i, stored, nullptr, {}});
  }
  if (_unread.empty())
    ValidateParameters();
  else
    AddStandIns();
}

std::shared_ptr<IParameter> PropertyState::FindByGuid(std::string_view typeGuid) const {
  for (const auto& value : _parameterValues)
    if (value->Type()->guid == typeGuid) return value;
  return nullptr;
}

// Validation adds a default where no value of a type could be read.
void PropertyState::AddStandIns() {
  std::vector<Unread*> replaced;
  for (Unread& unread : _unread)
    if (!FindByGuid(unread.data.guid)) replaced.push_back(&unread);
  ValidateParameters();
  for (Unread* unread : replaced) {
    unread->standIn = FindByGuid(unread->data.guid);
    if (unread->standIn) unread->untouched = StoredForm(*unread->standIn);
  }
}

void PropertyState::WriteTo(PropertyData& data) const {
  data.guid = Guid();
  data.parameters.clear();
  data.parameters.reserve(_parameterValues.size());
  auto unread = _unread;
  for (const auto& value : _parameterValues) {
    ParameterData written;
    value->WriteTo(written);
    auto stored = std::ranges::find(unread, value, &Unread::standIn);
    if (stored != unread.end() && stored->untouched == written.value) continue;
    std::erase_if(unread, [&](const Unread& replaced) { return replaced.standIn == value; });
    data.parameters.push_back(std::move(written));
  }
  StorageHelper::Unread<ParameterData> kept;
  for (const Unread& each : unread) kept.emplace_back(each.place, each.data);
  StorageHelper::Restore(data.parameters, kept);
}

}  // namespace Kelbo
