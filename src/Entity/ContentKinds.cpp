/*
 * Defines two properties, one showing an entity's icon and one showing a text, on a skin that
 * another property supplies. The Property classes declare the parameters; the InstanceProperty
 * classes hold the values and push them into the skin. An applied state, a reloaded instance and a
 * changed parameter all end in Show, which looks up the part of the skin anew and does nothing
 * while there is none.
 */
#include "Entity/ContentKinds.h"

#include "Builders/Content/TextEntityController.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Rendering/SpriteRenderer.h"
#include "Entity/ColorLibrary.h"
#include "Entity/SkinKinds.h"
#include "Runtime/Entity.h"
#include "Storage/ParameterKinds.h"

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
  // The key "entity" is also the one that PropertyImage binds and passes to AddParameter, so a
  // change must be made in all three places.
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

// The base class goes first, so that Show runs after its handling of the state.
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
  // Without an entity the old picture is cleared. Otherwise the scale is one over the sprite's
  // height: a sprite 4 high gets 0.25 on each axis, which makes icons equally high and keeps their
  // proportions.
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
  // Both parameters here are marked per instance, unlike the entity of a picture.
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
  // Without a colour the controller keeps the one it has.
  if (_color.Value()) controller->SetColor(_color.Value()->color);
}

// These names are set apart from handlerName: the kind declared as "Image" has the handler name
// "Picture".
void RegisterContentKinds(Engine::AssetStore& assets) {
  assets.Declare<PropertyImage>("Image");
  assets.Declare<PropertyText>("Text");
}

}  // namespace Kelbo
