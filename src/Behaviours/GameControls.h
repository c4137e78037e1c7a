#pragma once

#include <memory>
#include <string>

#include "Engine/Assets/Asset.h"
#include "Engine/Core/Event.h"
#include "Engine/Core/OrderedMap.h"
#include "Engine/Input/InputEvents.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Curve.h"
#include "Foundation/StatefulObject.h"
#include "Runtime/InputListener.h"
#include "Runtime/InstanceInterfaces.h"
#include "Storage/ParameterEnums.h"

namespace Engine {
class Image;
class Joystick;
class RichLabel;
}  // namespace Engine

// The controls that a game's own interface is made of.
namespace Kelbo {

// Where a stick shares what it says with those who don't know it.
class CurrentInput final : public StatefulObject {
 public:
  Engine::Vector2 rawInput, input;
};

// Steers with the thumb; with a keyboard WASD and the arrows do the same.
class GameJoystick final : public Engine::Component, public IJoystick {
 public:
  // Before those that it steers.
  static constexpr int updateOrder = -10;
  enum class JoystickType { Free, FourWayDirectional };

  Engine::Ref<Engine::Joystick> joystick;
  // From how far it is pushed to how much that counts, both 0 to 1.
  Engine::Curve responseCurve = Engine::Curve::Linear(0, 0, 1, 1);
  JoystickType type = JoystickType::Free;
  float inputThreshold = 0.3f;  // of four-way sticks
  std::shared_ptr<CurrentInput> currentInput;

  Engine::Vector2 Value() const override { return _value; }
  Engine::Vector2 RawValue() const override { return _rawValue; }
  bool IsActive() const;  // under a finger
  void EnableJoystick();
  // It rests, and says nothing.
  void DisableJoystick();

  void OnCreated() override { EnableJoystick(); }
  void OnUpdate() override;
  void OnDisabled() override;

 private:
  void SetJoystickInteractivity(bool isEnabled);
  Engine::Vector2 ProcessValueForType(Engine::Vector2 deflection) const;

  bool _controlsEnabled = false;
  Engine::Vector2 _rawValue, _value;
};

// Tells rules what the player does with a button. Pressed and clicked last for the
// rest of the frame.
class ViewUIButton final : public Engine::Component,
                           public Engine::PressHandler,
                           public Engine::ClickHandler {
 public:
  static constexpr int updateOrder = -10;
  static constexpr Engine::LateOrder lateOrder = Engine::LateOrder::ClearContacts;

  bool isPressed = false;
  bool isDown = false;
  bool isClicked = false;
  Engine::Event<> onPressed, onClicked;
  // Does the same as a finger.
  Engine::Key key = Engine::Key::None;
  // What rules know it as, beside being this button.
  GameplayButton meaning = GameplayButton::None;

  void Clear() { isPressed = isDown = isClicked = _isKeyDown = false; }

  void OnPointerDown(const Engine::Pointer&) override { Press(); }
  void OnPointerUp(const Engine::Pointer&) override { isDown = false; }
  void OnPointerExit(const Engine::Pointer&) override { isDown = _canClick = false; }
  void OnPointerClick(const Engine::Pointer&) override { Click(); }
  void OnUpdate() override;
  void OnLateUpdate() override { isPressed = isClicked = false; }
  // A finger may leave it meanwhile.
  void OnDisabled() override {
    Clear();
    TellListener(false);
  }

 private:
  void TellListener(bool isHeld);
  void ReadKey();
  void Press();
  void Click();

  bool _canClick = false;
  bool _isKeyDown = false;
  bool _isHeld = false;  // as rules know it
};

// The look of a button, as its game wants it.
class CustomUIButton final : public Engine::Component {
 public:
  Engine::OrderedMap<ButtonShape, Engine::Ref<Engine::Image>> backgrounds;

  void Apply(ButtonShape shape, const Engine::Color& backgroundColor, float borderWidth,
             const Engine::Color& borderColor);
};

// A bubble with a text.
class Dialogue final : public Engine::Component, public IDialogue {
 public:
  Engine::Ref<Engine::RichLabel> text;
  void FlashDialogue(const std::string& message, float seconds) override;
};

}  // namespace Kelbo
