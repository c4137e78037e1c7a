#pragma once

#include <optional>
#include <string>

#include "Behaviours/InstanceSkin.h"
#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"

namespace Kelbo {

class ColorData;
class ColorParameterType;
class NumberParameterType;
class StringParameterType;
template <class E>
class TypedEnumParameterType;
class VectorParameterType;

// A picture that a player painted, with its animations.
class InstanceSkinSprite final : public InstanceSkin, public ISpriteInstanceProperty, public IBoundsProvider {
 public:
  static void Describe(Engine::Fields<InstanceSkinSprite>& f);

  std::string SkinPrefabAddress() const override { return _skinPrefabAddress; }
  std::shared_ptr<const CustomSprite> SpriteData() const override { return _spriteData; }
  SpritePlayer* Player() const override;
  DynamicBounds BoundsType() const override { return _bounds; }
  Engine::Vector3 BoundsSize() const override { return _overrideBoundsSize.Value(); }
  const Engine::Transform* SkinTransform() const override;

  // From 0 to 1.
  float GetAnimTime() const { return Player() ? Player()->GetAnimTime() : 0; }
  void SetAnimTime(float normalizedTime);

  void OnInstanceReloaded() override;
  void StartProperty(Game& game) override;
  void StopProperty() override { _boundedPlayer = nullptr; }
  void OnParameterUpdated() override;

 protected:
  void OnSkinLoaded() override { ShowSprite(); }

 private:
  void ShowSprite();
  void Apply();
  void UpdateBounds();

  std::string _skinPrefabAddress;
  InstanceParameter<std::string> _sprite;
  InstanceParameter<std::string> _anim;
  std::optional<std::string> _chosenAnim;  // as it was when it was last played
  InstanceParameter<std::shared_ptr<ColorData>> _tint;
  InstanceParameter<Number> _speed;
  InstanceParameter<Number> _order;
  DynamicBounds _bounds{};
  InstanceParameter<Engine::Vector3> _overrideBoundsSize;
  InstanceParameter<Engine::Vector3> _overrideBoundsOffset;
  std::shared_ptr<CustomSprite> _spriteData;
  // What it was handed to, and which one has the chosen collider.
  Engine::Ref<SpritePlayer> _shownPlayer;
  Engine::Ref<SpritePlayer> _boundedPlayer;
};

class SkinPropertySprite final : public PropertyOf<SkinPropertySprite, InstanceSkinSprite, SkinProperty>,
                                 public ISpriteProperty {
 public:
  static void Describe(Engine::Fields<SkinPropertySprite>& f);
  SkinPropertySprite();
  std::string GetSpriteValue(const PropertyState& state) const override;

 private:
  std::string _skinPrefabAddress = "skin/sprite";
  std::shared_ptr<StringParameterType> _sprite;
  std::shared_ptr<StringParameterType> _anim;
  std::shared_ptr<ColorParameterType> _tint;
  std::shared_ptr<NumberParameterType> _speed;
  std::shared_ptr<NumberParameterType> _order;
  std::shared_ptr<TypedEnumParameterType<DynamicBounds>> _bounds;
  std::shared_ptr<VectorParameterType> _overrideBoundsSize;
  std::shared_ptr<VectorParameterType> _overrideBoundsOffset;
};

}  // namespace Kelbo
