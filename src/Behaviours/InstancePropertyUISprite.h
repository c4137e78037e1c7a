/*
 * Declares a screen element that shows a painted picture, and the kind that goes with it. Both
 * inherit the settings struct: the instance reads its current values, the kind looks them up in a
 * state it is given. The player that gets the picture comes from InstanceUIProperty.
 */
#pragma once

#include <memory>
#include <string>

#include "Behaviours/InstanceSkinUI.h"
#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"
#include "Runtime/InstanceInterfaces.h"

namespace Kelbo {

struct UISpriteSettings {
  Setting<std::string> sprite{"sprite", "Picture"};
  Setting<std::string> anim{"anim", "Animation"};
  Setting<ColorData> tint{"tint", "Tint", ColorNamed("white")};
  Setting<Number> alpha{"alpha", "See-through to solid", NumberBetween(0, 1, 1)};
  Setting<Number> speed{"speed", "Animation speed", NumberBetween(0, 5, 1)};
};

// A picture that a player painted, as an element of the screen.
class InstancePropertyUISprite final : public InstanceUIProperty<SpritePlayerUI>,
                                       public ISpriteInstanceProperty,
                                       public UISpriteSettings {
 public:
  std::shared_ptr<const CustomSprite> SpriteData() const override { return _spriteData; }
  // Null as long as there is no component; whoever asks must check, as the methods of this class
  // do.
  SpritePlayer* Player() const override { return _primaryComponent.Get(); }

  void OnInstanceReloaded() override;
  void ApplyPropertyState(const PropertyState& state) override;
  void StartProperty(Game& game) override;
  void OnParameterUpdated() override;

 private:
  void ShowSprite();
  void PlayAnim();
  void ApplyLook();

  // Compared with the setting, not with what plays, so an animation that a rule started does not
  // count as a change.
  std::string _chosenAnim;  // as it was when it was last played
  std::shared_ptr<CustomSprite> _spriteData;
};

class PropertyUISprite final : public PropertyFor<InstancePropertyUISprite, UIPartSettings, UISpriteSettings>,
                               public ISpriteProperty {
 public:
  PropertyUISprite();
  // Needs no instance: the name comes from the state alone.
  std::string GetSpriteValue(const PropertyState& state) const override { return sprite.In(state).Get(); }
};

}  // namespace Kelbo
