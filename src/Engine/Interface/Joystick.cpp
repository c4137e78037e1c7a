#include "Engine/Interface/Joystick.h"

#include <algorithm>

#include "Engine/Core/App.h"
#include "Engine/Input/Input.h"
#include "Engine/Interface/RectTransform.h"

namespace Engine {
namespace {

// How far the handle goes, as a part of the way to the edge.
constexpr float Travel = 0.6f;
// A palm that only lies there moves less, in pixels of a screen with 200 per inch.
constexpr float SteeringLength = 20;

float Reach(const RectTransform& element) { return std::min(element.Width(), element.Height()) / 2 * Travel; }

}  // namespace

void Joystick::OnPointerDown(const Pointer& pointer) {
  const Finger* finger = App::Current().System<Input>().FindFinger(pointer.finger);
  if (!finger) return;
  std::erase_if(_hands, [&](const Hand& hand) { return hand.finger == finger->id; });
  const bool isBeside = !RectTransform::Of(Object())->ContainsScreenPoint(finger->startPosition);
  _hands.push_back({finger->id, finger->startTime, finger->startPosition, isBeside});
}

void Joystick::OnDisabled() {
  Control::OnDisabled();
  SetDeflection({});
}

// It may be hidden, locked or switched off under the fingers, which may lift and come back meanwhile.
void Joystick::OnUpdate() {
  const Finger* thumb = FindThumb();
  const bool isTouched = thumb && IsInteractable();
  if (isTouched != IsTouched()) isTouched ? Control::OnPointerDown({}) : Control::OnPointerUp({});
  if (comesToThumb) ComeTo(isTouched ? std::optional(_hands.front().rest) : std::nullopt);
  SetDeflection(isTouched && !isLockedToDefaultOffset ? DeflectionAt(thumb->position) : Vector2());
}

// Who steers goes on steering, whatever else comes down. A hand that rests gives way to a thumb that moves;
// one on the stick, only to another one on it.
const Finger* Joystick::FindThumb() {
  const auto& input = App::Current().System<Input>();
  const auto find = [&input](const Hand& hand) {
    const Finger* finger = input.FindFinger(hand.finger);
    return finger && !finger->isLifting && finger->startTime == hand.startTime ? finger : nullptr;
  };
  const bool hadThumb = !_hands.empty() && find(_hands.front());
  std::erase_if(_hands, [&](const Hand& hand) { return !find(hand); });
  for (Hand& hand : _hands) {
    const Vector2 place = find(hand)->position;
    if (!hadThumb)  // it lay there while another one steered
      hand = {hand.finger, hand.startTime, place, hand.isBeside};
    const float moved = Vector2::Distance(place, hand.rest) * 200 / input.pixelsPerInch;
    const bool isInTheWay = hadThumb && hand.isBeside && !_hands.front().isBeside;
    hand.steers |= moved > SteeringLength && !isInTheWay;
  }
  std::ranges::stable_partition(_hands, &Hand::steers);
  return _hands.empty() ? nullptr : find(_hands.front());
}

void Joystick::ComeTo(const std::optional<Vector2>& rest) {
  RectTransform& element = *RectTransform::Of(Object());
  if (!_home) _home = element.AnchoredPosition();
  if (rest == _cameTo) return;
  _cameTo = rest;
  element.SetAnchoredPosition(*_home);
  if (!rest || element.ContainsScreenPoint(*rest)) return;
  if (const auto point = element.ScreenToLocal(*rest))
    element.SetAnchoredPosition(*_home + *point - element.GetRect().Center());
}

Vector2 Joystick::DeflectionAt(const Vector2& point) const {
  const RectTransform& element = *RectTransform::Of(Object());
  const auto place = element.ScreenToLocal(point);
  const float reach = Reach(element);
  if (!place || reach <= 0) return {};
  return Vector2::ClampLength((*place - element.GetRect().Center()) / reach, 1);
}

void Joystick::SetDeflection(const Vector2& deflection) {
  if (deflection == _deflection) return;
  _deflection = deflection;
  if (handle) handle->SetAnchoredPosition(deflection * Reach(*RectTransform::Of(Object())));
}

}  // namespace Engine
