#pragma once

#include "Runtime/InstanceInterfaces.h"
#include "Runtime/InstanceParameter.h"
#include "Runtime/PropertyOf.h"

namespace Engine {
class AssetStore;
}

// What skins without a look of their own show.
namespace Kelbo {

class ColorData;
class ColorParameterType;
class EntityParameterType;
class InstanceSkinImage;
class InstanceSkinModel;
class InstanceSkinText;
class ModelParameterType;
class StringParameterType;
template <class E>
class TypedEnumParameterType;
class VectorParameterType;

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

  Engine::Ref<Entity> _entity;
  Engine::Ref<InstanceSkinImage> _skin;
};
class PropertyImage final : public PropertyOf<PropertyImage, InstancePropertyImage> {
 public:
  static void Describe(Engine::Fields<PropertyImage>& f);
  PropertyImage();

 private:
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

// ---- A model that a player built of shapes

class InstancePropertyModel final : public InstanceProperty, public IBoundsProvider {
 public:
  static void Describe(Engine::Fields<InstancePropertyModel>& f);

  DynamicBounds BoundsType() const override { return _bounds.Value(); }
  Engine::Vector3 BoundsSize() const override { return _overrideBoundsSize.Value(); }
  const Engine::Transform* SkinTransform() const override;

  const std::string& ModelGuid() const { return _model.Value(); }
  // The player changed the model itself.
  void OnModelUpdated();

  void ApplyPropertyState(const PropertyState& state) override;
  void OnInstanceReloaded() override;
  void OnParameterUpdated() override;

 private:
  void Show();

  InstanceParameter<std::string> _model;
  InstanceParameterEnum<DynamicBounds> _bounds;
  InstanceParameter<std::shared_ptr<ColorData>> _tint;
  InstanceParameter<Engine::Vector3> _overrideBoundsSize;
  InstanceParameter<Engine::Vector3> _overrideBoundsOffset;
  Engine::Ref<InstanceSkinModel> _skin;
  bool _needsBoundsUpdate = false;
};
class PropertyModel final : public PropertyOf<PropertyModel, InstancePropertyModel> {
 public:
  static void Describe(Engine::Fields<PropertyModel>& f);
  PropertyModel();

  // Which model the entity with this state shows.
  std::string GetModelGuid(const PropertyState& state) const;

 private:
  std::shared_ptr<ModelParameterType> _model;
  std::shared_ptr<TypedEnumParameterType<DynamicBounds>> _bounds;
  std::shared_ptr<ColorParameterType> _tint;
  std::shared_ptr<VectorParameterType> _overrideBoundsSize;
  std::shared_ptr<VectorParameterType> _overrideBoundsOffset;
};

}  // namespace Kelbo
