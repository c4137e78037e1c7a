/*
 * Shows a painted picture on the player inside the skin's template. Loading, reloading, starting
 * and changed settings lead to ShowSprite, which hands over the picture if it or the player is
 * new. Apply then sets the look, plays the animation and, once the instance has started, fits the
 * collider. The class remembers what it did last, so these calls can come repeatedly without
 * restarting anything.
 */
#include "Behaviours/InstanceSkinSprite.h"

#include "Behaviours/ControllableProperty.h"
#include "Behaviours/LegacyPhysics.h"
#include "Behaviours/ShowWhile.h"
#include "Behaviours/SpriteNames.h"
#include "Content/CustomColliderBuilder.h"
#include "Content/Cutout.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"

namespace Kelbo {

SkinPropertySprite::SkinPropertySprite()
    : PropertyFor("3fdbbe15-7266-421b-9397-670ed62242c0", "Painting",
                  "Looks like a picture that you painted yourself. It can move.") {
  ShowWhile(*this, bounds,
            {DynamicBounds::BoxOverride, DynamicBounds::SphereOverride, DynamicBounds::CapsuleOverride},
            overrideBoundsSize, overrideBoundsOffset);
}

SpritePlayer* InstanceSkinSprite::Player() const {
  return CurrentSkinInstance() ? CurrentSkinInstance()->GetInChildren<SpritePlayer>(true) : nullptr;
}
const Engine::Transform* InstanceSkinSprite::SkinTransform() const {
  return CurrentSkinInstance() ? &CurrentSkinInstance()->transform : nullptr;
}
void InstanceSkinSprite::SetAnimTime(float normalizedTime) {
  if (auto* player = Player()) player->SetAnimTime(normalizedTime);
}

void InstanceSkinSprite::OnInstanceReloaded() {
  InstanceSkin::OnInstanceReloaded();
  if (auto* cutout = CurrentSkinInstance() ? CurrentSkinInstance()->GetComponent<Cutout>() : nullptr)
    cutout->walks = GetInstance().GetProperty<InstancePropertyControllable>() ||
                    GetInstance().GetProperty<LegacyInstancePhysicsCharacter>();
  // Its animation begins anew.
  _shownPlayer = nullptr;
  ShowSprite();
}
void InstanceSkinSprite::StartProperty(Game& game) {
  InstanceSkin::StartProperty(game);
  // An empty optional equals no name, so Apply plays the animation again even if picture and
  // setting are the same as before.
  _chosenAnim.reset();
  ShowSprite();
}
void InstanceSkinSprite::OnParameterUpdated() {
  InstanceSkin::OnParameterUpdated();
  ShowSprite();
}

void InstanceSkinSprite::ShowSprite() {
  SpritePlayer* player = Player();
  if (!player) return;
  auto painted = FindSprite(sprite.Value(), GetInstance().painting);
  // What plays goes on where it is.
  if (painted != _spriteData || _shownPlayer != player) {
    player->SetData(painted);
    // A newly handed picture needs its animation played, though the name in the setting may not
    // have changed.
    _chosenAnim.reset();
  }
  _spriteData = std::move(painted);
  _shownPlayer = player;
  Apply();
}

void InstanceSkinSprite::Apply() {
  SpritePlayer* player = Player();
  if (!player) return;
  player->speed = speed.Value();
  if (tint.Value()) player->SetTint(tint.Value()->color);
  player->SetSortingOrder(order.Value().ToInt());
  // Rules may have started another one, which other changes must not end.
  if (_chosenAnim != anim.Value()) PlayAnim(*player, _spriteData.get(), anim.Value());
  _chosenAnim = anim.Value();
  // The player of a new skin differs from the remembered one, so it gets its collider too, without
  // another start.
  if (GetInstance().isStarted && _boundedPlayer != player) UpdateBounds();
}

// Once for each start: later changes of the size do not count.
void InstanceSkinSprite::UpdateBounds() {
  // Noted before the reload, which can lead through OnInstanceReloaded back to Apply; without the
  // note that would end up here again and again. There must be a player, since the next line uses
  // it unchecked; Apply has made sure of that.
  _boundedPlayer = Player();
  if (CustomColliderBuilder::SetOverrideCollider(_boundedPlayer->Object(), bounds.Value(),
                                                 overrideBoundsSize.Value(), overrideBoundsOffset.Value(),
                                                 GetInstance().GetProperty<IColliderProvider>()))
    GetInstance().ReloadInstance();
}

}  // namespace Kelbo
