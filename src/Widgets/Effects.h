#pragma once

#include <memory>
#include <string>

#include "Engine/Core/Routine.h"
#include "Engine/Interface/PressEffect.h"
#include "Engine/Math/Color.h"
#include "Engine/Math/Rect.h"

namespace Engine {
class Graphic;
class Image;
class Label;
class Shadow;
class Sprite;
class Ui;
}  // namespace Engine

// Small reactions of buttons, toggles and texts. Each knows only what it changes;
// scenes connect them to presses and changes.
namespace Kelbo {

// Buttons of the common look have one already.
using Engine::PressEffect;

// Larger or smaller by a factor while it is on.
class ResizeEffect final : public Engine::Component {
 public:
  float factor = 1;
  Engine::Ref<Engine::RectTransform> rectTransform;
  bool active = false;

  void ToggleResize(bool resize);
  void Resize(bool resize);
  void OnCreated() override;

 private:
  Engine::Vector2 _size;
  bool _isRecorded = false;
};

// What is pressed lies on the ground.
class ShadowPressEffect final : public Engine::Component, public Engine::PressHandler {
 public:
  Engine::Ref<Engine::Shadow> shadow;

  void ToggleShadow(bool enableShadow);
  void OnPointerDown(const Engine::Pointer&) override { ToggleShadow(false); }
  void OnPointerUp(const Engine::Pointer&) override { ToggleShadow(true); }
  void OnPointerExit(const Engine::Pointer&) override { ToggleShadow(true); }
};

// ---- Two looks

class ColorEffect final : public Engine::Component {
 public:
  Engine::Color activeColor, inactiveColor;
  Engine::Ref<Engine::Graphic> graphic;
  bool active = false;

  void ToggleColor(bool isActive);
  void OnCreated() override { ToggleColor(active); }
};

class ToggleImageEffect final : public Engine::Component {
 public:
  std::shared_ptr<Engine::Sprite> inactiveIcon, activeIcon;
  Engine::Ref<Engine::Image> icon;

  void ToggleIcon(bool isActive);
};

class ToggleTextEffect final : public Engine::Component {
 public:
  std::string onText, offText;
  Engine::Ref<Engine::Label> text;

  void ToggleText(bool showOnText);
  void OnStart() override { ToggleText(false); }
};

// ---- What shows for a while, in game time. A new one starts the time anew, and none
// survives its screen.

class FlashEffect final : public Engine::Component {
 public:
  float duration = 1;

  void Flash();
  void Show();
  void Hide();

  void OnDisabled() override;

 private:
  Engine::Routine HideLater();
  Engine::Routine _hiding;
  bool _isFlashing = false;
};

class FlashText final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> text;
  Engine::Ref<Engine::SceneObject> panel;  // optional, comes and goes with the text

  // A dark capsule in the upper part of the screen.
  static FlashText& AddTo(const Engine::Ui& screen);

  void Show(std::string message, float duration);
  void Hide();
  void SetColor(const Engine::Color& color);

  void OnCreated() override { Hide(); }
  void OnDisabled() override { Hide(); }

 private:
  void SetShown(bool isShown);
  Engine::Routine HideLater(float duration);
  Engine::Routine _hiding;
};

class ToggleMessage final : public Engine::Component {
 public:
  Engine::Ref<FlashText> flashText;
  std::string toggleOnMessage, toggleOffMessage;

  void ToggleFlashMessage(bool isOn);
};

// Grows or shrinks for good, each time.
class ScaleAnimation final : public Engine::Component {
 public:
  float amount = 1.2f;
  float duration = 0.2f;
  bool scaleOnStart = false;

  void Scale();
  void OnStart() override;
};

}  // namespace Kelbo
