#pragma once

#include <string>

#include "Engine/Core/Event.h"
#include "Engine/Core/Routine.h"
#include "Engine/Interface/Pointer.h"
#include "Engine/Math/Color.h"

namespace Engine {
class Button;
class Icon;
class Image;
class Label;
class RectTransform;
class Slider;
class TextField;
class Ui;
}  // namespace Engine

// Pieces that do one thing each.
namespace Kelbo {

// Pushed to its end, the slider confirms, once; let go before, it springs back.
class SlideToConfirm final : public Engine::Component, public Engine::PressHandler {
 public:
  Engine::Ref<Engine::Slider> slider;
  Engine::Event<> onConfirmed;

  static SlideToConfirm& AddTo(const Engine::Ui& parent, const std::string& text);

  void CheckConfirm(float value);
  void TestConfirm() const;

  void OnPointerUp(const Engine::Pointer&) override;
  void OnStart() override;
  void OnDisabled() override;

 private:
  bool _resetSlider = true;
};

// AND or OR, an arrow that turns around, IF or NOT.
class ToggleOperator final : public Engine::Component {
 public:
  Engine::Ref<Engine::Button> button, nestBtn, ifNotBtn;
  Engine::Ref<Engine::Image> andBg, orBg, ifNotBg;
  Engine::Ref<Engine::Label> andText, orText, ifNotText;
  Engine::Color selectedBg, selectedText, deselectedBg, deselectedText, notBg;
  bool isAnd = true, isNested = false, isNot = false;

  static ToggleOperator& AddTo(const Engine::Ui& parent);

  void Toggle();
  void Nest();
  void IfNot();
  void OnStart() override;
};

// Shows what is typed into a password field, or hides it again.
class TogglePassword final : public Engine::Component {
 public:
  Engine::Ref<Engine::TextField> password;
  Engine::Ref<Engine::Icon> icon;
  std::string showIcon = "eye", hideIcon = "hidden";
  bool showPassword = false;

  // A field with the button beside it.
  static TogglePassword& AddTo(const Engine::Ui& parent, const std::string& placeholder);

  void ToggleVisibility();
};

class CopyText final : public Engine::Component {
 public:
  Engine::Ref<Engine::Label> text;
  void Copy() const;
};

// On what opens in a list: whoever asked for it sees it, also below the edge.
class ScrollsIntoView final : public Engine::Component {
 public:
  void OnEnabled() override { StartRoutine(Scroll()); }

 private:
  Engine::Routine Scroll();
};

// Stands in for another button.
class ButtonWrapper final : public Engine::Component {
 public:
  Engine::Ref<Engine::Button> button;
  void OnClick() const;
};

class ClickableElement final : public Engine::Component, public Engine::ClickHandler {
 public:
  Engine::Event<> onClick;
  void OnPointerClick(const Engine::Pointer&) override { onClick(); }
};

class Highlight final : public Engine::Component {
 public:
  Engine::Ref<Engine::SceneObject> highlight;
  void Select() const;
  void Deselect() const;
};

// Turns clockwise, also while the game is paused.
class Spinner final : public Engine::Component {
 public:
  float rotateSpeed = 200;  // degrees per second
  void OnUpdate() override;
};

// How much of something is done, as a bar and as "3/4".
class FillProgressBar final : public Engine::Component {
 public:
  Engine::Ref<Engine::Image> imageFill;
  Engine::Ref<Engine::Label> label;

  static FillProgressBar& AddTo(const Engine::Ui& parent);

  void SetProgress(int current, int total);
  void SetColor(const Engine::Color& color);
};

}  // namespace Kelbo
