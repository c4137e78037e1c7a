#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Core/Ref.h"
#include "Engine/Math/Vector3.h"
#include "Runtime/IParameter.h"
#include "Tables/AudioLibrary.h"

// Every kind of value that an entity can be set to. Their colours, eases, effects,
// sounds and entities are those of the app's one library of each.
namespace Kelbo {

class AniNumber;
class CameraPresets;
class CharacterSkinData;
class ColorData;
class EasingData;
class EffectAsset;
class Entity;
class EntityList;
class Instance;
class MaterialData;
class NumberList;
class PortalLinks;
class PropSlots;
class Property;
class SimpleSkinData;
class Tags;
class TextList;
class Theme;

// ---- Kinds that games can have types of their own of

// The limits are those of the editor's controls; values may lie beyond them.
class NumberParameterType : public TypedStorableParameterType<Number> {
 public:
  static void Describe(Engine::Fields<NumberParameterType>& f);
  float minValue = 0;
  float maxValue = 100;

 protected:
  void ReadDefault(const Engine::Value& stored, RuntimeLibrary& library) override;
  Engine::Value WriteDefault() const override;
};

class IncrementedFloatParameterType : public NumberParameterType {
 public:
  static void Describe(Engine::Fields<IncrementedFloatParameterType>& f);
  float increment = 1;  // the step of the editor's counter
};

class AniNumberParameterType : public TypedStorableParameterType<std::shared_ptr<AniNumber>> {
 public:
  static void Describe(Engine::Fields<AniNumberParameterType>& f);
  float minValue = 0;
  float maxValue = 100;

 protected:
  void ReadDefault(const Engine::Value& stored, RuntimeLibrary& library) override;
  Engine::Value WriteDefault() const override;
};

class BoolParameterType : public TypedStorableParameterType<bool> {
 public:
  static void Describe(Engine::Fields<BoolParameterType>& f);
  std::string trueDisplayText = "On";
  std::string falseDisplayText = "Off";
};

class StringParameterType : public TypedStorableParameterType<std::string> {};
class VectorParameterType : public TypedStorableParameterType<Engine::Vector3> {};

// Nothing is chosen at first.
class ColorParameterType : public TypedStorableParameterType<std::shared_ptr<ColorData>> {
 public:
  ColorParameterType();

 protected:
  std::shared_ptr<ColorData> FindValue(const std::string& text, RuntimeLibrary& library) const override;
};

// Which entities of the game can be chosen: those with any of the properties. Without
// properties it is every entity.
class EntityFilter {
 public:
  std::vector<Engine::Ref<Property>> includeProperties;

  std::vector<std::shared_ptr<Entity>> PossibleEntities() const;

 protected:
  bool IsPossible(const Entity& entity) const;
  // The first one that was made from the prototype; null if there is none.
  Entity* FindByPrototype(const Entity& prototype) const;
};

class EntityParameterType : public TypedStorableParameterType<Engine::Ref<Entity>>, public EntityFilter {
 public:
  static void Describe(Engine::Fields<EntityParameterType>& f);
  // Where the default is a prototype, the game's first entity that was made from it.
  Engine::Ref<Entity> DefaultEntity() const;
  Engine::Ref<Entity> ProcessValue(Engine::Ref<Entity> entity) const override;

 protected:
  void ReadDefault(const Engine::Value& stored, RuntimeLibrary& library) override;
  Engine::Ref<Entity> FindValue(const std::string& guid, RuntimeLibrary& library) const override;
};

class InstanceParameterType : public TypedParameterType<Engine::Ref<Instance>, StorableParameterType>,
                              public IHiddenParameterType {};

class AudioParameterType
    : public TypedParameterType<std::shared_ptr<Engine::AudioClip>, StorableParameterType> {
 public:
  static void Describe(Engine::Fields<AudioParameterType>& f);
  AudioLibrary::AssetType audioType = AudioLibrary::AssetType::Sound;
  std::shared_ptr<Engine::AudioClip> ProcessValue(std::shared_ptr<Engine::AudioClip> clip) const override;

 protected:
  std::shared_ptr<Engine::AudioClip> FindValue(const std::string& clipName, RuntimeLibrary&) const override;
};

class EasingParameterType : public TypedParameterType<std::shared_ptr<EasingData>, StorableParameterType> {
 protected:
  std::shared_ptr<EasingData> FindValue(const std::string& guid, RuntimeLibrary&) const override;
};

class EffectParameterType : public TypedParameterType<std::shared_ptr<EffectAsset>, StorableParameterType> {
 protected:
  std::shared_ptr<EffectAsset> FindValue(const std::string& guid, RuntimeLibrary&) const override;
};

class TextListParameterType : public TypedParameterType<std::shared_ptr<TextList>, StorableParameterType> {
 public:
  RuleType GetRuleType() const override;
};

// ---- Kinds of the built-in properties only

class EntityListParameterType : public TypedParameterType<std::shared_ptr<EntityList>>, public EntityFilter {
 public:
  std::shared_ptr<EntityList> ProcessValue(std::shared_ptr<EntityList> list) const override;
};

class MaterialParameterType : public TypedParameterType<std::shared_ptr<MaterialData>> {
 public:
  std::vector<std::shared_ptr<MaterialData>> materials;

  // -1 for an unknown one.
  int GetMaterialIndex(std::string_view guid) const;
  std::shared_ptr<MaterialData> ProcessValue(std::shared_ptr<MaterialData> material) const override;

 protected:
  std::shared_ptr<MaterialData> FindValue(const std::string& guid, RuntimeLibrary&) const override;
};

class ThemeParameterType : public TypedParameterType<std::shared_ptr<Theme>> {
 public:
  std::vector<std::shared_ptr<Theme>> themes;

  // The default for an unknown one.
  std::shared_ptr<Theme> GetTheme(std::string_view identifier) const;
  std::shared_ptr<Theme> ProcessValue(std::shared_ptr<Theme> theme) const override;

 protected:
  std::shared_ptr<Theme> FindValue(const std::string& identifier, RuntimeLibrary&) const override;
};

class NumberListParameterType : public TypedParameterType<std::shared_ptr<NumberList>> {};
class TagsParameterType : public TypedParameterType<std::shared_ptr<Tags>> {};
class CameraPresetsParameterType : public TypedParameterType<std::shared_ptr<CameraPresets>> {};
class PortalLinksParameterType : public TypedParameterType<std::shared_ptr<PortalLinks>> {};
class CharacterSkinDataParameterType : public TypedParameterType<std::shared_ptr<CharacterSkinData>> {};
class SimpleSkinDataParameterType : public TypedParameterType<std::shared_ptr<SimpleSkinData>> {};
class PropSlotsParameterType : public TypedParameterType<std::shared_ptr<PropSlots>> {};
// These hold the GUID of a model that a player built, and of a camera filter.
class ModelParameterType : public TypedParameterType<std::string> {};
class CameraFilterParameterType : public TypedParameterType<std::string> {};

}  // namespace Kelbo
