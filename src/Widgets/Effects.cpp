/*
 * Switches the looks of interface elements and shows notices for a limited time. The resizing,
 * shadow, colour, image and text effects apply a state directly when they are called.
 * `FlashEffect` and `FlashText` share one pattern: stop the countdown still running, show, then
 * start a routine that hides again. `ToggleMessage` passes its sentences on to a `FlashText`,
 * whose capsule is fitted again when the screen changes shape.
 */
#include "Widgets/Effects.h"

#include "Engine/Animation/Tween.h"
#include "Engine/Interface/Build.h"
#include "Widgets/FitText.h"
#include "Widgets/Kit.h"

namespace Kelbo {

using Engine::Routine;

void ResizeEffect::OnCreated() {
  _size = rectTransform->Size();
  // The plain size is recorded before the first resize, and later ones multiply that record, so
  // factors never pile up: 100 with factor 1.2 gives 120, then 100 again.
  _isRecorded = true;
  Resize(active);
}

void ResizeEffect::ToggleResize(bool resize) {
  active = resize;
  // Before `OnCreated` there is no size to multiply; the wish waits in `active` and is applied
  // there.
  if (_isRecorded) Resize(resize);
}

void ResizeEffect::Resize(bool resize) { rectTransform->SetSize(_size * (resize ? factor : 1)); }

void ShadowPressEffect::ToggleShadow(bool enableShadow) { shadow->SetEnabled(enableShadow); }

// ---- Two looks

void ColorEffect::ToggleColor(bool isActive) {
  active = isActive;
  graphic->color = active ? activeColor : inactiveColor;
}

void ToggleImageEffect::ToggleIcon(bool isActive) { icon->sprite = isActive ? activeIcon : inactiveIcon; }

void ToggleTextEffect::ToggleText(bool showOnText) { text->SetText(showOnText ? onText : offText); }

// ---- For a while

void FlashEffect::Flash() {
  // An earlier countdown would otherwise cut the new flash short.
  _hiding.Stop();
  Show();
  // No countdown runs for a component that is not live, so the object is hidden again rather than
  // left showing.
  if (!IsLive()) return Hide();
  _isFlashing = true;
  _hiding = StartRoutine(HideLater());
}

void FlashEffect::Show() {
  _isFlashing = false;
  Object().SetActive(true);
}

void FlashEffect::Hide() {
  // Cleared before switching off, so that `OnDisabled` does not call `Hide` a second time.
  _isFlashing = false;
  Object().SetActive(false);
}

void FlashEffect::OnDisabled() {
  if (_isFlashing) Hide();
}

Routine FlashEffect::HideLater() {
  co_await Engine::Wait::Seconds(duration);
  Hide();
}

// Where the screen is wide, buttons stand on both sides.
static void FitMessage(Engine::Label& text) {
  Engine::Canvas* canvas = Engine::RectTransform::Of(text.Object())->GetCanvas();
  const bool isWide =
      canvas && Kit::ShapeOf(Engine::Ui(canvas->Root()).Element().Size()) != ScreenShape::Upright;
  // The margin counts on both sides: an upright canvas 400 wide leaves 328 for the text.
  FitText(text, isWide ? 160 : 36);
}

FlashText& FlashText::AddTo(const Engine::Ui& screen) {
  const Engine::InterfaceTheme& look = Engine::InterfaceTheme::Get();
  // The capsule is as wide as the text on it.
  const Engine::Ui place = screen.AddPanel("Message");
  const Engine::Ui capsule = place.AddRow().Background(look.glass, 22).Named("Capsule");
  capsule.Get<Engine::Image>().catchesPointers = false;
  capsule.Padding({20, 11}).FitContents(true, true).At({0.5f, 0.84f});
  Engine::Label& label = capsule.AddText("");
  label.color = look.onGlass;
  label.SetBold(true);
  label.SetAlign(Engine::TextAlign::Center);
  FlashText& shown = place.Object().AddComponentWith<FlashText>([&](FlashText& made) {
    made.text = &label;
    made.panel = &capsule.Object();
  });
  // The screen may be turned meanwhile.
  Kit::OnShape(place, [&shown](ScreenShape) {
    if (shown.panel->IsActive()) FitMessage(*shown.text);
  });
  return shown;
}

void FlashText::Show(std::string message, float duration) {
  // Late news for a screen that the player has left.
  if (!IsLive()) return;
  _hiding.Stop();
  text->SetText(std::move(message));
  SetShown(true);
  // The width depends on the words, so this comes after `SetText`.
  if (panel) FitMessage(*text);
  _hiding = StartRoutine(HideLater(duration));
}

void FlashText::Hide() { SetShown(false); }

void FlashText::SetShown(bool isShown) {
  if (text) text->Object().SetActive(isShown);
  if (panel) panel->SetActive(isShown);
}

void FlashText::SetColor(const Engine::Color& color) { text->color = color; }

// A game that is paused holds up no notice.
Routine FlashText::HideLater(float duration) {
  co_await Engine::Wait::RealSeconds(duration);
  Hide();
}

void ToggleMessage::ToggleFlashMessage(bool isOn) {
  flashText->Show(isOn ? toggleOnMessage : toggleOffMessage, 2);
}

void ScaleAnimation::OnStart() {
  if (scaleOnStart) Scale();
}

void ScaleAnimation::Scale() {
  // The target builds on the present scale: from 1, two finished runs at 1.2 lead to 1.44.
  Engine::Tween::Scale(Object(), Object().transform.LocalScale() * amount, duration)
      .SetEase(Engine::Ease::InOutCubic);
}

}  // namespace Kelbo
