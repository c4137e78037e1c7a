#include "Behaviours/GameControls.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Image.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Interface/Joystick.h"
#include "Engine/Interface/Label.h"
#include "Engine/Interface/OpacityGroup.h"
#include "Engine/Scene/SceneManager.h"
#include "Engine/Scene/SceneObject.h"
#include "Foundation/OpenPanels.h"

namespace Kelbo {
namespace {

using Engine::Vector2;

// Those of a screen that doesn't show are off.
bool IsOff(const Engine::SceneObject& control) {
  for (const Engine::SceneObject* object = &control; object; object = object->Parent())
    if (const auto* group = object->GetComponent<Engine::OpacityGroup>(); group && !group->IsInteractable())
      return true;
  return false;
}

// Keys work a control unless it is off or covered, the game stands still, or somebody types.
const Engine::Input* PlayKeys(const Engine::SceneObject& control) {
  if (IsOff(control)) return nullptr;
  const Engine::App& app = Engine::App::Current();
  if (app.clock.timeScale == 0 || Engine::InterfaceSystem::Get().Focused()) return nullptr;
  if (OpenPanels::Get().Covers(control)) return nullptr;
  return &app.System<Engine::Input>();
}

}  // namespace

// ---- GameJoystick

bool GameJoystick::IsActive() const { return joystick->IsTouched(); }

void GameJoystick::EnableJoystick() {
  _controlsEnabled = true;
  SetJoystickInteractivity(true);
}

void GameJoystick::DisableJoystick() {
  _controlsEnabled = false;
  _value = _rawValue = {};
  SetJoystickInteractivity(false);
}

void GameJoystick::SetJoystickInteractivity(bool isEnabled) {
  joystick->isLockedToDefaultOffset = !isEnabled;
  joystick->SetInteractable(isEnabled);
}

void GameJoystick::OnUpdate() {
  if (!_controlsEnabled) return;
  Vector2 deflection = joystick->Deflection();
  if (const Engine::Input* keys = joystick->IsTouched() ? nullptr : PlayKeys(Object()))
    deflection = keys->KeyStick();
  _rawValue = ProcessValueForType(Vector2::ClampLength(deflection, 1));
  const float length = _rawValue.Length();
  _value = length > 1e-5f ? _rawValue / length * responseCurve.Evaluate(length) : Vector2();
  if (!currentInput) return;
  currentInput->input = _value;
  currentInput->rawInput = _rawValue;
}

Vector2 GameJoystick::ProcessValueForType(Vector2 deflection) const {
  if (type == JoystickType::Free) return deflection;
  if (deflection.Length() <= inputThreshold) return {};
  if (std::abs(deflection.x) > std::abs(deflection.y)) return {deflection.x > 0 ? 1.0f : -1.0f, 0};
  return {0, deflection.y > 0 ? 1.0f : -1.0f};
}

void GameJoystick::OnDisabled() {
  if (currentInput) currentInput->input = currentInput->rawInput = {};
}

// ---- ViewUIButton

void ViewUIButton::Press() {
  isPressed = isDown = true;
  onPressed();
  _canClick = true;
}

void ViewUIButton::Click() {
  if (!_canClick) return;
  isClicked = true;
  onClicked();
}

// A game may have several buttons of one meaning: the last one that is let go ends it.
void ViewUIButton::TellListener(bool isHeld) {
  InputListener* listener = meaning == GameplayButton::None ? nullptr : InputListener::Instance();
  const bool wasHeld = std::exchange(_isHeld, isHeld);
  if (!listener || (!isHeld && !wasHeld)) return;
  const auto isAnother = [this](const ViewUIButton* each) {
    return each->_isHeld && each->meaning == meaning;
  };
  listener->SetButton(
      meaning,
      isHeld || std::ranges::any_of(Engine::App::Current().scenes.FindAll<ViewUIButton>(), isAnother));
}

void ViewUIButton::OnUpdate() {
  ReadKey();
  TellListener(isDown || isPressed);
}

void ViewUIButton::ReadKey() {
  const Engine::Input* keys = key == Engine::Key::None ? nullptr : PlayKeys(Object());
  if (keys && keys->WasPressed(key)) {
    _isKeyDown = true;
    Press();
  }
  if (!_isKeyDown || (keys && keys->IsHeld(key))) return;
  _isKeyDown = isDown = false;
  if (keys) Click();
}

// ---- CustomUIButton

void CustomUIButton::Apply(ButtonShape shape, const Engine::Color& backgroundColor, float borderWidth,
                           const Engine::Color& borderColor) {
  for (const auto& [key, image] : backgrounds) {
    image->Object().SetActive(key == shape);
    if (key != shape) continue;
    image->color = backgroundColor;
    image->borderWidth = borderWidth;
    image->borderColor = borderColor;
  }
}

// ---- Dialogue

void Dialogue::FlashDialogue(const std::string& message, float seconds) {
  text->SetText(message);
  Object().Destroy(seconds);
}

}  // namespace Kelbo
