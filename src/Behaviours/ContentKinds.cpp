#include "Behaviours/ContentKinds.h"

#include "Behaviours/ShowWhile.h"
#include "Behaviours/SkinKinds.h"
#include "Content/ModelEntityController.h"
#include "Content/TextEntityController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Runtime/Entity.h"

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

PropertyImage::PropertyImage()
    : PropertyFor("5d55bdfb-5ebd-47b4-90c5-48b4e2c7ddb3", "Picture",
                  "Shows a picture of something in your game.") {}
void InstancePropertyImage::Describe(Engine::Fields<InstancePropertyImage>& f) {
  f.Require<SkinPropertyImage>(&InstancePropertyImage::_skin);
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
  renderer->sprite = entity.Value() ? entity.Value()->GetIcon() : nullptr;
  // Icons come in several sizes.
  if (renderer->sprite)
    renderer->GetTransform().SetLocalScale(Engine::Vector3::One / renderer->sprite->Size().y);
}

// ---- Texts

PropertyText::PropertyText()
    : PropertyFor("8839ec7d-c79b-4fc0-82af-8c16697e830b", "Text", "Shows what you write.") {}
void InstancePropertyText::Describe(Engine::Fields<InstancePropertyText>& f) {
  f.Require<SkinPropertyText>(&InstancePropertyText::_skin);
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
  controller->SetText(text.Value());
  if (color.Value()) controller->SetColor(color.Value()->color);
}

// ---- Models

PropertyModel::PropertyModel()
    : PropertyFor("e8ed5ed7-0950-45b9-a61b-d2f11e713542", "Own model",
                  "Shows a model that you built yourself.") {
  ShowWhile(*this, bounds,
            {DynamicBounds::BoxOverride, DynamicBounds::SphereOverride, DynamicBounds::CapsuleOverride},
            overrideBoundsSize, overrideBoundsOffset);
}
void InstancePropertyModel::Describe(Engine::Fields<InstancePropertyModel>& f) {
  f.Require<SkinPropertyModel>(&InstancePropertyModel::_skin);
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
  if (!controller || model.Value().empty()) return;
  const bool isNew = controller->ModelGuid() != model.Value();
  if (isNew) controller->ShowModel(model.Value());
  if (tint.Value()) controller->SetTint(tint.Value()->color);
  const bool needsBounds = std::exchange(_needsBoundsUpdate, false) || isNew;
  const bool hasNewBounds =
      needsBounds &&
      controller->UpdateBounds(bounds.Value(), overrideBoundsSize.Value(), overrideBoundsOffset.Value(),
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
