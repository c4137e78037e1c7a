/*
 * Keeps a SpritePlayerUI in step with the settings, with separate steps for picture, look and
 * animation. ShowSprite ends in ApplyLook, while PlayAnim stands apart, so that a new tint or
 * speed does not restart what plays.
 */
#include "Behaviours/InstancePropertyUISprite.h"

#include "Behaviours/SpriteNames.h"
#include "Engine/Interface/Image.h"

namespace Kelbo {

PropertyUISprite::PropertyUISprite()
    : PropertyFor("78473004-d8a7-4a7e-8612-b28e6ebc79a9", "Painted screen picture",
                  "Shows a picture that you painted yourself. It can move.") {
  uiKey.Type().defaultValue = "sprite";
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
  // This plays an animation only if its name changed, so PlayAnim follows to begin it anew at each
  // start.
  OnParameterUpdated();
  PlayAnim();
}
void InstancePropertyUISprite::OnParameterUpdated() {
  if (FindSprite(sprite.Value(), GetInstance().painting) != _spriteData) ShowSprite();
  // Rules may have started another one, which other changes must not end.
  if (_chosenAnim != anim.Value()) PlayAnim();
  ApplyLook();
}

void InstancePropertyUISprite::ApplyLook() {
  if (!_primaryComponent) return;
  const Engine::Color color = ColorOf(tint.Value());
  _primaryComponent->speed = speed.Value();
  // The two opacities multiply: a tint with alpha 0.5 and the setting at 0.5 give 0.25.
  _primaryComponent->SetTint(color.WithAlpha(color.a * alpha.Value()));
}

void InstancePropertyUISprite::ShowSprite() {
  _spriteData = FindSprite(sprite.Value(), GetInstance().painting);
  if (_primaryComponent) _primaryComponent->SetData(_spriteData);
  ApplyLook();
}
void InstancePropertyUISprite::PlayAnim() {
  _chosenAnim = anim.Value();
  // Qualified, since the method of the same name hides the free function.
  if (_primaryComponent) Kelbo::PlayAnim(*_primaryComponent, _spriteData.get(), _chosenAnim);
}

}  // namespace Kelbo
