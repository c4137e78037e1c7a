#include "Runtime/ParameterKinds.h"

#include "Engine/Assets/AssetStore.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/App.h"
#include "Foundation/Collections.h"
#include "RuleSystem/AniNumber.h"
#include "RuleSystem/EasingData.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/RuntimeLibrary.h"
#include "Storage/EntityData.h"
#include "Tables/ColorLibrary.h"
#include "Tables/ColorUtils.h"
#include "Tables/EffectsLibrary.h"
#include "Tables/MaterialData.h"
#include "Tables/Theme.h"

namespace Kelbo {
namespace {

template <class T>
const T& AppLibrary() {
  return *Engine::App::Current().assets.Get<T>();
}

// Whoever reads the value then keeps what is stored.
template <class T>
std::shared_ptr<T> Required(std::shared_ptr<T> found, std::string_view guid) {
  if (!found) throw MissingRuntimeElementException(Engine::Class::Of<T>(), guid);
  return found;
}

// The stored default of a number.
struct NumberTypeData {
  static void Describe(Engine::Fields<NumberTypeData>& f) {
    f.Field("defaultValue", &NumberTypeData::defaultValue)
        .Field("minValue", &NumberTypeData::minValue)
        .Field("maxValue", &NumberTypeData::maxValue);
  }
  float defaultValue;
  float minValue;
  float maxValue;
};

template <class TType>
Number ReadLimits(TType& type, Number defaultValue, const Engine::Value& stored) {
  NumberTypeData data{defaultValue, type.minValue, type.maxValue};
  if (!stored.IsNull()) FromValue(data, stored);
  type.minValue = data.minValue;
  type.maxValue = data.maxValue;
  return data.defaultValue;
}

}  // namespace

// ---- Numbers

void NumberParameterType::Describe(Engine::Fields<NumberParameterType>& f) {
  f.Base<TypedParameterType>()
      .Field("minValue", &NumberParameterType::minValue)
      .Field("maxValue", &NumberParameterType::maxValue);
}
void NumberParameterType::ReadDefault(const Engine::Value& stored, RuntimeLibrary&) {
  defaultValue = ReadLimits(*this, defaultValue, stored);
}
Engine::Value NumberParameterType::WriteDefault() const {
  return Engine::ToValue(NumberTypeData{defaultValue, minValue, maxValue});
}

void IncrementedFloatParameterType::Describe(Engine::Fields<IncrementedFloatParameterType>& f) {
  f.Base<NumberParameterType>().Field("increment", &IncrementedFloatParameterType::increment);
}

void AniNumberParameterType::Describe(Engine::Fields<AniNumberParameterType>& f) {
  f.Base<TypedParameterType>()
      .Field("minValue", &AniNumberParameterType::minValue)
      .Field("maxValue", &AniNumberParameterType::maxValue);
}
void AniNumberParameterType::ReadDefault(const Engine::Value& stored, RuntimeLibrary&) {
  defaultValue->SetValue(ReadLimits(*this, defaultValue->GetSettledValue(), stored));
}
Engine::Value AniNumberParameterType::WriteDefault() const {
  return Engine::ToValue(NumberTypeData{defaultValue->GetSettledValue(), minValue, maxValue});
}

// ---- Plain kinds

void BoolParameterType::Describe(Engine::Fields<BoolParameterType>& f) {
  f.Base<TypedParameterType>()
      .Field("trueDisplayText", &BoolParameterType::trueDisplayText)
      .Field("falseDisplayText", &BoolParameterType::falseDisplayText);
}

RuleType TextListParameterType::GetRuleType() const { return RuleType::ListType<TextList, std::string>(); }

// ---- Entries of the app's libraries

ColorParameterType::ColorParameterType() { defaultValue = AppLibrary<ColorLibrary>().noColor; }
std::shared_ptr<ColorData> ColorParameterType::FindValue(const std::string& text, RuntimeLibrary&) const {
  return ColorUtils::ParseGuidOrHtml(text, AppLibrary<ColorLibrary>());
}

std::shared_ptr<EasingData> EasingParameterType::FindValue(const std::string& guid, RuntimeLibrary&) const {
  return Required(AppLibrary<EasingLibrary>().GetEase(guid), guid);
}

std::shared_ptr<EffectAsset> EffectParameterType::FindValue(const std::string& guid, RuntimeLibrary&) const {
  return Required(AppLibrary<EffectsLibrary>().GetEffectAsset(guid), guid);
}

void AudioParameterType::Describe(Engine::Fields<AudioParameterType>& f) {
  f.Base<TypedParameterType>().Field("audioType", &AudioParameterType::audioType);
}
std::shared_ptr<Engine::AudioClip> AudioParameterType::FindValue(const std::string& clipName,
                                                                 RuntimeLibrary&) const {
  return Required(AppLibrary<AudioLibrary>().GetAudio(audioType, clipName), clipName);
}
std::shared_ptr<Engine::AudioClip> AudioParameterType::ProcessValue(
    std::shared_ptr<Engine::AudioClip> clip) const {
  return clip && AppLibrary<AudioLibrary>().HasClip(audioType, *clip) ? clip : defaultValue;
}

int MaterialParameterType::GetMaterialIndex(std::string_view guid) const {
  return FindIndex(materials, [&](const auto& material) { return material->guid == guid; });
}
std::shared_ptr<MaterialData> MaterialParameterType::FindValue(const std::string& guid,
                                                               RuntimeLibrary&) const {
  return Required(Find(materials, [&](const auto& material) { return material->guid == guid; }), guid);
}
std::shared_ptr<MaterialData> MaterialParameterType::ProcessValue(
    std::shared_ptr<MaterialData> material) const {
  return Contains(materials, material) ? material : defaultValue;
}

std::shared_ptr<Theme> ThemeParameterType::GetTheme(std::string_view identifier) const {
  auto theme = Find(themes, [&](const auto& known) { return known->identifier == identifier; });
  return theme ? theme : defaultValue;
}
std::shared_ptr<Theme> ThemeParameterType::FindValue(const std::string& identifier, RuntimeLibrary&) const {
  return Required(Find(themes, [&](const auto& theme) { return theme->identifier == identifier; }),
                  identifier);
}
std::shared_ptr<Theme> ThemeParameterType::ProcessValue(std::shared_ptr<Theme> theme) const {
  return Contains(themes, theme) ? theme : defaultValue;
}

// ---- Entities

bool EntityFilter::IsPossible(const Entity& entity) const {
  return includeProperties.empty() ||
         std::any_of(includeProperties.begin(), includeProperties.end(),
                     [&](const auto& property) { return property && entity.HasProperty(*property); });
}

std::vector<std::shared_ptr<Entity>> EntityFilter::PossibleEntities() const {
  return AppLibrary<RuntimeLibrary>().entities.Where(
      [&](const Entity& entity) { return IsPossible(entity); });
}

Entity* EntityFilter::FindByPrototype(const Entity& prototype) const {
  return AppLibrary<RuntimeLibrary>()
      .entities
      .First(
          [&](const Entity& entity) { return entity.Prototype().get() == &prototype && IsPossible(entity); })
      .get();
}

void EntityParameterType::Describe(Engine::Fields<EntityParameterType>& f) {
  f.Base<TypedParameterType>().CopyOnly("includeProperties", &EntityParameterType::includeProperties);
}

Engine::Ref<Entity> EntityParameterType::DefaultEntity() const {
  if (!defaultValue || defaultValue->Prototype()) return defaultValue;
  return AppLibrary<RuntimeLibrary>().entities.GetByPrototypeGuid(defaultValue->guid).get();
}

Engine::Ref<Entity> EntityParameterType::ProcessValue(Engine::Ref<Entity> entity) const {
  if (!entity) return nullptr;
  const auto known = AppLibrary<RuntimeLibrary>().entities.GetByGuid(entity->guid);
  if (entity == known.get() && IsPossible(*known)) return entity;
  if (Entity* copy = FindByPrototype(*entity)) return copy;
  return DefaultEntity();
}

Engine::Ref<Entity> EntityParameterType::FindValue(const std::string& guid, RuntimeLibrary& library) const {
  if (guid.empty()) return nullptr;
  auto entity = library.entities.GetByGuid(guid);
  if (!entity) entity = library.entities.GetByPrototypeGuid(guid);
  return entity ? entity.get() : DefaultEntity();
}

void EntityParameterType::ReadDefault(const Engine::Value& stored, RuntimeLibrary& library) {
  const std::string guid = stored.IsNull() ? "" : stored.AsText();
  auto entity = library.entities.GetByGuid(guid);
  if (!entity) entity = library.entities.GetByPrototypeGuid(guid);
  defaultValue = guid.empty() ? nullptr : Required(entity, guid).get();
}

std::shared_ptr<EntityList> EntityListParameterType::ProcessValue(std::shared_ptr<EntityList> list) const {
  auto allowed = std::make_shared<EntityList>();
  if (!list) return allowed;
  for (const auto& entity : list->items) {
    if (!entity) continue;
    Entity* copy = FindByPrototype(*entity);
    allowed->items.push_back(copy ? copy : entity);
  }
  return allowed;
}

}  // namespace Kelbo
