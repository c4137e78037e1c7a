#include "Behaviours/InstanceSkinSprite.h"

#include "Behaviours/SpriteNames.h"
#include "Content/CustomColliderBuilder.h"
#include "Engine/Assets/AssetStore.h"
#include "Engine/Core/App.h"
#include "Storage/EnumParameter.h"
#include "Storage/ParameterKinds.h"
#include "Storage/PropertyState.h"
#include "Tables/ColorLibrary.h"

namespace Kelbo {

void InstanceSkinSprite::Describe(Engine::Fields<InstanceSkinSprite>& f) {
  f.Base<InstanceSkin>()
      .Bind("skinPrefabAddress", &InstanceSkinSprite::_skinPrefabAddress)
      .Bind("sprite", &InstanceSkinSprite::_sprite)
      .Bind("anim", &InstanceSkinSprite::_anim)
      .Bind("tint", &InstanceSkinSprite::_tint)
      .Bind("speed", &InstanceSkinSprite::_speed)
      .Bind("order", &InstanceSkinSprite::_order)
      .Bind("bounds", &InstanceSkinSprite::_bounds)
      .Bind("overrideBoundsSize", &InstanceSkinSprite::_overrideBoundsSize)
      .Bind("overrideBoundsOffset", &InstanceSkinSprite::_overrideBoundsOffset);
}
void SkinPropertySprite::Describe(Engine::Fields<SkinPropertySprite>& f) {
  f.Base<SkinProperty>()
      .Bind("skinPrefabAddress", &SkinPropertySprite::_skinPrefabAddress)
      .Bind("sprite", &SkinPropertySprite::_sprite)
      .Bind("anim", &SkinPropertySprite::_anim)
      .Bind("tint", &SkinPropertySprite::_tint)
      .Bind("speed", &SkinPropertySprite::_speed)
      .Bind("order", &SkinPropertySprite::_order)
      .Bind("bounds", &SkinPropertySprite::_bounds)
      .Bind("overrideBoundsSize", &SkinPropertySprite::_overrideBoundsSize)
      .Bind("overrideBoundsOffset", &SkinPropertySprite::_overrideBoundsOffset);
}

SkinPropertySprite::SkinPropertySprite() {
  guid = "3fdbbe15-7266-421b-9397-670ed62242c0";
  handlerName = "Painting";
  description = "Looks like a picture that you painted yourself. It can move.";
  const auto perInstance = [](auto& type) { type.isPerInstance = true; };
  _sprite = AddParameter<StringParameterType>("sprite", "Picture", perInstance);
  _anim = AddParameter<StringParameterType>("anim", "Animation", perInstance);
  _tint = AddParameter<ColorParameterType>("tint", "Tint", perInstance);
  _speed = AddParameter<NumberParameterType>("speed", "Animation speed", [](auto& type) {
    type.defaultValue = 1;
    type.maxValue = 5;
    type.isPerInstance = true;
  });
  _order = AddParameter<NumberParameterType>("order", "In front of others", perInstance);
  _bounds = AddParameter<TypedEnumParameterType<DynamicBounds>>("bounds", "Solid part",
                                                                [](auto& type) { type.AddAll(); });
  _overrideBoundsSize = AddParameter<VectorParameterType>("overrideBoundsSize", "Its size", [](auto& type) {
    type.defaultValue = Engine::Vector3::One;
    type.isPerInstance = true;
  });
  _overrideBoundsOffset =
      AddParameter<VectorParameterType>("overrideBoundsOffset", "Its middle", perInstance);
  AddVisibility();
}

std::string SkinPropertySprite::GetSpriteValue(const PropertyState& state) const {
  return state.GetParameter(*_sprite)->Get<std::string>();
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
  // The sprite may have been painted anew.
  _shownPlayer = nullptr;
  ShowSprite();
}
void InstanceSkinSprite::StartProperty(Game& game) {
  InstanceSkin::StartProperty(game);
  _chosenAnim.reset();
  Apply();
}
void InstanceSkinSprite::OnParameterUpdated() {
  InstanceSkin::OnParameterUpdated();
  ShowSprite();
}

void InstanceSkinSprite::ShowSprite() {
  SpritePlayer* player = Player();
  if (!player) return;
  auto sprite = FindSprite(_sprite.Value());
  // What plays goes on where it is.
  if (sprite != _spriteData || _shownPlayer != player) {
    player->SetData(sprite);
    _chosenAnim.reset();
  }
  _spriteData = std::move(sprite);
  _shownPlayer = player;
  Apply();
}

void InstanceSkinSprite::Apply() {
  SpritePlayer* player = Player();
  if (!player) return;
  player->speed = _speed.Value();
  if (_tint.Value()) player->SetTint(_tint.Value()->color);
  player->SetSortingOrder(_order.Value().ToInt());
  // Rules may have started another one, which other changes must not end.
  if (_chosenAnim != _anim.Value()) PlayAnim(*player, _spriteData.get(), _anim.Value());
  _chosenAnim = _anim.Value();
  if (GetInstance().isStarted && _boundedPlayer != player) UpdateBounds();
}

// Once for each start: later changes of the size do not count.
void InstanceSkinSprite::UpdateBounds() {
  _boundedPlayer = Player();
  if (CustomColliderBuilder::SetOverrideCollider(_boundedPlayer->Object(), _bounds,
                                                 _overrideBoundsSize.Value(), _overrideBoundsOffset.Value(),
                                                 GetInstance().GetProperty<IColliderProvider>()))
    GetInstance().ReloadInstance();
}

}  // namespace Kelbo
