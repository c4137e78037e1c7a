#include "Behaviours/InterfaceControls.h"

#include "Behaviours/AttackProperties.h"
#include "Behaviours/ControlProperties.h"
#include "Behaviours/ParameterSetup.h"
#include "RuleSystem/RuleLists.h"
#include "Runtime/Entity.h"
#include "Runtime/Game.h"
#include "Runtime/Stage.h"

namespace Kelbo {

using Color = std::shared_ptr<ColorData>;
using Engine::Ref;

// ---- Button

PropertyUIButton::PropertyUIButton() {
  guid = "2bffabc4-48e2-4b3e-957f-98aef27beeef";
  handlerName = "Button";
  description = "Rules notice when it is pressed.";
  AddUIKey("button");
}

void InstancePropertyUIButton::TogglePropertyEnabled(bool enabled) {
  if (!_primaryComponent) return;
  _primaryComponent->SetEnabled(enabled);
  if (!enabled) _primaryComponent->Clear();
}

// ---- Joystick

PropertyUIJoystick::PropertyUIJoystick() {
  guid = "9bf0d16e-090e-4e40-a556-6a2c99395aec";
  handlerName = "Joystick";
  description = "Rules notice where it is pushed.";
  AddUIKey("joystick");
}

void InstancePropertyUIJoystick::TogglePropertyEnabled(bool enabled) {
  if (!_primaryComponent) return;
  if (enabled)
    _primaryComponent->EnableJoystick();
  else
    _primaryComponent->DisableJoystick();
}

namespace {

// ---- Look of a button

class InstancePropertyUIButtonSkin final : public InstanceUIProperty<CustomUIButton> {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIButtonSkin>& f) {
    f.Base<InstanceUIPropertyBase>()
        .Bind("shape", &InstancePropertyUIButtonSkin::_shape)
        .Bind("backgroundAlpha", &InstancePropertyUIButtonSkin::_backgroundAlpha)
        .Bind("borderWidth", &InstancePropertyUIButtonSkin::_borderWidth)
        .Bind("backgroundColor", &InstancePropertyUIButtonSkin::_backgroundColor)
        .Bind("borderColor", &InstancePropertyUIButtonSkin::_borderColor);
  }
  void OnInstanceReloaded() override {
    InstanceUIProperty::OnInstanceReloaded();
    OnParameterUpdated();
  }
  void ApplyPropertyState(const PropertyState& state) override {
    InstanceUIProperty::ApplyPropertyState(state);
    OnParameterUpdated();
  }
  void OnParameterUpdated() override {
    if (!_primaryComponent) return;
    _primaryComponent->Apply(_shape, ColorOf(_backgroundColor.Value()).WithAlpha(_backgroundAlpha.Value()),
                             _borderWidth.Value(), ColorOf(_borderColor.Value()));
  }

 private:
  ButtonShape _shape{};
  InstanceParameter<Number> _backgroundAlpha, _borderWidth;
  InstanceParameter<Color> _backgroundColor, _borderColor;
};
class PropertyUIButtonSkin final
    : public PropertyOf<PropertyUIButtonSkin, InstancePropertyUIButtonSkin, UIProperty> {
 public:
  static void Describe(Engine::Fields<PropertyUIButtonSkin>& f) {
    f.Base<UIProperty>()
        .Bind("shape", &PropertyUIButtonSkin::_shape)
        .Bind("backgroundAlpha", &PropertyUIButtonSkin::_backgroundAlpha)
        .Bind("borderWidth", &PropertyUIButtonSkin::_borderWidth)
        .Bind("backgroundColor", &PropertyUIButtonSkin::_backgroundColor)
        .Bind("borderColor", &PropertyUIButtonSkin::_borderColor);
  }
  PropertyUIButtonSkin() {
    guid = "97bcfba4-cd49-4107-bebb-4b9ad29bd1dd";
    handlerName = "Button look";
    description = "Its shape and its colours.";
    AddUIKey("background");
    _shape = AddParameter<TypedEnumParameterType<ButtonShape>>("shape", "Shape", [](auto& type) {
      type.AddAll();
      type.defaultValue = type.FindValue(int64_t(ButtonShape::Circle));
    });
    _backgroundColor = AddParameter<ColorParameterType>("backgroundColor", "Colour", ColorNamed("orange"));
    _backgroundAlpha = AddParameter<NumberParameterType>("backgroundAlpha", "See-through to solid",
                                                         NumberBetween(0, 1, 0.9f));
    _borderColor = AddParameter<ColorParameterType>("borderColor", "Edge colour", ColorNamed("white"));
    _borderWidth = AddParameter<NumberParameterType>("borderWidth", "Edge", NumberBetween(0, 10, 3));
  }

 private:
  std::shared_ptr<TypedEnumParameterType<ButtonShape>> _shape;
  std::shared_ptr<NumberParameterType> _backgroundAlpha, _borderWidth;
  std::shared_ptr<ColorParameterType> _backgroundColor, _borderColor;
};

// ---- Steering

template <class Call>
void ForEachTarget(const Game& game, const std::shared_ptr<EntityList>& entities, Call call) {
  if (!entities) return;
  for (const auto& entity : entities->items)
    if (entity)
      for (const auto& instance : game.GetStage()->GetInstances(*entity))
        if (instance) call(*instance);
}

class InstancePropertyUIJoystickControl final : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIJoystickControl>& f) {
    f.Bind("controlTargetTypes", &InstancePropertyUIJoystickControl::_controlTargetTypes)
        .Require<PropertyUIJoystick>(&InstancePropertyUIJoystickControl::_joystick);
  }
  // In every frame: characters come later, and forget their sticks when their looks change.
  void UpdateProperty(Game& game) override {
    const auto& stick = _joystick->Joystick();
    if (!stick) return;
    ForEachTarget(game, _controlTargetTypes, [&](Instance& instance) {
      if (auto* control = instance.GetProperty<InstancePropertyControl>()) control->AddJoystickInput(*stick);
    });
  }

 private:
  std::shared_ptr<EntityList> _controlTargetTypes;
  Ref<InstancePropertyUIJoystick> _joystick;
};
class PropertyUIJoystickControl final
    : public PropertyOf<PropertyUIJoystickControl, InstancePropertyUIJoystickControl> {
 public:
  static void Describe(Engine::Fields<PropertyUIJoystickControl>& f) {
    f.Base<Property>().Bind("controlTargetTypes", &PropertyUIJoystickControl::_controlTargetTypes);
  }
  PropertyUIJoystickControl() {
    guid = "81655476-ab85-4d3d-8756-b23a6f9e7427";
    handlerName = "Joystick steers";
    description = "Whoever is named here goes where the joystick points.";
    _controlTargetTypes = AddParameter<EntityListParameterType>("controlTargetTypes", "Who");
  }

 private:
  std::shared_ptr<EntityListParameterType> _controlTargetTypes;
};

