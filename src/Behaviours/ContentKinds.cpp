#include "Behaviours/ContentKinds.h"

#include "Behaviours/SkinKinds.h"
#include "Content/ModelEntityController.h"
#include "Content/TextEntityController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Runtime/Entity.h"
#include "Storage/EnumParameter.h"
#include "Storage/ParameterKinds.h"
#include "Storage/PropertyState.h"
#include "Tables/ColorLibrary.h"

namespace Kelbo {
namespace {

// Null before the skin is there.
template <class T, class Skin>
T* FindPart(const Engine::Ref<Skin>& skin) {
  return skin && skin->CurrentSkinInstance() ? skin->CurrentSkinInstance()->template GetInChildren<T>(true)
                                             : nullptr;
}

}  // namespace

// ---- Pictures

void InstancePropertyImage::Describe(Engine::Fields<InstancePropertyImage>& f) {
  f.Bind("entity", &InstancePropertyImage::_entity).Require<SkinPropertyImage>(&InstancePropertyImage::_skin);
}
void PropertyImage::Describe(Engine::Fields<PropertyImage>& f) {
  f.Base<Property>().Bind("entity", &PropertyImage::_entity);
}

PropertyImage::PropertyImage() {
  guid = "5d55bdfb-5ebd-47b4-90c5-48b4e2c7ddb3";
  handlerName = "Picture";
  description = "Shows a picture of something in your game.";
  _entity = AddParameter<EntityParameterType>("entity", "Picture of");
}

void InstancePropertyImage::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  Show();
}
void InstancePropertyImage::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  Show();
}
void InstancePropertyImage::Show() {
  auto* renderer = FindPart<Engine::SpriteRenderer>(_skin);
  if (!renderer) return;
  renderer->sprite = _entity ? _entity->GetIcon() : nullptr;
  // Icons come in several sizes.
  if (renderer->sprite)
    renderer->GetTransform().SetLocalScale(Engine::Vector3::One / renderer->sprite->Size().y);
}

// ---- Texts

void InstancePropertyText::Describe(Engine::Fields<InstancePropertyText>& f) {
  f.Bind("text", &InstancePropertyText::_text)
      .Bind("color", &InstancePropertyText::_color)
      .Require<SkinPropertyText>(&InstancePropertyText::_skin);
}
void PropertyText::Describe(Engine::Fields<PropertyText>& f) {
  f.Base<Property>().Bind("text", &PropertyText::_text).Bind("color", &PropertyText::_color);
}

PropertyText::PropertyText() {
  guid = "8839ec7d-c79b-4fc0-82af-8c16697e830b";
  handlerName = "Text";
  description = "Shows what you write.";
  _text = AddParameter<StringParameterType>("text", "Text", [](auto& type) {
    type.defaultValue = "Hello!";
    type.isPerInstance = true;
  });
  _color = AddParameter<ColorParameterType>("color", "Colour", [](auto& type) { type.isPerInstance = true; });
}

void InstancePropertyText::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  Show();
}
void InstancePropertyText::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  Show();
}
void InstancePropertyText::Show() {
  auto* controller = FindPart<TextEntityController>(_skin);
  if (!controller) return;
  controller->SetText(_text.Value());
  if (_color.Value()) controller->SetColor(_color.Value()->color);
}

// ---- Models

void InstancePropertyModel::Describe(Engine::Fields<InstancePropertyModel>& f) {
  f.Bind("model", &InstancePropertyModel::_model)
      .Bind("bounds", &InstancePropertyModel::_bounds)
      .Bind("tint", &InstancePropertyModel::_tint)
      .Bind("overrideBoundsSize", &InstancePropertyModel::_overrideBoundsSize)
      .Bind("overrideBoundsOffset", &InstancePropertyModel::_overrideBoundsOffset)
      .Require<SkinPropertyModel>(&InstancePropertyModel::_skin);
}
void PropertyModel::Describe(Engine::Fields<PropertyModel>& f) {
  f.Base<Property>()
      .Bind("model", &PropertyModel::_model)
      .Bind("bounds", &PropertyModel::_bounds)
      .Bind("tint", &PropertyModel::_tint)
      .Bind("overrideBoundsSize", &PropertyModel::_overrideBoundsSize)
      .Bind("overrideBoundsOffset", &PropertyModel::_overrideBoundsOffset);
}

PropertyModel::PropertyModel() {
  guid = "e8ed5ed7-0950-45b9-a61b-d2f11e713542";
  handlerName = "Own model";
  description = "Shows a model that you built yourself.";
  const auto perInstance = [](auto& type) { type.isPerInstance = true; };
  _model = AddParameter<ModelParameterType>("model", "Model", perInstance);
  _tint = AddParameter<ColorParameterType>("tint", "Tint", perInstance);
  _bounds = AddParameter<TypedEnumParameterType<DynamicBounds>>("bounds", "Solid part", [](auto& type) {
    type.AddAll();
    type.isPerInstance = true;
  });
  _overrideBoundsSize = AddParameter<VectorParameterType>("overrideBoundsSize", "Its size", [](auto& type) {
    type.defaultValue = Engine::Vector3::One;
    type.isPerInstance = true;
  });
  _overrideBoundsOffset =
      AddParameter<VectorParameterType>("overrideBoundsOffset", "Its middle", perInstance);
}

std::string PropertyModel::GetModelGuid(const PropertyState& state) const {
  return state.GetParameter(*_model)->Get<std::string>();
}

const Engine::Transform* InstancePropertyModel::SkinTransform() const {
  return _skin && _skin->CurrentSkinInstance() ? &_skin->CurrentSkinInstance()->transform : nullptr;
}

void InstancePropertyModel::ApplyPropertyState(const PropertyState& state) {
  InstanceProperty::ApplyPropertyState(state);
  _needsBoundsUpdate = true;
  Show();
}
void InstancePropertyModel::OnInstanceReloaded() {
  InstanceProperty::OnInstanceReloaded();
  Show();
}
void InstancePropertyModel::OnParameterUpdated() {
  _needsBoundsUpdate = true;
  Show();
}
void InstancePropertyModel::OnModelUpdated() {
  if (auto* controller = FindPart<ModelEntityController>(_skin)) controller->Clear();
  Show();
}

void InstancePropertyModel::Show() {
  auto* controller = FindPart<ModelEntityController>(_skin);
  if (!controller || _model.Value().empty()) return;
  const bool isNew = controller->ModelGuid() != _model.Value();
  if (isNew) controller->ShowModel(_model.Value());
  if (_tint.Value()) controller->SetTint(_tint.Value()->color);
  const bool needsBounds = std::exchange(_needsBoundsUpdate, false) || isNew;
  const bool hasNewBounds =
      needsBounds &&
      controller->UpdateBounds(_bounds.Value(), _overrideBoundsSize.Value(), _overrideBoundsOffset.Value(),
                               GetInstance().GetProperty<IColliderProvider>());
  // Comes back here, with nothing left to do.
  if (isNew || hasNewBounds) GetInstance().ReloadInstance();
}

void RegisterContentKinds(Engine::AssetStore& assets) {
  assets.Declare<PropertyImage>("Image");
  assets.Declare<PropertyText>("Text");
  assets.Declare<PropertyModel>("Model");
}

}  // namespace Kelbo
