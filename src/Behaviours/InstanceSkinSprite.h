/*
 * Declares the skin that shows a painted picture, and the kind that goes with it. The instance
 * also answers questions about the wanted collider shape and gives access to its player. Its
 * private members hold what was last shown, played and bounded, and the methods compare against
 * them before they act.
 */
#pragma once

#include <optional>
#include <string>

#include "Behaviours/InstanceSkin.h"
#include "Content/CustomSprite.h"
#include "Content/SpritePlayer.h"

namespace Kelbo {

struct SpriteSkinSettings {
  Setting<std::string> sprite{"sprite", "Picture"};
  Setting<std::string> anim{"anim", "Animation"};
  Setting<ColorData> tint{"tint", "Tint"};
  Setting<Number> speed{"speed", "Animation speed", NumberBetween(0, 5, 1)};
  Setting<Number> order{"order", "In front of others"};
  SharedSetting<DynamicBounds> bounds{"bounds", "Solid part", Choice(DynamicBounds::Box)};
  Setting<Engine::Vector3> overrideBoundsSize{"overrideBoundsSize", "Its size", FullSize};
  Setting<Engine::Vector3> overrideBoundsOffset{"overrideBoundsOffset", "Its middle"};
};

// A picture that a player painted, with its animations.
class InstanceSkinSprite final : public InstanceSkin,
                                 public ISpriteInstanceProperty,
                                 public IBoundsProvider,
                                 public SpriteSkinSettings {
 public:
  // The same for each picture, so LoadSkin keeps the copy that is there, and another picture only
  // means new data for its player.
  std::string SkinPrefabAddress() const override { return "skin/sprite"; }
  std::shared_ptr<const CustomSprite> SpriteData() const override { return _spriteData; }
  // Searched for in the current skin at each call, so a player from a replaced copy is not
  // returned. Null without a skin.
  SpritePlayer* Player() const override;
  DynamicBounds BoundsType() const override { return bounds.Value(); }
  // Returned for shapes without an override as well, so it has to be read together with
  // BoundsType.
  Engine::Vector3 BoundsSize() const override { return overrideBoundsSize.Value(); }
  const Engine::Transform* SkinTransform() const override;

  // From 0 to 1.
  float GetAnimTime() const { return Player() ? Player()->GetAnimTime() : 0; }
  void SetAnimTime(float normalizedTime);

  void OnInstanceReloaded() override;
  void StartProperty(Game& game) override;
  // Lets the next start fit the collider anew, with the settings of that time.
  void StopProperty() override { _boundedPlayer = nullptr; }
  void OnParameterUpdated() override;

 protected:
  // Also runs when LoadSkin finds its template already in place, which is how a newly applied
  // state reaches the player.
  void OnSkinLoaded() override { ShowSprite(); }

 private:
  void ShowSprite();
  void Apply();
  void UpdateBounds();

  // Empty when the animation has to be played whatever its name is.
  std::optional<std::string> _chosenAnim;  // as it was when it was last played
  std::shared_ptr<CustomSprite> _spriteData;
  // What it was handed to, and which one has the chosen collider.
  Engine::Ref<SpritePlayer> _shownPlayer;
  Engine::Ref<SpritePlayer> _boundedPlayer;
};

class SkinPropertySprite final
    : public PropertyFor<InstanceSkinSprite, SkinProperty, SpriteSkinSettings, SkinSettings>,
      public ISpriteProperty {
 public:
  SkinPropertySprite();
  std::string GetSpriteValue(const PropertyState& state) const override { return sprite.In(state).Get(); }
};

}  // namespace Kelbo