// ---- Jumping and attacking

// Acts when its entity's button is pressed.
class InstanceActionButton : public InstanceProperty {
 public:
  static void Describe(Engine::Fields<InstanceActionButton>& f) {
    f.Require<PropertyUIButton>(&InstanceActionButton::_button);
  }
  void StartProperty(Game& game) override {
    const auto& button = _button->Button();
    if (!button) return;
    button->key = _key;
    button->meaning = _meaning;
    button->onPressed.Remove(*this);
    button->onPressed.Add(*this, [this, run = Ref(&game)] {
      if (run) OnPressed(*run);
    });
  }
  void StopProperty() override {
    if (_button && _button->Button()) _button->Button()->onPressed.Remove(*this);
  }

 protected:
  InstanceActionButton(Engine::Key key, GameplayButton meaning) : _key(key), _meaning(meaning) {}
  virtual void OnPressed(Game& game) = 0;

 private:
  Engine::Key _key;
  GameplayButton _meaning;  // to rules
  Ref<InstancePropertyUIButton> _button;
};

class InstancePropertyUIJumpButton final : public InstanceActionButton {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIJumpButton>& f) {
    f.Base<InstanceActionButton>().Bind("targetEntities", &InstancePropertyUIJumpButton::_targetEntities);
  }
  InstancePropertyUIJumpButton() : InstanceActionButton(Engine::Key::Space, GameplayButton::Jump) {}

 private:
  void OnPressed(Game& game) override {
    ForEachTarget(game, _targetEntities, [](Instance& instance) {
      if (auto* jump = instance.GetProperty<InstancePropertyJump>()) jump->DoJump();
    });
  }
  std::shared_ptr<EntityList> _targetEntities;
};
class PropertyUIJumpButton final : public PropertyOf<PropertyUIJumpButton, InstancePropertyUIJumpButton> {
 public:
  static void Describe(Engine::Fields<PropertyUIJumpButton>& f) {
    f.Base<Property>().Bind("targetEntities", &PropertyUIJumpButton::_targetEntities);
  }
  PropertyUIJumpButton() {
    guid = "afc50516-e0f9-4237-aa3b-08698d401bba";
    handlerName = "Jump button";
    description = "Whoever is named here jumps when the button is pressed.";
    _targetEntities = AddParameter<EntityListParameterType>("targetEntities", "Who");
  }

 private:
  std::shared_ptr<EntityListParameterType> _targetEntities;
};

class InstancePropertyUIAttackButton final : public InstanceActionButton {
 public:
  static void Describe(Engine::Fields<InstancePropertyUIAttackButton>& f) {
    f.Base<InstanceActionButton>().Bind("targetEntity", &InstancePropertyUIAttackButton::_targetEntity);
  }
  InstancePropertyUIAttackButton() : InstanceActionButton(Engine::Key::E, GameplayButton::Interact) {}

 private:
  void OnPressed(Game& game) override {
    const Instance* target = _targetEntity ? game.GetStage()->FindFirst(*_targetEntity) : nullptr;
    if (!target) return;
    for (auto* attack : target->GetProperties<InstancePropertyAttack>()) attack->TryAttack(game);
  }
  Ref<Entity> _targetEntity;
};
class PropertyUIAttackButton final
    : public PropertyOf<PropertyUIAttackButton, InstancePropertyUIAttackButton> {
 public:
  static void Describe(Engine::Fields<PropertyUIAttackButton>& f) {
    f.Base<Property>().Bind("targetEntity", &PropertyUIAttackButton::_targetEntity);
  }
  PropertyUIAttackButton() {
    guid = "5463fe4a-b436-4e1f-8794-8791e1838a8d";
    handlerName = "Attack button";
    description = "Whoever is named here uses their weapon when the button is pressed.";
    _targetEntity = AddParameter<EntityParameterType>("targetEntity", "Who");
  }

 private:
  std::shared_ptr<EntityParameterType> _targetEntity;
};

}  // namespace

void RegisterInterfaceControls(Engine::AssetStore& assets) {
  assets.Declare<PropertyUIButton>("UIButton");
  assets.Declare<PropertyUIButtonSkin>("UIButtonSkin");
  assets.Declare<PropertyUIJoystick>("UIJoystick");
  assets.Declare<PropertyUIJoystickControl>("UIJoystickControl");
  assets.Declare<PropertyUIJumpButton>("UIJumpButton");
  assets.Declare<PropertyUIAttackButton>("UIAttackButton");
}

}  // namespace Kelbo
