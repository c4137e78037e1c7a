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
  static void Describe(Engine::Fields<InstancePropertyUIButton>& f) { f.Base<InstanceUIPropertyBase>(); }
  const Engine::Ref<ViewUIButton>& Button() const { return _primaryComponent; }
  void TogglePropertyEnabled(bool enabled) override;
};
class PropertyUIButton final : public PropertyOf<PropertyUIButton, InstancePropertyUIButton, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIButton>& f) { f.Base<UIProperty>(); }
  PropertyUIButton();
};

class InstancePropertyUIJoystick final : public InstanceUIProperty<GameJoystick> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIJoystick>& f) { f.Base<InstanceUIPropertyBase>(); }
  const Engine::Ref<GameJoystick>& Joystick() const { return _primaryComponent; }
  void TogglePropertyEnabled(bool enabled) override;
};
class PropertyUIJoystick final
    : public PropertyOf<PropertyUIJoystick, InstancePropertyUIJoystick, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIJoystick>& f) { f.Base<UIProperty>(); }
  PropertyUIJoystick();
};

}  // namespace Kelbo
