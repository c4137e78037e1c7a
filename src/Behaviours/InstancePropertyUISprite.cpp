#include "Behaviours/InstancePropertyUISprite.h"

#include "Behaviours/ParameterSetup.h"
#include "Behaviours/SpriteNames.h"
#include "Engine/Interface/Image.h"
#include "Storage/PropertyState.h"

namespace Kelbo {

void InstancePropertyUISprite::Describe(Engine::Fields<InstancePropertyUISprite>& f) {
  f.Base<InstanceUIPropertyBase>()
      .Bind("sprite", &InstancePropertyUISprite::_sprite)
      .Bind("anim", &InstancePropertyUISprite::_anim)
      .Bind("tint", &InstancePropertyUISprite::_tint)
      .Bind("alpha", &InstancePropertyUISprite::_alpha)
      .Bind("speed", &InstancePropertyUISprite::_speed);
}

void InstancePropertyUISprite::OnInstanceReloaded() {
  InstanceUIProperty::OnInstanceReloaded();
  ShowSprite();
  PlayAnim();
}
void InstancePropertyUISprite::ApplyPropertyState(const PropertyState& state) {
  InstanceUIProperty::ApplyPropertyState(state);
  ShowSprite();
}
void InstancePropertyUISprite::StartProperty(Game&) {
  OnParameterUpdated();
  PlayAnim();
}
void InstancePropertyUISprite::OnParameterUpdated() {
  if (FindSprite(_sprite.Value()) != _spriteData) ShowSprite();
  // Rules may have started another one, which other changes must not end.
  if (_chosenAnim != _anim.Value()) PlayAnim();
  ApplyLook();
}

void InstancePropertyUISprite::ApplyLook() {
  if (!_primaryComponent) return;
  const Engine::Color tint = ColorOf(_tint.Value());
  _primaryComponent->speed = _speed.Value();
  _primaryComponent->SetTint(tint.WithAlpha(tint.a * _alpha.Value()));
}

void InstancePropertyUISprite::ShowSprite() {
  _spriteData = FindSprite(_sprite.Value());
  if (_primaryComponent) _primaryComponent->SetData(_spriteData);
  ApplyLook();
}
void InstancePropertyUISprite::PlayAnim() {
  _chosenAnim = _anim.Value();
  if (_primaryComponent) Kelbo::PlayAnim(*_primaryComponent, _spriteData.get(), _chosenAnim);
}

void PropertyUISprite::Describe(Engine::Fields<PropertyUISprite>& f) {
  f.Base<UIProperty>()
      .Bind("sprite", &PropertyUISprite::_sprite)
      .Bind("anim", &PropertyUISprite::_anim)
      .Bind("tint", &PropertyUISprite::_tint)
      .Bind("alpha", &PropertyUISprite::_alpha)
      .Bind("speed", &PropertyUISprite::_speed);
}
PropertyUISprite::PropertyUISprite() {
  guid = "78473004-d8a7-4a7e-8612-b28e6ebc79a9";
  handlerName = "Painted screen picture";
  description = "Shows a picture that you painted yourself. It can move.";
  AddUIKey("sprite");
  _sprite = AddParameter<StringParameterType>("sprite", "Picture", PerInstance);
  _anim = AddParameter<StringParameterType>("anim", "Animation", PerInstance);
  _tint = AddParameter<ColorParameterType>("tint", "Tint", ColorNamed("white"));
  _alpha = AddParameter<NumberParameterType>("alpha", "See-through to solid", NumberBetween(0, 1, 1));
  _speed = AddParameter<NumberParameterType>("speed", "Animation speed", NumberBetween(0, 5, 1));
}
std::string PropertyUISprite::GetSpriteValue(const PropertyState& state) const {
  return state.GetParameter(*_sprite)->Get<std::string>();
}

}  // namespace Kelbo
