/*
 * Shows a bubble with an icon's name once a pointer or finger has stayed in place for `patience`
 * seconds. `OnUpdate` follows the first finger if there is one, otherwise the pointer, and both
 * share the waiting state and the bubble. The point is resolved to an `IconName`, whose text `Say`
 * places beside the control. After a long touch the control is switched off until the finger has
 * been lifted, so that asking does not press it.
 */
#include "Widgets/IconNames.h"

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/Graphic.h"
#include "Engine/Interface/InterfaceSystem.h"
#include "Engine/Scene/Scene.h"
#include "Widgets/Kit.h"

namespace Kelbo {

using Engine::Ui;
using Engine::Vector2;

namespace {

double Now() { return Engine::App::Current().clock.UnscaledTime(); }

const IconName* NameAt(Vector2 point) {
  const Engine::Graphic* graphic = Engine::InterfaceSystem::Get().FindAt(point);
  // The graphic that was hit may be a part of the control, so the sign is searched for upwards
  // from it.
  return graphic ? graphic->Object().GetInParents<IconName>() : nullptr;
}

}  // namespace

void IconName::Set(const Engine::Component& control, std::string name, std::string whyNot) {
  auto& sign = Ui(control).Get<IconName>();
  sign.name = std::move(name);
  sign.whyNot = std::move(whyNot);
}

IconNames& IconNames::AddTo(Engine::Scene& scene) {
  const Ui screen = Ui::Screen(scene, "Icon names", 30);
  auto& names = screen.Get<IconNames>();
  const Ui bubble = Kit::AddGlass(screen).Padding({12, 6}).Hidden().At({0, 0});
  // With the pivot in the middle, `Say` can position the bubble by its centre.
  bubble.Element().SetPivot({0.5f, 0.5f});
  names._bubble = &bubble.Object();
  names._text = &bubble.AddText("");
  names._text->color = Engine::InterfaceTheme::Get().onGlass;
  return names;
}

void IconNames::OnUpdate() {
  const Engine::FingerList& fingers = Engine::App::Current().System<Engine::Input>().Fingers();
  if (fingers.empty())
    FollowPointer();
  else
    FollowFinger(fingers.front());
}

void IconNames::FollowFinger(const Engine::Finger& finger) {
  constexpr float still = 10;
  if (finger.isNew) {
    Hide();
    _since = Now();
    _isWaiting = finger.startedOverInterface;
    const IconName* sign = _isWaiting ? NameAt(finger.position) : nullptr;
    const auto* control = sign ? sign->Object().GetComponent<Engine::Control>() : nullptr;
    // Only a control that is off and has a reason answers at once; all others go on waiting for
    // the long touch.
    if (!control || control->IsInteractable() || sign->whyNot.empty()) return;
    _isWaiting = false;
    _readUntil = Now() + reading;
    return Say(*sign, sign->whyNot);
  }
  if (finger.isLifting) {
    if (_heldBack) StartRoutine(LetGo());
    // A reason outlasts the finger until its reading time is over, while a name goes at once.
    if (_readUntil < Now()) Hide();
    // Where a finger was lifted nothing rests.
    _point = finger.position;
    _isWaiting = false;
    return;
  }
  if ((finger.position - finger.startPosition).Length() > still) {
    _isWaiting = false;
    if (_readUntil < Now()) Hide();
  }
  if (!_isWaiting || Now() - _since < patience) return;
  _isWaiting = false;
  ShowAt(finger.position);
  // The bubble is active only if `ShowAt` found something to say; without a name the control stays
  // usable.
  const IconName* sign = _bubble->IsActive() ? NameAt(finger.position) : nullptr;
  auto* control = sign ? sign->Object().GetComponent<Engine::Control>() : nullptr;
  // What is pulled is held first.
  if (control && !sign->Object().GetComponent<Engine::DragHandler>()) HoldBack(*control);
}

void IconNames::FollowPointer() {
  const Vector2 point = Engine::App::Current().System<Engine::Input>().PointerPosition();
  // Any movement starts the waiting anew and also ends the reading time of a reason.
  if (point != _point) {
    _point = point;
    _since = Now();
    _isWaiting = true;
    _readUntil = 0;
    Hide();
  }
  if (_readUntil > 0 && _readUntil < Now()) {
    _readUntil = 0;
    Hide();
  }
  if (!_isWaiting || Now() - _since < patience) return;
  _isWaiting = false;
  ShowAt(point);
}

void IconNames::ShowAt(Vector2 point) {
  if (const IconName* sign = NameAt(point)) Say(*sign, sign->name);
}

// Where the finger does not cover it.
void IconNames::Say(const IconName& sign, const std::string& text) {
  if (text.empty()) return;
  constexpr float distance = 26, edge = 8;
  _text->SetText(text);
  _bubble->SetActive(true);
  // The new text changes the bubble's width, which is read below, so the layout cannot wait.
  Engine::InterfaceSystem::RebuildLayout(*_bubble);
  const auto& control = *Engine::RectTransform::Of(sign.Object());
  const auto& screen = *Engine::RectTransform::Of(Object());
  const auto& own = *Engine::RectTransform::Of(*_bubble);
  // Screen pixels are divided by this to get canvas units, in which the bubble is placed.
  const float scale = control.GetCanvas()->Root().ScaleFactor();
  const Vector2 middle = control.ScreenCenter() / scale;
  const float way = control.Height() / 2 + distance;
  const float half = own.Width() / 2 + edge;
  // A bubble 120 wide on a screen of 400 keeps its middle between 68 and 332. The inner maximum
  // keeps the bounds in order when the bubble is wider than the screen.
  const float x = Engine::Clamp(middle.x, half, std::max(screen.Width() - half, half));
  // Moves towards the middle of the screen: for a control 40 high, by 46.
  const float y = middle.y + (middle.y > screen.Height() / 2 ? -way : way);
  Engine::RectTransform::Of(*_bubble)->SetAnchoredPosition({x, y});
}

void IconNames::Hide() {
  if (_bubble->IsActive()) _bubble->SetActive(false);
}

// ---- Who asks does not press

void IconNames::HoldBack(Engine::Control& control) {
  // A control that was already off must not be recorded, or `LetGo` would switch it on.
  if (!control.IsInteractable()) return;
  control.SetInteractable(false);
  _heldBack = &control;
}

// The click comes right after the finger is lifted, in the same frame.
Engine::Routine IconNames::LetGo() {
  co_await Engine::Wait::EndOfFrame();
  // `OnDisabled` may have given the control back during the wait.
  if (_heldBack) _heldBack->SetInteractable(true);
  _heldBack = nullptr;
}

void IconNames::OnDisabled() {
  // Without this the control would stay off if the component is disabled during a long touch.
  if (_heldBack) _heldBack->SetInteractable(true);
  _heldBack = nullptr;
  Hide();
}

}  // namespace Kelbo
