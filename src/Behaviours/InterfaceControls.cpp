/*
 * Lets what players touch on the screen act on characters in the world. The button and joystick
 * behaviours find their part of the screen element when it is reloaded and switch it on and off;
 * the others require one of them and read the part through it. A press reaches OnPressed through a
 * listener that StartProperty adds and StopProperty removes, while a joystick is handed to its
 * characters anew in each frame. Characters are looked up on the stage at the moment of use, so
 * those that appear later take part too.
 */
#include "Behaviours/InterfaceControls.h"

#include "Behaviours/AttackProperties.h"
#include "Behaviours/ControlProperties.h"
#include "Behaviours/ParameterSetup.h"
#include "Behaviours/ShowWhile.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"

namespace Kelbo {

using Engine::Ref;

// ---- Button

PropertyUIButton::PropertyUIButton()
    : PropertyFor("2bffabc4-48e2-4b3e-957f-98aef27beeef", "Button", "Rules notice when it is pressed.") {
  // FindPart searches the chosen look by this key, so the look needs a part with this name that
  // holds a ViewUIButton.
  uiKey.Type().defaultValue = "button";
}

// The part is null when the look has none by that key, and then there is nothing to switch. Clear
// follows only on switching off, after the component is disabled; switching on leaves its state
// alone.
void InstancePropertyUIButton::TogglePropertyEnabled(bool enabled) {
  if (!_primaryComponent) return;
  _primaryComponent->SetEnabled(enabled);
  if (!enabled) _primaryComponent->Clear();
}

// ---- Joystick

PropertyUIJoystick::PropertyUIJoystick()
    : PropertyFor("9bf0d16e-090e-4e40-a556-6a2c99395aec", "Joystick", "Rules notice where it is pushed.") {
  uiKey.Type().defaultValue = "joystick";
}

// Does nothing when the look has no joystick. The component has its own pair of calls for this, so
// the flag only picks one of them.
void InstancePropertyUIJoystick::TogglePropertyEnabled(bool enabled) {
  if (!_primaryComponent) return;
  if (enabled)
    _primaryComponent->EnableJoystick();
  else
    _primaryComponent->DisableJoystick();
}

namespace {

// ---- Look of a button

struct UIButtonSkinSettings {
  // Shared, unlike the colours and the edge below.
  SharedSetting<ButtonShape> shape{"shape", "Shape", Choice(ButtonShape::Circle)};
  Setting<ColorData> backgroundColor{"backgroundColor", "Colour", ColorNamed("orange")};
  Setting<Number> backgroundAlpha{"backgroundAlpha", "See-through to solid", NumberBetween(0, 1, 0.9f)};
  Setting<ColorData> borderColor{"borderColor", "Edge colour", ColorNamed("white")};
  Setting<Number> borderWidth{"borderWidth", "Edge", NumberBetween(0, 10, 3)};
};
class InstancePropertyUIButtonSkin final : public InstanceUIProperty<CustomUIButton>,
                                           public UIButtonSkinSettings {
 public:
  // The base call must come first: it finds the component that OnParameterUpdated paints.
  void OnInstanceReloaded() override {
    InstanceUIProperty::OnInstanceReloaded();
    OnParameterUpdated();
  }
  // The base applies the state first, so that the values read afterwards are those of the new
  // state.
  void ApplyPropertyState(const PropertyState& state) override {
    InstanceUIProperty::ApplyPropertyState(state);
    OnParameterUpdated();
  }
  // Hands over the whole look at once, whichever value changed. The alpha setting sets the
  // colour's opacity: by default, orange at 0.9.
  void OnParameterUpdated() override {
    if (!_primaryComponent) return;
    _primaryComponent->Apply(shape.Value(),
                             ColorOf(backgroundColor.Value()).WithAlpha(backgroundAlpha.Value()),
                             borderWidth.Value(), ColorOf(borderColor.Value()));
  }
};
class PropertyUIButtonSkin final
    : public PropertyFor<InstancePropertyUIButtonSkin, UIPartSettings, UIButtonSkinSettings> {
 public:
  PropertyUIButtonSkin()
      : PropertyFor("97bcfba4-cd49-4107-bebb-4b9ad29bd1dd", "Button look", "Its shape and its colours.") {
    // Another part than the button's own "button", so one element can carry both behaviours.
    uiKey.Type().defaultValue = "background";
    // Ties the colours and the edge to these shapes. A new shape that uses them must be added to
    // the list.
    ShowWhile(*this, shape,
              {ButtonShape::Square, ButtonShape::RoundedSquare, ButtonShape::Circle, ButtonShape::Capsule},
              backgroundColor, backgroundAlpha, borderColor, borderWidth);
  }
};

// ---- Steering

template <class Call>
void ForEachTarget(const Game& game, const std::shared_ptr<EntityList>& entities, Call call) {
  // No list means nobody, and empty entries are skipped. An entity with three instances gets three
  // calls; one that is listed twice gets its calls twice.
  if (!entities) return;
  for (const auto& entity : entities->items)
    if (entity)
      for (const auto& instance : game.GetStage()->GetInstances(*entity))
        if (instance) call(*instance);
}

struct UIJoystickControlSettings {
  SharedSetting<EntityList> controlTargetTypes{"controlTargetTypes", "Who"};
};
class InstancePropertyUIJoystickControl final : public InstanceProperty, public UIJoystickControlSettings {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIJoystickControl>& f) {
    f.Require<PropertyUIJoystick>(&InstancePropertyUIJoystickControl::_joystick);
  }
  // In every frame: characters come later, and forget their sticks when their looks change.
  void UpdateProperty(Game& game) override {
    // Null when the look has no joystick part; then nobody is steered.
    const auto& stick = _joystick->Joystick();
    if (!stick) return;
    ForEachTarget(game, controlTargetTypes.Value(), [&](Instance& instance) {
      // Instances that cannot be controlled are passed over, so the list may hold any kind of
      // entity.
      if (auto* control = instance.GetProperty<InstancePropertyControl>()) control->AddJoystickInput(*stick);
    });
  }

