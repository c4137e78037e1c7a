#pragma once

#include "Behaviours/ParameterSetup.h"
#include "Runtime/InstanceInterfaces.h"
#include "Runtime/PropertyFor.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class AssetStore;
}

// What skins without a look of their own show.
namespace Kelbo {

class InstanceSkinImage;
class InstanceSkinModel;
class InstanceSkinText;

// Declares the kinds of this file.
void RegisterContentKinds(Engine::AssetStore& assets);

// ---- The icon of an entity

struct ImageSettings {
  SharedSetting<Entity> entity{"entity", "Picture of"};
};
class InstancePropertyImage final : public InstanceProperty, public ImageSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyImage>& f);

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override { Show(); }

 private:
  void Show();

  Engine::Ref<InstanceSkinImage> _skin;
};
class PropertyImage final : public PropertyFor<InstancePropertyImage, ImageSettings> {
 public:
  PropertyImage();
};

// ---- A text

struct TextSettings {
  Setting<std::string> text{"text", "Text", [](auto& type) { type.defaultValue = "Hello!"; }};
  Setting<ColorData> color{"color", "Colour"};
};
class InstancePropertyText final : public InstanceProperty, public TextSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyText>& f);

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override { Show(); }

 private:
  void Show();

  Engine::Ref<InstanceSkinText> _skin;
};
class PropertyText final : public PropertyFor<InstancePropertyText, TextSettings> {
 public:
  PropertyText();
};

// ---- A model that a player built of shapes

struct ModelSettings {
  Setting<ModelParameterType> model{"model", "Model"};
  Setting<ColorData> tint{"tint", "Tint"};
  Setting<DynamicBounds> bounds{"bounds", "Solid part", Choice(DynamicBounds::Box)};
  Setting<Engine::Vector3> overrideBoundsSize{"overrideBoundsSize", "Its size", FullSize};
  Setting<Engine::Vector3> overrideBoundsOffset{"overrideBoundsOffset", "Its middle"};
};
class InstancePropertyModel final : public InstanceProperty, public IBoundsProvider, public ModelSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyModel>& f);

  DynamicBounds BoundsType() const override { return bounds.Value(); }
  Engine::Vector3 BoundsSize() const override { return overrideBoundsSize.Value(); }
  const Engine::Transform* SkinTransform() const override;

  // The player changed the model itself.
  void OnModelUpdated();

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override;

 private:
  void Show();

  Engine::Ref<InstanceSkinModel> _skin;
  bool _needsBoundsUpdate = false;
};
class PropertyModel final : public PropertyFor<InstancePropertyModel, ModelSettings> {
 public:
  PropertyModel();
};

}  // namespace Kelbo
