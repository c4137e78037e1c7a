#pragma once

#include "Behaviours/InstanceSkin.h"

namespace Engine {
class AssetStore;
}

// The looks that entities can have.
namespace Kelbo {

class ParticleColorController;
class SimpleSkinController;

// Declares the kinds of this file and the sprite skin; an entity can have one of them.
void RegisterSkinKinds(Engine::AssetStore& assets);

// ---- A model with parts that players dress and colour

struct SimpleSkinSettings {
  SharedSetting<SimpleSkinData> skinData{"skinData", "Model"};
  // Over all parts. No colour leaves the last one until the skin is made anew.
  Setting<ColorData> overrideColor{"overrideColor", "Colour"};
};
class InstanceSkinSimple : public InstanceSkin, public SimpleSkinSettings {
 public:
  std::string SkinPrefabAddress() const override;
  void OnParameterUpdated() override;

 protected:
  void OnSkinLoaded() override;

 private:
  void ApplyOverrideColor();

  Engine::Ref<SimpleSkinController> _skinController;
};
class SkinPropertySimple
    : public PropertyFor<InstanceSkinSimple, SkinProperty, SimpleSkinSettings, SkinSettings> {
 public:
  using PropertyFor::PropertyFor;
  SkinPropertySimple();
};

// ---- The same with something that glows or burns

struct ParticleSkinSettings {
  Setting<ColorData> particleColor{"particleColor", "Colour of the glow"};
};
class InstanceSkinParticle final : public InstanceSkinSimple, public ParticleSkinSettings {
 public:
  void OnParameterUpdated() override;

 protected:
  void OnSkinLoaded() override;

 private:
  void ApplyParticleColor();

  Engine::Ref<ParticleColorController> _projectileColorController;
};
class PropertyParticleSkin final
    : public PropertyFor<InstanceSkinParticle, SkinPropertySimple, ParticleSkinSettings> {
 public:
  PropertyParticleSkin();
};

// ---- Somebody who moves

struct CharacterSkinSettings {
  SharedSetting<CharacterSkinData> skinData{"skinData", "Character"};
};
class InstanceSkinCharacter final : public InstanceSkin, public CharacterSkinSettings {
 public:
  std::string SkinPrefabAddress() const override;
  std::string ThumbnailUrl() const;
};
class SkinPropertyCharacter final
    : public PropertyFor<InstanceSkinCharacter, SkinProperty, CharacterSkinSettings, SkinSettings> {
 public:
  SkinPropertyCharacter();
};

// ---- Skins with one template each; what it shows, other kinds say

struct FixedSkinSettings {
  // Players do not see it.
  SharedSetting<std::string> skinPrefabAddress{"skinPrefabAddress", "Template",
                                               [](auto& type) { type.SetHidden(true); }};
};
class InstanceSkinFixed : public InstanceSkin, public FixedSkinSettings {
 public:
  std::string SkinPrefabAddress() const override { return skinPrefabAddress.Value(); }
};

class InstanceSkinImage final : public InstanceSkinFixed {};
class SkinPropertyImage final
    : public PropertyFor<InstanceSkinImage, SkinProperty, FixedSkinSettings, SkinSettings> {
 public:
  SkinPropertyImage();
};

class InstanceSkinModel final : public InstanceSkinFixed {};
class SkinPropertyModel final
    : public PropertyFor<InstanceSkinModel, SkinProperty, FixedSkinSettings, SkinSettings> {
 public:
  SkinPropertyModel();
};

class InstanceSkinText final : public InstanceSkinFixed {};
class SkinPropertyText final
    : public PropertyFor<InstanceSkinText, SkinProperty, FixedSkinSettings, SkinSettings> {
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
    : public PropertyFor<InstanceSkinEditor, SkinProperty, FixedSkinSettings, SkinSettings> {
 public:
  SkinPropertyEditor();
};

// The same with a label; it goes for good when the game starts.
struct HiddenSkinSettings {
  Setting<std::string> text{"text", "Label"};
};
class InstanceSkinHidden final : public InstanceSkinFixed, public HiddenSkinSettings {
 public:
  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void StartProperty(Game& game) override;
  void OnParameterUpdated() override;

 private:
  void ShowText();
};
class SkinPropertyHidden final : public PropertyFor<InstanceSkinHidden, SkinProperty, HiddenSkinSettings,
                                                    FixedSkinSettings, SkinSettings> {
 public:
  SkinPropertyHidden();
};

}  // namespace Kelbo
