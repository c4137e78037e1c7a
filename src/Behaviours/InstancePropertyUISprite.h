#pragma once

#include <memory>
#include <string>

#include "Behaviours/InstanceSkinUI.h"
#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "Runtime/InstanceInterfaces.h"

namespace Kelbo {

class ColorData;
class ColorParameterType;

// A picture that a player painted, as an element of the screen.
class InstancePropertyUISprite final : public InstanceUIProperty<SpritePlayerUI>,
                                       public ISpriteInstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyUISprite>& f);

  std::shared_ptr<const CustomSprite> SpriteData() const override { return _spriteData; }
  SpritePlayer* Player() const override { return _primaryComponent.Get(); }

  void OnInstanceReloaded() override;
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void OnParameterUpdated() override;

 private:
  void ShowSprite();
  void PlayAnim();
  void ApplyLook();

  InstanceParameter<std::string> _sprite, _anim;
  InstanceParameter<std::shared_ptr<ColorData>> _tint;
  InstanceParameter<Number> _alpha, _speed;
  std::string _chosenAnim;  // as it was when it was last played
  std::shared_ptr<CustomSprite> _spriteData;
};

class PropertyUISprite final : public PropertyOf<PropertyUISprite, InstancePropertyUISprite, UIProperty>,
                               public ISpriteProperty {
 public:
  static void Describe(Engine::Fields<PropertyUISprite>& f);
  PropertyUISprite();
  std::string GetSpriteValue(const PropertyState& state) const override;

 private:
  std::shared_ptr<StringParameterType> _sprite, _anim;
  std::shared_ptr<ColorParameterType> _tint;
  std::shared_ptr<NumberParameterType> _alpha, _speed;
};

}  // namespace Kelbo
