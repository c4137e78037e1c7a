#include "Runtime/RuntimeLibrary.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Engine/Core/Log.h"
#include "RuleSystem/TokenDefinition.h"

namespace Kelbo {

void DeprecatedRuntimeData::Describe(Engine::Fields<DeprecatedRuntimeData>& f) {
  f.Field("name", &DeprecatedRuntimeData::name).Field("guid", &DeprecatedRuntimeData::guid);
}

// Code sets the parts that are code themselves.
void RuntimeLibrary::Describe(Engine::Fields<RuntimeLibrary>& f) {
  f.Base<Engine::Asset>()
      .Field("prototypes", &RuntimeLibrary::prototypes)
      .Field("defaultWorldPrototypes", &RuntimeLibrary::defaultWorldPrototypes)
      .Field("defaultUIPrototypes", &RuntimeLibrary::defaultUIPrototypes)
      .Field("parameterTypePrototypes", &RuntimeLibrary::parameterTypePrototypes)
      .Field("guidReplacements", &RuntimeLibrary::_guidReplacements)
      .Field("deprecatedRuntimes", &RuntimeLibrary::_deprecatedRuntimes);
}

void RuntimeLibrary::Initialize() {
  _custom.Clear();
  _builtIn.Clear();
  RegisterAll(prototypes);
  RegisterAll(defaultWorldPrototypes);
  RegisterAll(defaultUIPrototypes);
  RegisterAll(parameterTypePrototypes);
  RegisterAll(Engine::App::Current().assets.All<RuntimeBase>());
  if (ruleProcessor) ruleProcessor->Initialize(*this);
  InitializeRuntimes();
  _ready.Set();
}

// Lines can be typed only when the whole vocabulary is ready.
void RuntimeLibrary::InitializeRuntimes() {
  for (const auto& definition : GetRuntimes<TokenDefinition>()) definition->Initialize();
  for (const auto& property : GetRuntimes<Property>()) property->UpdateReferencedTypes();
}

// With what belongs to it: parameter types and their choices stand in no list.
void RuntimeLibrary::Register(const std::shared_ptr<RuntimeBase>& object) {
  if (object->guid.empty())
    throw Engine::ArgumentError(Engine::Class::Of(*object).Name() + " \"" + object->name + "\" has no GUID.");
  if (!_builtIn.Insert(object->guid, object)) {
    const auto& known = _builtIn.At(object->guid);
    if (known == object) return;
    throw Engine::ArgumentError("\"" + known->name + "\" and \"" + object->name + "\" have the same GUID, " +
                                object->guid + ".");
  }
  if (auto* property = dynamic_cast<Property*>(object.get())) RegisterAll(property->ParameterTypes());
  if (auto* type = dynamic_cast<EnumParameterType*>(object.get())) RegisterAll(type->possibleValues);
}

const std::shared_ptr<RuntimeBase>* RuntimeLibrary::Find(std::string_view guid) const {
  if (const std::string* replacement = _guidReplacements.Find(guid)) guid = *replacement;
  const auto* found = _builtIn.Find(guid);
  return found ? found : _custom.Find(guid);
}

const DeprecatedRuntimeData* RuntimeLibrary::FindDeprecated(std::string_view guid) const {
  for (const DeprecatedRuntimeData& retired : _deprecatedRuntimes)
    if (retired.guid == guid) return &retired;
  return nullptr;
}

void RuntimeLibrary::ThrowOtherClass(const RuntimeBase& found, Engine::Class wanted) {
  throw Engine::CastError("The element with guid " + found.guid + " is a " +
                          Engine::Class::Of(found).FullName() + ", not a " + wanted.FullName() + ".");
}

const TokenDefinition& RuntimeLibrary::GetTokenDefinition(std::string_view guid) const {
  if (!IsDeprecated(guid)) return *GetRuntime<TokenDefinition>(guid);
  if (!deprecatedToken) throw Engine::MissingObjectError("The library has no entry for retired tokens.");
  return *deprecatedToken;
}

std::shared_ptr<IToken> RuntimeLibrary::CreateToken(std::string_view guid) const {
  auto token = GetTokenDefinition(guid).CreateToken();
  if (const DeprecatedRuntimeData* retired = FindDeprecated(guid)) token->SetValue(retired->name);
  return token;
}

void RuntimeLibrary::AddCustomRuntime(std::shared_ptr<RuntimeBase> object) {
  std::string guid = object->guid;
  if (_builtIn.Contains(guid) || !_custom.Insert(guid, std::move(object)))
    throw Engine::ArgumentError("The GUID " + guid + " is taken.");
}

void RuntimeLibrary::TryAddCustomRuntime(std::shared_ptr<RuntimeBase> object) {
  try {
    AddCustomRuntime(std::move(object));
  } catch (const Engine::ArgumentError& error) {
    Engine::Log::Exception(error);
  }
}

}  // namespace Kelbo
