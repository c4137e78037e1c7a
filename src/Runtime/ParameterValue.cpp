// What every kind's values have in common, and how each type of value is stored.
#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Log.h"
#include "Engine/Text/Strings.h"
#include "Foundation/Collections.h"
#include "RuleSystem/AniNumber.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/RuleLists.h"
#include "RuleSystem/Tags.h"
#include "Runtime/DeprecatedParameterType.h"
#include "Runtime/IParameter.h"
#include "Runtime/Instance.h"
#include "Runtime/PortalLinks.h"
#include "Runtime/RuntimeLibrary.h"
#include "Tables/CameraPresets.h"
#include "Tables/ColorLibrary.h"
#include "Tables/ColorUtils.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/PropSlots.h"
#include "Tables/SkinData.h"
#include "Tables/Theme.h"

namespace Kelbo {

using Engine::FieldCodec;
using Engine::Value;

void IParameter::ThrowOtherType(const std::type_info& held, const std::type_info& wanted) {
  throw Engine::CastError("The parameter holds a " + Engine::Class(held).FullName() + ", not a " +
                          Engine::Class(wanted).FullName() + ".");
}

std::shared_ptr<IParameter> ParameterUtils::Clone(const IParameter& parameter) {
  if (auto* deprecated = dynamic_cast<const DeprecatedParameterValue*>(&parameter))
    return deprecated->Clone();
  auto copy = parameter.Type()->CreateValue();
  copy->SetValue(parameter.Value().Clone());
  return copy;
}

namespace {

// A pointer to an object that its holder may change.
template <class T>
concept OwnObject = requires(const T& value) {
  std::shared_ptr<RuleObject>(value);
};
// Assets and entities, stored by an identifier.
template <class T>
concept Reference = !OwnObject<T> && !RuleValueReader<T>::isRecord;

template <class T>
T NewObject() {
  if constexpr (OwnObject<T>)
    return std::make_shared<typename T::element_type>();
  else
    return T();
}

template <class T>
T CopyForHolder(const T& value) {
  if constexpr (OwnObject<T>)
    if (value) return std::static_pointer_cast<typename T::element_type>(value->Clone());
  return value;
}

void RequireKeys(const Value& map, std::initializer_list<std::string_view> keys) {
  for (std::string_view key : keys)
    if (!map.AsMap().Contains(key))
      throw Engine::FormatError("Missing " + std::string(key) + " in the value of a parameter.");
}

// ---- Writing

template <class T>
Value Write(const T& value) {
  return FieldCodec<T>::Write(value);
}
// No document holds an infinite number.
Value Write(Number number) {
  constexpr float largest = std::numeric_limits<float>::max();
  return std::isnan(number.value) ? 0 : std::clamp(number.value, -largest, largest);
}
Value Write(const std::shared_ptr<AniNumber>& number) { return Write(number->GetSettledValue()); }
Value Write(const std::shared_ptr<Tags>& tags) { return tags->ToText(); }
// Rules fill it anew in each run.
Value Write(const std::shared_ptr<TextList>&) { return ""; }
Value Write(const std::shared_ptr<NumberList>& list) {
  return FieldCodec<std::vector<float>>::Write({list->items.begin(), list->items.end()});
}
Value Write(const std::shared_ptr<EntityList>& list) {
  std::string guids;
  for (const auto& entity : list->items) {
    if (!entity) continue;
    if (!guids.empty()) guids += '|';
    guids += entity->guid;
  }
  return guids;
}
Value Write(const std::shared_ptr<CameraPresets>& presets) { return Write(presets->presets); }
Value Write(const std::shared_ptr<PropSlots>& slots) { return Write(slots->slots); }
Value Write(const std::shared_ptr<PortalLinks>& links) { return Write(links->links); }
Value Write(const std::shared_ptr<ColorData>& color) { return ColorUtils::SerializeColorData(*color); }
Value Write(const std::shared_ptr<EasingData>& ease) { return ease->guid; }
Value Write(const std::shared_ptr<EffectAsset>& effect) { return effect->guid; }
Value Write(const std::shared_ptr<MaterialData>& material) { return material->guid; }
Value Write(const std::shared_ptr<Theme>& theme) { return theme->identifier; }
Value Write(const std::shared_ptr<Engine::AudioClip>& clip) { return clip->name; }
Value Write(Engine::Ref<Entity> entity) { return entity->guid; }
// Instances live only in one run.
Value Write(Engine::Ref<Instance>) { return nullptr; }

// ---- Reading, into a new value

template <class T>
void Read(T& value, const Value& stored, RuntimeLibrary&) {
  FieldCodec<T>::Read(value, stored, Engine::FieldContext());
}
void Read(Engine::Vector3& vector, const Value& stored, RuntimeLibrary&) {
  RequireKeys(stored, {"x", "y", "z"});
  FieldCodec<Engine::Vector3>::Read(vector, stored, Engine::FieldContext());
}
void Read(Number& number, const Value& stored, RuntimeLibrary& library) {
  Read(number.value, stored, library);
}
void Read(std::shared_ptr<AniNumber>& number, const Value& stored, RuntimeLibrary& library) {
  Number settled;
  Read(settled, stored, library);
  number->SetValue(settled);
}
void Read(std::shared_ptr<Tags>& tags, const Value& stored, RuntimeLibrary&) {
  tags = Tags::Parse(stored.AsText());
}
void Read(std::shared_ptr<TextList>&, const Value&, RuntimeLibrary&) {}
void Read(std::shared_ptr<NumberList>& list, const Value& stored, RuntimeLibrary& library) {
  std::vector<float> numbers;
  Read(numbers, stored, library);
  list->items.assign(numbers.begin(), numbers.end());
}
// Lists from before a game had entities of its own name prototypes; so do those that wait for
// a kind that the game has none of yet.
void Read(std::shared_ptr<EntityList>& list, const Value& stored, RuntimeLibrary& library) {
  for (const std::string& guid : Engine::Split(stored.AsText(), "|")) {
    if (guid.empty()) continue;
    auto entity = library.entities.GetByGuid(guid);
    if (!entity) entity = library.entities.GetByPrototypeGuid(guid);
    if (!entity) entity = Find(library.prototypes, [&](const auto& known) { return known->guid == guid; });
    if (entity) list->items.push_back(entity.get());
  }
}
// These old cameras know only five settings; the others are made from them.
void Read(std::shared_ptr<CameraPresets>& presets, const Value& stored, RuntimeLibrary& library) {
  Read(presets->presets, stored, library);
  for (auto& [guid, preset] : presets->presets) {
    CameraPreset known;
    known.type = preset.type;
    known.followsCharacter = preset.followsCharacter;
    known.perspective = preset.perspective;
    known.height = preset.height;
    known.zoom = preset.zoom;
    preset = known;
  }
}
void Read(std::shared_ptr<PropSlots>& slots, const Value& stored, RuntimeLibrary& library) {
  Read(slots->slots, stored, library);
}
void Read(std::shared_ptr<PortalLinks>& links, const Value& stored, RuntimeLibrary& library) {
  for (const Value& link : stored.AsList())
    RequireKeys(link,
                {"guid", "entryRoomGuid", "entryPortalGuid", "exitRoomGuid", "exitPortalGuid", "twoWay"});
  Read(links->links, stored, library);
}
void Read(std::shared_ptr<CharacterSkinData>& skin, const Value& stored, RuntimeLibrary&) {
  FromValue(*skin, stored);
}
void Read(std::shared_ptr<SimpleSkinData>& skin, const Value& stored, RuntimeLibrary&) {
  RequireKeys(stored, {"prefabAddress", "submeshData"});
  for (const auto& [guid, submesh] : stored.Find("submeshData")->AsMap())
    RequireKeys(submesh, {"materialName", "materialGuid"});
  FromValue(*skin, stored);
}

}  // namespace

// ---- Types

template <class T>
void IParameterType<T>::Describe(Engine::Fields<IParameterType>& f) {
  f.CopyOnly("defaultValue", &IParameterType::defaultValue);
}
template <class T>
IParameterType<T>::IParameterType() : defaultValue(NewObject<T>()) {}

template <class T>
void IParameterType<T>::CopyDefault() {
  defaultValue = CopyForHolder(defaultValue);
}

template <class T>
Engine::Class IParameterType<T>::HeldClass() {
  return Engine::Class(*RuleType::Make<T>().InternalType());
}

template <class T>
std::shared_ptr<IParameter> IParameterType<T>::NewValue(std::shared_ptr<ParameterType> type) const {
  return std::make_shared<ParameterValue<T>>(std::move(type), *this);
}

template <class T>
Value IParameterType<T>::WriteValue(const T& value) const {
  if constexpr (!RuleValueReader<T>::isRecord)
    if (!value) return nullptr;
  return Write(value);
}

template <class T>
T IParameterType<T>::ReadValue(const Value& stored, RuntimeLibrary& library) const {
  T value = NewObject<T>();
  const bool canBeNull = !std::is_same_v<T, bool> && !std::is_same_v<T, Engine::Vector3>;
  if (canBeNull && stored.IsNull()) return value;
  if constexpr (Reference<T>)
    value = FindValue(stored.AsText(), library);
  else
    Read(value, stored, library);
  return value;
}

template <class T>
void TypedStorableParameterType<T>::ReadDefault(const Value& stored, RuntimeLibrary& library) {
  if (!stored.IsNull()) this->defaultValue = this->ReadValue(stored, library);
}
template <class T>
Value TypedStorableParameterType<T>::WriteDefault() const {
  return this->WriteValue(this->defaultValue);
}

// ---- Values

template <class T>
ParameterValue<T>::ParameterValue(std::shared_ptr<ParameterType> type, const IParameterType<T>& kind)
    : _type(std::move(type)), _kind(kind), _value(CopyForHolder(kind.defaultValue)) {}

template <class T>
RuleValue ParameterValue<T>::Value() const {
  return RuleValue::Create(_value);
}
template <class T>
void ParameterValue<T>::SetValue(const RuleValue& value) {
  _value = value.GetValue<T>();
}

template <class T>
void ParameterValue<T>::ReadFrom(const ParameterData& data, RuntimeLibrary& library) {
  if constexpr (std::is_same_v<T, std::shared_ptr<CharacterSkinData>>)
    if (!data.value.IsNull() && !data.value.AsMap().Find("prefabAddress"))
      return Engine::Log::Warning(
          "Missing prefabAddress in parameter data for CharacterSkinDataParameter. Skipping.");
  _value = _kind.ReadValue(data.value, library);
}
template <class T>
void ParameterValue<T>::WriteTo(ParameterData& data) const {
  data.guid = _type->guid;
  data.value = _kind.WriteValue(_value);
}

#define KELBO_PARAMETER(...)                  \
  template class IParameterType<__VA_ARGS__>; \
  template class ParameterValue<__VA_ARGS__>

KELBO_PARAMETER(Number);
KELBO_PARAMETER(bool);
KELBO_PARAMETER(std::string);
KELBO_PARAMETER(Engine::Vector3);
KELBO_PARAMETER(SubmeshData);
KELBO_PARAMETER(Engine::Ref<Entity>);
KELBO_PARAMETER(Engine::Ref<Instance>);
KELBO_PARAMETER(std::shared_ptr<AniNumber>);
KELBO_PARAMETER(std::shared_ptr<CameraPresets>);
KELBO_PARAMETER(std::shared_ptr<CharacterSkinData>);
KELBO_PARAMETER(std::shared_ptr<ColorData>);
KELBO_PARAMETER(std::shared_ptr<EasingData>);
KELBO_PARAMETER(std::shared_ptr<EffectAsset>);
KELBO_PARAMETER(std::shared_ptr<Engine::AudioClip>);
KELBO_PARAMETER(std::shared_ptr<EntityList>);
KELBO_PARAMETER(std::shared_ptr<MaterialData>);
KELBO_PARAMETER(std::shared_ptr<NumberList>);
KELBO_PARAMETER(std::shared_ptr<PortalLinks>);
KELBO_PARAMETER(std::shared_ptr<PropSlots>);
KELBO_PARAMETER(std::shared_ptr<SimpleSkinData>);
KELBO_PARAMETER(std::shared_ptr<Tags>);
KELBO_PARAMETER(std::shared_ptr<TextList>);
KELBO_PARAMETER(std::shared_ptr<Theme>);

template class TypedStorableParameterType<Number>;
template class TypedStorableParameterType<bool>;
template class TypedStorableParameterType<std::string>;
template class TypedStorableParameterType<Engine::Vector3>;
template class TypedStorableParameterType<Engine::Ref<Entity>>;
template class TypedStorableParameterType<std::shared_ptr<AniNumber>>;
template class TypedStorableParameterType<std::shared_ptr<ColorData>>;

}  // namespace Kelbo
