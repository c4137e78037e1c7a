#pragma once

#include "Behaviours/InstanceSkin.h"

namespace Engine {
class AssetStore;
class WorldText;
}  // namespace Engine

// The looks that entities can have.
namespace Kelbo {

class CharacterSkinData;
class CharacterSkinDataParameterType;
class ColorData;
class ColorParameterType;
class ParticleColorController;
class SimpleSkinController;
class SimpleSkinData;
class SimpleSkinDataParameterType;
class StringParameterType;

// Declares the kinds of this file and the sprite skin; an entity can have one of them.
void RegisterSkinKinds(Engine::AssetStore& assets);

// ---- A model with parts that players dress and colour

class InstanceSkinSimple : public InstanceSkin {
 public:
  static void Describe(Engine::Fields<InstanceSkinSimple>& f);

  std::string SkinPrefabAddress() const override;
  // Over all parts. No colour leaves the last one until the skin is made anew.
  void OverrideColor(std::shared_ptr<ColorData> color);

  void OnParameterUpdated() override;

 protected:
  void OnSkinLoaded() override;

 private:
  void ApplyOverrideColor();

  std::shared_ptr<SimpleSkinData> _skinData;
  InstanceParameter<std::shared_ptr<ColorData>> _overrideColor;
  Engine::Ref<SimpleSkinController> _skinController;
};

class SkinPropertySimple : public PropertyOf<SkinPropertySimple, InstanceSkinSimple, SkinProperty> {
 public:
  static void Describe(Engine::Fields<SkinPropertySimple>& f);
  SkinPropertySimple();

  // What the entity with this state wears.
  std::shared_ptr<SimpleSkinData> GetSkinData(const PropertyState& state) const;

 protected:
  SkinPropertySimple(std::string kindGuid, const char* firstSkin);

 private:
  std::shared_ptr<SimpleSkinDataParameterType> _skinData;
  std::shared_ptr<ColorParameterType> _overrideColor;
};

// ---- The same with something that glows or burns

class InstanceSkinParticle final : public InstanceSkinSimple {
 public:
  static void Describe(Engine::Fields<InstanceSkinParticle>& f);

  void OnParameterUpdated() override;

 protected:
  void OnSkinLoaded() override;

 private:
  void ApplyParticleColor();

  InstanceParameter<std::shared_ptr<ColorData>> _particleColor;
  Engine::Ref<ParticleColorController> _projectileColorController;
};

class PropertyParticleSkin final
    : public PropertyOf<PropertyParticleSkin, InstanceSkinParticle, SkinPropertySimple> {
 public:
  static void Describe(Engine::Fields<PropertyParticleSkin>& f);
  PropertyParticleSkin();

 private:
  std::shared_ptr<ColorParameterType> _particleColor;
};

// ---- Somebody who moves

class InstanceSkinCharacter final : public InstanceSkin {
 public:
  static void Describe(Engine::Fields<InstanceSkinCharacter>& f);

  std::string SkinPrefabAddress() const override;
  std::string ThumbnailUrl() const;

 private:
  std::shared_ptr<CharacterSkinData> _skinData;
};

class SkinPropertyCharacter final
    : public PropertyOf<SkinPropertyCharacter, InstanceSkinCharacter, SkinProperty> {
 public:
  static void Describe(Engine::Fields<SkinPropertyCharacter>& f);
  SkinPropertyCharacter();

 private:
  std::shared_ptr<CharacterSkinDataParameterType> _skinData;
};

// ---- Skins with one template each; what it shows, other kinds say

class InstanceSkinFixed : public InstanceSkin {
 public:
  static void Describe(Engine::Fields<InstanceSkinFixed>& f);
  std::string SkinPrefabAddress() const override { return _skinPrefabAddress; }

 private:
  std::string _skinPrefabAddress;
};
class SkinPropertyFixed : public SkinProperty {
 public:
  static void Describe(Engine::Fields<SkinPropertyFixed>& f);

 protected:
  // Kinds call it once their GUID is set. Players do not see the address.
  void AddTemplate(const char* address);

 private:
  std::shared_ptr<StringParameterType> _skinPrefabAddress;
};

class InstanceSkinImage final : public InstanceSkinFixed {};
class SkinPropertyImage final : public PropertyOf<SkinPropertyImage, InstanceSkinImage, SkinPropertyFixed> {
 public:
  SkinPropertyImage();
};

class InstanceSkinModel final : public InstanceSkinFixed {};
class SkinPropertyModel final : public PropertyOf<SkinPropertyModel, InstanceSkinModel, SkinPropertyFixed> {
 public:
  SkinPropertyModel();
};

class InstanceSkinText final : public InstanceSkinFixed {};
class SkinPropertyText final : public PropertyOf<SkinPropertyText, InstanceSkinText, SkinPropertyFixed> {
 public:
  SkinPropertyText();
};

// Shows while a game is made, not while it is played.
class InstanceSkinEditor final : public InstanceSkinFixed {
 public:
  void StartProperty(Game& game) override;
  void StopProperty() override;

 protected:
  void OnSkinLoaded() override;

 private:
  void Show(bool shows);
};
class SkinPropertyEditor final
    : public PropertyOf<SkinPropertyEditor, InstanceSkinEditor, SkinPropertyFixed> {
 public:
  SkinPropertyEditor();
};

// The same with a label; it goes for good when the game starts.
class InstanceSkinHidden final : public InstanceSkinFixed {
 public:
  static void Describe(Engine::Fields<InstanceSkinHidden>& f);

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void StartProperty(Game& game) override;
  void OnParameterUpdated() override;

 private:
  void ShowText();

  InstanceParameter<std::string> _text;
};
class SkinPropertyHidden final
    : public PropertyOf<SkinPropertyHidden, InstanceSkinHidden, SkinPropertyFixed> {
 public:
  static void Describe(Engine::Fields<SkinPropertyHidden>& f);
  SkinPropertyHidden();

 private:
  std::shared_ptr<StringParameterType> _text;
};

}  // namespace Kelbo
