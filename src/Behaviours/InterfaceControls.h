#pragma once

#include "Behaviours/GameControls.h"
#include "Behaviours/InstanceSkinUI.h"

namespace Engine {
class AssetStore;
}

// What players touch in a game's own interface.
namespace Kelbo {

// Declares these kinds, and those by which controls act on characters: "UIButtonSkin",
// "UIJoystickControl", "UIJumpButton" and "UIAttackButton".
void RegisterInterfaceControls(Engine::AssetStore& assets);

class InstancePropertyUIButton final : public InstanceUIProperty<ViewUIButton> {
 public:
  const Engine::Ref<ViewUIButton>& Button() const { return _primaryComponent; }
  void TogglePropertyEnabled(bool enabled) override;
};
class PropertyUIButton final : public PropertyFor<InstancePropertyUIButton, UIPartSettings> {
 public:
  PropertyUIButton();
};

class InstancePropertyUIJoystick final : public InstanceUIProperty<GameJoystick> {
 public:
  const Engine::Ref<GameJoystick>& Joystick() const { return _primaryComponent; }
  void TogglePropertyEnabled(bool enabled) override;
};
class PropertyUIJoystick final : public PropertyFor<InstancePropertyUIJoystick, UIPartSettings> {
 public:
  PropertyUIJoystick();
};

}  // namespace Kelbo