 private:
  Ref<InstancePropertyUIJoystick> _joystick;
};
class PropertyUIJoystickControl final
    : public PropertyFor<InstancePropertyUIJoystickControl, UIJoystickControlSettings> {
 public:
  PropertyUIJoystickControl()
      : PropertyFor("81655476-ab85-4d3d-8756-b23a6f9e7427", "Joystick steers",
                    "Whoever is named here goes where the joystick points.") {}
};

// ---- Jumping and attacking

// Acts when its entity's button is pressed.
class InstanceActionButton : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceActionButton>& f) {
    f.Require<PropertyUIButton>(&InstanceActionButton::_button);
  }
  // Labels the button with this action's key and meaning, then listens to it. Without the part
  // there is no button to press, and the property stays idle.
  void StartProperty(Game& game) override {
    const auto& button = _button->Button();
    if (!button) return;
    button->key = _key;
    button->meaning = _meaning;
    // Removing first keeps a second start from adding a second listener, which would act twice for
    // one press.
    button->onPressed.Remove(*this);
    // The game is held by a Ref and tested at the press, since the listener may outlast it.
    button->onPressed.Add(*this, [this, run = Ref(&game)] {
      if (run) OnPressed(*run);
    });
  }
  void StopProperty() override {
    // Either the button property or its part may be gone by now, so both are tested.
    if (_button && _button->Button()) _button->Button()->onPressed.Remove(*this);
  }

 protected:
  // Each derived class fixes its key and meaning here; StartProperty later writes them to the
  // button.
  InstanceActionButton(Engine::Key key, GameplayButton meaning) : _key(key), _meaning(meaning) {}
  virtual void OnPressed(Game& game) = 0;

 private:
  Engine::Key _key;
  GameplayButton _meaning;  // to rules
  Ref<InstancePropertyUIButton> _button;
};

struct UIJumpButtonSettings {
  SharedSetting<EntityList> targetEntities{"targetEntities", "Who"};
};
class InstancePropertyUIJumpButton final : public InstanceActionButton, public UIJumpButtonSettings {
 public:
  InstancePropertyUIJumpButton() : InstanceActionButton(Engine::Key::Space, GameplayButton::Jump) {}

 private:
  void OnPressed(Game& game) override {
    // One press makes all instances of all listed entities jump, as far as they have the jump
    // property.
    ForEachTarget(game, targetEntities.Value(), [](Instance& instance) {
      if (auto* jump = instance.GetProperty<InstancePropertyJump>()) jump->DoJump();
    });
  }
};
class PropertyUIJumpButton final : public PropertyFor<InstancePropertyUIJumpButton, UIJumpButtonSettings> {
 public:
  PropertyUIJumpButton()
      : PropertyFor("afc50516-e0f9-4237-aa3b-08698d401bba", "Jump button",
                    "Whoever is named here jumps when the button is pressed.") {}
};

struct UIAttackButtonSettings {
  SharedSetting<Entity> targetEntity{"targetEntity", "Who"};
};
class InstancePropertyUIAttackButton final : public InstanceActionButton, public UIAttackButtonSettings {
 public:
  InstancePropertyUIAttackButton() : InstanceActionButton(Engine::Key::E, GameplayButton::Interact) {}

 private:
  void OnPressed(Game& game) override {
    const auto& entity = targetEntity.Value();
    // Only the first instance of the entity attacks, unlike the jump button, which reaches all.
    // Without an entity or an instance the press has no effect.
    const Instance* target = entity ? game.GetStage()->FindFirst(*entity) : nullptr;
    if (!target) return;
    // A target may have several attacks; each one is tried.
    for (auto* attack : target->GetProperties<InstancePropertyAttack>()) attack->TryAttack(game);
  }
};
class PropertyUIAttackButton final
    : public PropertyFor<InstancePropertyUIAttackButton, UIAttackButtonSettings> {
 public:
  PropertyUIAttackButton()
      : PropertyFor("5463fe4a-b436-4e1f-8794-8791e1838a8d", "Attack button",
                    "Whoever is named here uses their weapon when the button is pressed.") {}
};

}  // namespace

// The kinds in the unnamed namespace can be declared only from here.
void RegisterInterfaceControls(Engine::AssetStore& assets) {
  assets.Declare<PropertyUIButton>("UIButton");
  assets.Declare<PropertyUIButtonSkin>("UIButtonSkin");
  assets.Declare<PropertyUIJoystick>("UIJoystick");
  assets.Declare<PropertyUIJoystickControl>("UIJoystickControl");
  assets.Declare<PropertyUIJumpButton>("UIJumpButton");
  assets.Declare<PropertyUIAttackButton>("UIAttackButton");
}

}  // namespace Kelbo
