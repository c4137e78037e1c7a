/*
 * Declares a picture property and a text property, each as a pair: a PropertyOf class that owns
 * the parameter types, and an InstanceProperty class that holds one instance's values and its
 * skin. The instance side redraws through its private Show whenever a state, a reload or a
 * parameter update reaches it.
 */
#pragma once

#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"

namespace Engine {
class AssetStore;
}

// What skins without a look of their own show.
namespace Kelbo {

// A shared_ptr may name an incomplete type, so no include is needed for it here; code that reads
// the colour needs the full definition.
class ColorData;
class ColorParameterType;
class EntityParameterType;
class InstanceSkinImage;
class InstanceSkinText;
class StringParameterType;
class TextEntityController;

// Declares the kinds of this file.
void RegisterContentKinds(Engine::AssetStore& assets);

// ---- The icon of an entity

class InstancePropertyImage final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyImage>& f);

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override { Show(); }

 private:
  void Show();

  // May be null, in which case Show clears the picture.
  Engine::Ref<Entity> _entity;
  Engine::Ref<InstanceSkinImage> _skin;
};
class PropertyImage final : public PropertyOf<PropertyImage, InstancePropertyImage> {
 public:
  static void Describe(Engine::Fields<PropertyImage>& f);
  PropertyImage();

 private:
  // Set by the constructor from what AddParameter returns.
  std::shared_ptr<EntityParameterType> _entity;
};

// ---- A text

class InstancePropertyText final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyText>& f);

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override { Show(); }

 private:
  void Show();

  // Show reads this and the colour through Value() each time, so nothing derived from them is kept
  // here.
  InstanceParameter<std::string> _text;
  InstanceParameter<std::shared_ptr<ColorData>> _color;
  Engine::Ref<InstanceSkinText> _skin;
};
class PropertyText final : public PropertyOf<PropertyText, InstancePropertyText> {
 public:
  static void Describe(Engine::Fields<PropertyText>& f);
  PropertyText();

 private:
  std::shared_ptr<StringParameterType> _text;
  std::shared_ptr<ColorParameterType> _color;
};

}  // namespace Kelbo
