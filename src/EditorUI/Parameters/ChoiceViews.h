#pragma once

#include <string>
#include <vector>

#include "EditorUI/Parameters/ParameterUI.h"
#include "Runtime/EditorParameters.h"
#include "Runtime/EnumParameter.h"
#include "Runtime/ParameterKinds.h"

namespace Engine {
class AudioSource;
class Toggle;
}  // namespace Engine

// Views of values that are picked from a strip.
namespace Kelbo {

class ColorLibrary;
class IconLibrary;
class SelectedInstanceData;
class ToyItem;

// As lists that players pick from show them: those of one prototype together, by name.
void SortForChoice(std::vector<std::shared_ptr<Entity>>& entities);
// What was chosen stays among them.
std::vector<std::shared_ptr<Entity>> EntitiesToChoose(const EntityFilter& filter,
                                                      const std::vector<Engine::Ref<Entity>>& chosen = {});

// The common part: what is offered, what is chosen, and what a choice sets.
template <class TParamVal, class TParam>
class ChoiceParameterUI : public ParameterUIOf<TParamVal, TParam> {
 public:
  Engine::Ref<ToggleStrip> strip;
  virtual void SelectItem(int index) = 0;

 protected:
  virtual ParameterUI::Items MakeItems() = 0;
  // -1 for none. The items are there.
  virtual int FindChosen() const = 0;
  void Initialize() override {
    const auto items = MakeItems();
    this->Offer(*strip, items, FindChosen(), [this](int index) { SelectItem(index); });
  }
};

class AudioParameterUI
    : public ChoiceParameterUI<ParameterValue<std::shared_ptr<Engine::AudioClip>>, AudioParameterType> {
 public:
  void SelectItem(int index) override;

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
  AudioLibrary::Clips _clips;
};

// Lets the chosen sound be heard.
class SFXAudioParameterUI final : public AudioParameterUI {
 public:
  Engine::Ref<Engine::AudioSource> sfxAudioSource;
  void SelectItem(int index) override;
};

class BoolParameterUI final : public ChoiceParameterUI<ParameterValue<bool>, BoolParameterType> {
 public:
  void SelectItem(int index) override { parameter->Set(index == 0); }

 protected:
  Items MakeItems() override;
  int FindChosen() const override { return parameter->Get() ? 0 : 1; }
};

// Of one instance, or of all of its entity.
class BoolInstanceParameterUI final : public ChoiceParameterUI<BoolInstanceParameter, BoolParameterType> {
 public:
  struct ToggleInfo {
    bool value;
    std::string title;
  };
  Engine::Ref<Engine::Toggle> applyToAllToggle;
  std::vector<ToggleInfo> toggleInfo;

  void SelectItem(int index) override { parameter->Set(toggleInfo.at(size_t(index)).value); }
  void ToggleApplyToAll(bool apply) { parameter->SetApplyToAll(apply); }

 protected:
  void Initialize() override;
  Items MakeItems() override;
  int FindChosen() const override;
};

class CameraFilterParameterUI final
    : public ChoiceParameterUI<ParameterValue<std::string>, CameraFilterParameterType> {
 public:
  void SelectItem(int index) override { parameter->Set(_filters.at(size_t(index))); }

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
  std::vector<std::string> _filters;
};

class EasingParameterUI final
    : public ChoiceParameterUI<ParameterValue<std::shared_ptr<EasingData>>, EasingParameterType> {
 public:
  void SelectItem(int index) override { parameter->Set(_eases.at(size_t(index))); }

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
  std::vector<std::shared_ptr<EasingData>> _eases;
};

class EffectParameterUI final
    : public ChoiceParameterUI<ParameterValue<std::shared_ptr<EffectAsset>>, EffectParameterType> {
 public:
  void SelectItem(int index) override { parameter->Set(_effects.at(size_t(index))); }

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
  std::vector<std::shared_ptr<EffectAsset>> _effects;
};

// The first item means no entity.
class EntityParameterUI final
    : public ChoiceParameterUI<ParameterValue<Engine::Ref<Entity>>, EntityParameterType> {
 public:
  std::shared_ptr<Engine::Sprite> noneIcon;
  // Who lacks it stays only where he was chosen; may be absent.
  std::shared_ptr<Property> offeredWith;
  void SelectItem(int index) override;

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
  std::vector<std::shared_ptr<Entity>> _entities;
};

// Any number of them.
class EntityListParameterUI final
    : public ParameterUIOf<ParameterValue<std::shared_ptr<EntityList>>, EntityListParameterType> {
 public:
  Engine::Ref<ToggleStrip> strip;
  // The list is changed in place, and the change told.
  void SelectItem(int index);
  void DeselectItem(int index);

 protected:
  void Initialize() override;
  std::vector<std::shared_ptr<Entity>> _entities;
};

class EnumParameterUI final : public ChoiceParameterUI<EnumParameter, EnumParameterType> {
 public:
  void SelectItem(int index) override { parameter->ReadName(_names.at(size_t(index))); }

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
  std::vector<std::string> _names;
};

class IconParameterUI final : public ChoiceParameterUI<ParameterValue<std::string>, StringParameterType> {
 public:
  void SelectItem(int index) override;

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
  std::shared_ptr<IconLibrary> _iconLibrary;
};

class MaterialParameterUI final
    : public ChoiceParameterUI<ParameterValue<std::shared_ptr<MaterialData>>, MaterialParameterType> {
 public:
  void SelectItem(int index) override { parameter->Set(type->materials.at(size_t(index))); }

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
};

class ThemeParameterUI final
    : public ChoiceParameterUI<ParameterValue<std::shared_ptr<Theme>>, ThemeParameterType> {
 public:
  void SelectItem(int index) override { parameter->Set(type->themes.at(size_t(index))); }

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
};

// The first item stops all animations.
class SpriteAnimParameterUI final
    : public ChoiceParameterUI<ParameterValue<std::string>, StringParameterType> {
 public:
  void SelectItem(int index) override { parameter->Set(_animGuids.at(size_t(index))); }

 protected:
  Items MakeItems() override;
  int FindChosen() const override;
  std::vector<std::string> _animGuids;
};

// Which model or character a thing looks like. The rest of its look stays where it can. The first item
// leads to the pictures that players paint.
template <class TData, class TParam>
class SkinParameterUI : public ChoiceParameterUI<ParameterValue<std::shared_ptr<TData>>, TParam> {
 public:
  void SelectItem(int index) override;

 protected:
  ParameterUI::Items MakeItems() override;
  int FindChosen() const override;
  std::vector<std::shared_ptr<ToyItem>> _looks;
};
using SimpleSkinParameterUI = SkinParameterUI<SimpleSkinData, SimpleSkinDataParameterType>;
using CharacterSkinParameterUI = SkinParameterUI<CharacterSkinData, CharacterSkinDataParameterType>;

// What one part of a skin is made of, and in which colour.
class SubmeshParameterUI final : public ParameterUIOf<SubmeshDataParameter, SubmeshDataParameterType> {
 public:
  Engine::Ref<ToggleStrip> materialsStrip, colorsStrip;

  void SelectMaterial(int index);
  void SelectColor(int index);

 protected:
  void Initialize() override;

 private:
  void OfferColors(int chosen);
  std::shared_ptr<ColorLibrary> _colorLibrary;
  SubmeshMaterial _material;
};

}  // namespace Kelbo
